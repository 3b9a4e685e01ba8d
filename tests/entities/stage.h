// A yard with a floor and a wall, and the figures of support/figure_files.h to put into it.
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <string>

#include "decor/dec_man.h"
#include "entities/entite.h"
#include "framework/callback_node.h"
#include "platform/testing.h"
#include "support/figure_files.h"
#include "support/near.h"

constexpr const char* kLeftStep = "marche gauche - marche droite";
constexpr const char* kRightStep = "marche droite - marche gauche";

// Area 1. Module 1 has a wall along z = -20 from x = -30 to 2, with waypoints around its end; box 1 is the origin, box
// 2 lies behind the wall. Module 2, with box 3, has ambience 2.
class CStage {
public:
    explicit CStage(const plat::test::Sandbox& files);
    ~CStage();

    // On box 1, unturned: it faces -z. Null when its set-up fails.
    std::unique_ptr<CEntite> Make(const CModeleBase& model, const EntitySetup& setup = {}, EntityDef def = {});
    std::unique_ptr<CEntite> Walker(const char* automaton = "player") { return Make(WalkerModel(), Driven(automaton)); }
    std::unique_ptr<CEntite> Object(const char* mesh, const EntitySetup& setup = {});
    const CModele& WalkerModel();
    EntitySetup Driven(const char* automaton) const { return {.automaton = {automaton, "Auto\\", &eventNames}}; }

    // Frames of the world. `held` is posted to the first entity in each, as a key would be.
    void Play(std::initializer_list<CEntite*> entities, double seconds, int32_t held = AutoEvent::none, int rate = 60);

    CDecMan decMan{"", "", ""};
    CNodeList eventNames;
    CSndBank* bank = nullptr;  // for those made from now on

private:
    std::unique_ptr<CModele> walkerModel;
    std::map<std::string, std::unique_ptr<CModeleObjet>> objectModels;
    int32_t lastId = 0;
};

class StageTest : public testing::Test {
protected:
    plat::test::Sandbox files;
    CStage stage{files};
};

inline CVector3 FeetOf(const CEntite& entity) {
    return entity.body.Pivot().World().position;
}

inline CVector3 HeadingOf(const CEntite& entity) {
    return entity.GetFrame().World().orientation.Rotate({0, 0, -1});
}

inline std::unique_ptr<CNotifyNode> Waiter(const char* state, CallbackSlot<> call, int32_t id = 0) {
    return std::make_unique<CNotifyNode>(state, id, std::move(call));
}

// The texts of the message boxes since the last call, one after the other.
std::u16string TakeWarnings();
