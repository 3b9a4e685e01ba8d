#include "game/quest/scenes/ending.h"

#include <initializer_list>
#include <utility>

#include "adventure/aengine.h"
#include "entities/auto_events.h"
#include "world/eng.h"

namespace {

using Lines = std::vector<EndingScript::Line>;

// The two take turns.
Lines Alternating(int32_t speaker, std::initializer_list<int32_t> numbers) {
    Lines lines;
    for (const int32_t number : numbers) {
        lines.push_back({speaker, number});
        speaker = speaker == kPupil ? kMaster : kPupil;
    }
    return lines;
}

Lines DuelLines(bool paladin) {
    if (!paladin) {
        return Alternating(kMaster, {1, 2, 3, 8, 9, 10, 11, 12, 13, 14, 15, 16});
    }
    Lines lines = Alternating(kMaster, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 17, 15});
    lines.push_back({kMaster, 16});
    return lines;
}

Lines FinaleLines(int32_t variant) {
    const Lines variants[] = {
        Alternating(kPupil, {10, 11, 12, 13, 14, 9}),  Alternating(kPupil, {24, 25, 26, 27, 28, 29, 30, 31}),
        Alternating(kPupil, {18, 19, 20, 21, 22, 23}), Alternating(kPupil, {1, 2, 3, 4}),
        Alternating(kPupil, {700, 15, 16, 17}),        Alternating(kPupil, {5, 6, 7, 8}),
    };
    return variant >= 0 && variant < std::ssize(variants) ? variants[variant] : Lines();
}

}  // namespace

EndingScript DuelScript(bool paladin) {
    return {.position = {20, 2}, .paladin = paladin, .lines = DuelLines(paladin), .pause = 0, .lastPause = 3000};
}

EndingScript FinaleScript(int32_t variant) {
    return {.position = {10, 99}, .paladin = false, .lines = FinaleLines(variant), .pause = 1000, .lastPause = 2000};
}

CEnding::CEnding(CAEngine& engine, EndingScript script)
    : engine(engine), script(std::move(script)), silence(engine.World()) {}

bool CEnding::SetUp() {
    if (!OpenFixedScene(engine, script.position, script.paladin)) {
        return false;
    }
    engine.LoadPerso({.scope = Scope::kChapter, .id = kPupil, .area = kSceneArea, .box = 1});
    engine.LoadPerso({.scope = Scope::kChapter, .id = kMaster, .area = kSceneArea, .box = 2});
    CEng& world = engine.World();
    world.SetPlayer(kPupil);
    world.SetTrackerTarget(kPupil);
    world.ObjMan().LockEntity(kPlayerEntity, true);
    engine.SendPlayerEvent(AutoEvent::attention);
    engine.SendEntityEvent(AutoEvent::attention, kMaster);
    return true;
}

bool CEnding::Step() {
    if (engine.CurrentLine() != kNone) {
        return false;
    }
    if (std::exchange(speaking, false)) {
        silence.Restart();
    }
    const bool allSaid = next == script.lines.size();
    if (next > 0 && !silence.HasReached(allSaid ? script.lastPause : script.pause)) {
        return false;
    }
    if (allSaid) {
        return true;
    }
    const EndingScript::Line& line = script.lines[next++];
    engine.SendEntityEvent(AutoEvent::talk, line.speaker);
    engine.QueueComment(line.line);
    speaking = true;
    return false;
}
