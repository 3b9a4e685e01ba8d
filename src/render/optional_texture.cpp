#include "render/optional_texture.h"

#include <utility>

#include "base/str.h"
#include "base/win_file.h"
#include "entities/texture.h"

COptionalTexture::COptionalTexture(const char* file) : file(file) {}

COptionalTexture::~COptionalTexture() = default;

CTexture* COptionalTexture::Get(const char* folder) {
    if (!std::exchange(wasLookedFor, true) && FileExists((CStr(folder) + file).text)) {
        texture = LoadTexture(folder, file);
    }
    return texture.get();
}
