// What an effect script animates: the cell of a texture sheet that a part shows, and its colour.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/vector.h"
#include "entities/modele.h"
#include "scene/mesh_instance.h"

// "key = 1, 2, 3" or "key = word" in a parameter block.
struct CFXParamEntry {
    std::string key;
    std::vector<int32_t> numbers = {};
    std::string text = {};

    int32_t Number(size_t index = 0) const { return index < numbers.size() ? numbers[index] : 0; }
};

// How far the animation of an effect object has come, in frames: through all rounds, and in one.
struct FXAnimation {
    int64_t played;
    int32_t length;
};

// One frame of the effect, for the part that a program drives.
struct FXStep {
    double seconds = 0.0;
    bool onCharacter = false;
    std::optional<FXAnimation> animation = {};  // of an effect object that is animated: it is then the only clock
    PartMaterial* material = nullptr;           // null when the model has no such part
};

// It runs from its first update until it stops; then it is finished until its program resets it.
class CFXParam {
public:
    bool IsRunning() const { return running; }
    bool IsFinished() const { return finished; }
    void Reset() { finished = false; }

    std::string name;   // of its block
    int32_t rate = 30;  // frames a second

protected:
    // Starts it when it is not running. Gives the frame, and says whether a new round has begun since the last one.
    struct Moment {
        int32_t frame;
        bool hasWrapped;
    };
    Moment Advance(const FXStep& step, int32_t period);
    void Stop();

private:
    bool running = false;
    bool finished = false;
    double elapsed = 0.0;
    int64_t lastRound = 0;
};

// A "MAPPING" block. On a character it goes round for ever, on an object once.
class CFXTextureAnim : public CFXParam {
public:
    explicit CFXTextureAnim(std::span<const CFXParamEntry> entries);

    // False when a size or a count is missing or 0: it must not be used then.
    bool IsValid() const { return cellCount > 0 && duration > 0 && columns > 0 && cellSize.v > 0.0f; }
    void Update(const FXStep& step);
    TexCoord GetTextureOffset() const;

private:
    struct Sequence {
        int32_t first = 0, last = 0;
    };

    void ReadSequenceEntry(const CFXParamEntry& entry);

    int32_t cellCount = 0;
    int32_t duration = 0;  // frames
    int32_t columns = 0;
    TexCoord cellSize;  // as a fraction of the sheet
    int32_t startCell = 0;
    bool startsAtRandom = false;
    // With these, a random sequence follows when the cell has run beyond the current one.
    bool hasRandomSequences = false;
    int32_t sequenceCount = 0;
    std::map<int32_t, Sequence> sequences;

    int32_t cell = 0;
    int32_t sequence = 0;
};

// A "TRANSPARENCY" block: a colour over time, and how the part is blended with it.
class CFXVariation : public CFXParam {
public:
    explicit CFXVariation(std::span<const CFXParamEntry> entries);

    // False when keys are missing or the last one stands at frame 0: it must not be used then.
    bool IsValid() const { return !keys.empty() && keys.size() == keyCount && keys.back().frame > 0; }
    void Update(const FXStep& step);
    const CVector4& Colour() const { return look.colour; }

private:
    struct Key {
        int32_t frame;
        CVector3 colour;
    };

    void ReadEntry(const CFXParamEntry& entry);
    CVector3 Sine(int32_t frame) const;
    CVector3 Linear(int32_t frame) const;

    size_t keyCount = 0;
    std::vector<Key> keys;
    bool isSine = false;
    CVector3 amplitudes;
    PartMaterial look{kMaterialNeutral | kMaterialAdd};
};
