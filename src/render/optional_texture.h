#pragma once

#include <memory>

class CTexture;

// One of the renderer's own textures, which an installation need not have. It is looked for when first wanted.
class COptionalTexture {
public:
    explicit COptionalTexture(const char* file);
    ~COptionalTexture();

    CTexture* Get(const char* folder);  // null without the file

private:
    const char* file;
    bool wasLookedFor = false;
    std::unique_ptr<CTexture> texture;
};
