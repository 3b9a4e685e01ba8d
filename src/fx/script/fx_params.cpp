#include "fx/script/fx_params.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <string_view>
#include <utility>

#include "base/system.h"
#include "base/text_words.h"

namespace {

constexpr struct {
    const char* name;
    uint32_t flags;
    float extra;
} kBlendTypes[] = {{"additive", kMaterialAdd, 0.0f},
                   {"additive_variable", kMaterialAdd | kMaterialTranslucent, 0.0f},
                   {"variable", kMaterialTranslucent, 0.25f},
                   {"substractive", kMaterialSubtract, 0.0f},
                   {"substractive_variable", kMaterialSubtract | kMaterialTranslucent, 0.0f}};

// The effects have dice of their own: a fire must not change what the story's dice give.
int32_t RandomBelow(int32_t count) {
    static std::minstd_rand dice = [] {
        const DateTime now = GetSystemDateTime();
        return std::minstd_rand((now.hour * 60 + now.minute) * 60 + now.second);
    }();
    return static_cast<int32_t>(dice() % static_cast<uint32_t>(count));
}

bool Is(const CFXParamEntry& entry, const char* key) {
    return EqualIgnoringCase(entry.key, key);
}

// 30 for the key "Degree30" and the prefix "Degree".
std::optional<int32_t> NumberBehind(const CFXParamEntry& entry, std::string_view prefix) {
    if (!EqualIgnoringCase(std::string_view(entry.key).substr(0, prefix.size()), prefix)) {
        return std::nullopt;
    }
    return std::max(0, static_cast<int32_t>(DecimalValue(entry.key.c_str() + prefix.size())));
}

CVector3 ColourOf(const CFXParamEntry& entry) {
    const auto channel = [&entry](size_t index) { return static_cast<float>(entry.Number(index)) / 255.0f; };
    return {channel(0), channel(1), channel(2)};
}

}  // namespace

// Frames would not tell the rounds: a round may be one frame long, or as long as a frame of the game.
CFXParam::Moment CFXParam::Advance(const FXStep& step, int32_t period) {
    const bool wasRunning = std::exchange(running, true);
    finished = false;
    elapsed = (wasRunning ? elapsed : 0.0) + step.seconds;
    const FXAnimation clock = step.animation.value_or(FXAnimation{static_cast<int64_t>(elapsed * rate), period});
    const int64_t round = clock.played / clock.length;
    const bool isNewRound = std::exchange(lastRound, round) != round;
    return {static_cast<int32_t>(clock.played % clock.length), wasRunning && isNewRound};
}

void CFXParam::Stop() {
    running = false;
    finished = true;
}

// ---- Texture sheets ----

CFXTextureAnim::CFXTextureAnim(std::span<const CFXParamEntry> entries) {
    int32_t sheetWidth = 0, sheetHeight = 0, cellWidth = 0, cellHeight = 0;
    const std::pair<const char*, int32_t*> numbers[] = {
        {"NumberOfTextures", &cellCount}, {"SizeX", &sheetWidth},        {"SizeY", &sheetHeight},
        {"SizeTextureX", &cellWidth},     {"SizeTextureY", &cellHeight}, {"NumberOfSequences", &sequenceCount}};
    for (const CFXParamEntry& entry : entries) {
        for (const auto& [key, number] : numbers) {
            *number = Is(entry, key) ? entry.Number() : *number;
        }
        if (Is(entry, "Duree") && cellCount > 0) {
            duration = entry.Number();
        } else if (Is(entry, "RandomAnim")) {
            hasRandomSequences = entry.text == "true";
        } else if (Is(entry, "Start")) {
            startsAtRandom = EqualIgnoringCase(entry.text, "Random");
            startCell = entry.Number();
        }
        ReadSequenceEntry(entry);
    }
    if (sheetWidth > 0 && sheetHeight > 0 && cellWidth > 0) {
        columns = sheetWidth / cellWidth;
        cellSize = {static_cast<float>(cellWidth) / static_cast<float>(sheetWidth),
                    static_cast<float>(cellHeight) / static_cast<float>(sheetHeight)};
    }
}

void CFXTextureAnim::ReadSequenceEntry(const CFXParamEntry& entry) {
    if (const auto index = NumberBehind(entry, "SequenceBegin"); index && *index < sequenceCount) {
        sequences[*index].first = entry.Number();
    }
    if (const auto index = NumberBehind(entry, "SequenceEnd"); index && *index < sequenceCount) {
        sequences[*index].last = entry.Number();
    }
}

void CFXTextureAnim::Update(const FXStep& step) {
    if (std::exchange(startsAtRandom, false)) {
        startCell = RandomBelow(cellCount);
    }
    const auto [frame, hasWrapped] = Advance(step, duration);
    if (hasWrapped && !step.onCharacter) {
        cell = 0;
        Stop();
        return;
    }
    // The cells share the frames evenly; what does not divide goes to the later ones.
    const int64_t onTimeline = ((int64_t{frame % duration} + 1) * cellCount - 1) / duration;
    cell = static_cast<int32_t>((onTimeline + startCell) % cellCount);
    if (hasRandomSequences && sequenceCount > 0 && cell > sequences[sequence].last) {
        sequence = RandomBelow(sequenceCount);
        cell = sequences[sequence].first % cellCount;
    }
}

TexCoord CFXTextureAnim::GetTextureOffset() const {
    return {static_cast<float>(cell % columns) * cellSize.u, static_cast<float>(cell / columns) * cellSize.v};
}

// ---- Colours ----

CFXVariation::CFXVariation(std::span<const CFXParamEntry> entries) {
    for (const CFXParamEntry& entry : entries) {
        ReadEntry(entry);
    }
}

void CFXVariation::ReadEntry(const CFXParamEntry& entry) {
    if (Is(entry, "Type")) {
        for (const auto& type : kBlendTypes) {
            if (EqualIgnoringCase(entry.text, type.name)) {
                look.flags = kMaterialNeutral | type.flags;
                look.extra = type.extra;
            }
        }
    } else if (Is(entry, "VariationType")) {
        isSine = EqualIgnoringCase(entry.text, "SINUS");
    } else if (Is(entry, "NbKeys")) {
        keyCount = static_cast<size_t>(entry.Number());
        keys.clear();
    } else if (Is(entry, "Variation")) {
        amplitudes = ColourOf(entry);
    } else if (const auto frame = NumberBehind(entry, "Degree"); frame && keys.size() < keyCount) {
        keys.push_back({*frame, ColourOf(entry)});
    }
}

void CFXVariation::Update(const FXStep& step) {
    const auto [frame, hasWrapped] = Advance(step, keys.back().frame);
    if (!hasWrapped) {
        const CVector3 exact = isSine ? Sine(frame) : Linear(frame);
        const auto channel = [](float value) { return std::clamp(value, 0.0f, 1.0f); };
        look.colour = {channel(exact.x), channel(exact.y), channel(exact.z), 0.0f};
        look.colour.w = (look.colour.x + look.colour.y + look.colour.z) * (1.0f / 3.0f);
    }
    const bool hasEnded = hasWrapped || frame >= keys.back().frame;
    if (hasEnded) {
        Stop();
    }
    // An object keeps its last look until its program goes on; a character gets his own back.
    if (step.material && (!hasEnded || step.onCharacter)) {
        *step.material = hasEnded ? PartMaterial() : look;
    }
}

CVector3 CFXVariation::Sine(int32_t frame) const {
    const auto swing = [frame](float amplitude) {
        return amplitude == 0.0f ? 0.0f : amplitude * std::sin(static_cast<float>(frame) / amplitude);
    };
    return keys.front().colour + CVector3(swing(amplitudes.x), swing(amplitudes.y), swing(amplitudes.z));
}

CVector3 CFXVariation::Linear(int32_t frame) const {
    const auto next = std::find_if(keys.begin() + 1, keys.end(), [frame](const Key& key) { return key.frame > frame; });
    const Key& from = *std::prev(next);
    if (next == keys.end() || next->frame == from.frame) {
        return from.colour;
    }
    const float weight = static_cast<float>(frame - from.frame) / static_cast<float>(next->frame - from.frame);
    return from.colour + (next->colour - from.colour) * weight;
}
