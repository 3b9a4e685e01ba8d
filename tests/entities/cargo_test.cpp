#include <algorithm>
#include <array>

#include "stage.h"

namespace {

using Cargo = StageTest;

TEST_F(Cargo, WhatIsHeldGoesAlongAndStaysWhereItIsLetGo) {
    const auto hero = stage.Walker();
    const auto crate = stage.Object("crate");
    crate->SetEnabled(false);
    ASSERT_TRUE(hero->cargo.PutInHand(*crate, Hand::kRight));
    EXPECT_TRUE(crate->enabled);
    EXPECT_TRUE(IsNear(crate->GetWorldBounds().centre, {-0.3f, -1.5f, 0}));  // upright on his palm

    hero->SetState(kLeftStep, true);
    stage.Play({hero.get(), crate.get()}, 1.0);
    EXPECT_TRUE(IsNear(crate->GetWorldBounds().centre, {-0.3f, -1.5f, -0.6f}, 1e-3f));  // and not in his way

    hero->area = 7;
    hero->SetModule(2);
    EXPECT_EQ(crate->area, 7);
    EXPECT_EQ(crate->module, 2);

    EXPECT_FALSE(hero->cargo.ReleaseHand(Hand::kLeft));
    EXPECT_TRUE(hero->cargo.ReleaseHand(Hand::kRight));
    hero->PutOnBox(2, true);
    EXPECT_FALSE(crate->enabled);
    EXPECT_TRUE(IsNear(crate->GetPlacement().position, {-0.3f, -1, -0.6f}, 1e-3f));
}

TEST_F(Cargo, AThingIsInOnePlaceAndAHandHoldsOneThing) {
    const auto hero = stage.Walker();
    const auto thief = stage.Walker();
    const auto cup = stage.Object("cup");
    const auto crate = stage.Object("crate");
    hero->cargo.PutInHand(*cup, Hand::kLeft);
    thief->cargo.PutInHand(*cup, Hand::kRight);
    EXPECT_EQ(hero->cargo.InHand(Hand::kLeft), nullptr);
    EXPECT_EQ(cup->cargo.Holder(), thief.get());
    EXPECT_FALSE(hero->cargo.Detach(*cup));

    thief->cargo.PutInHand(*crate, Hand::kRight);
    EXPECT_FALSE(cup->enabled);
    EXPECT_EQ(cup->cargo.Holder(), nullptr);

    EXPECT_FALSE(hero->cargo.AttachToFrame(*crate, "tail"));
    EXPECT_EQ(thief->cargo.InHand(Hand::kRight), crate.get());
    EXPECT_TRUE(hero->cargo.AttachToFrame(*cup, "torse"));
    EXPECT_FALSE(cup->enabled);
    EXPECT_EQ(hero->cargo.InHand(Hand::kTorso), nullptr);
    EXPECT_TRUE(IsNear(cup->GetPlacement().position, {0, -1.2f, 0}));
}

TEST_F(Cargo, NobodyCarriesHimselfOrHasAFourthHand) {
    const auto hero = stage.Walker();
    const auto child = stage.Walker();
    const auto cup = stage.Object("cup");
    hero->cargo.PutInHand(*child, Hand::kTorso);
    child->cargo.PutInHand(*cup, Hand::kLeft);
    EXPECT_FALSE(hero->cargo.PutInHand(*hero, Hand::kLeft));
    EXPECT_FALSE(cup->cargo.AttachToFrame(*hero, "cup"));
    EXPECT_FALSE(hero->cargo.PutInHand(*cup, static_cast<Hand>(3)));
    EXPECT_EQ(cup->cargo.Holder(), child.get());
}

TEST_F(Cargo, CarriersAndCarriedMayGoInAnyOrder) {
    std::array order{0, 1, 2, 3};
    do {
        std::unique_ptr<CEntite> all[] = {stage.Walker(), stage.Object("crate"), stage.Object("cup"),
                                          stage.Object("cup")};
        ASSERT_TRUE(all[0]->cargo.PutInHand(*all[1], Hand::kRight));
        ASSERT_TRUE(all[1]->cargo.AttachToFrame(*all[2], "planks"));
        ASSERT_TRUE(all[0]->cargo.AttachToFrame(*all[3], "mainG"));
        for (const int next : order) {
            const CVector3 place = all[order.back()]->GetPlacement().position;
            all[next].reset();
            for (const std::unique_ptr<CEntite>& entity : all) {
                if (entity) {
                    entity->SetModule(1);
                    entity->Update(0.0);
                    EXPECT_TRUE(entity->cargo.Holder() || entity->body.Top().Parent() == g_RootFrame);
                    EXPECT_TRUE(IsNear(all[order.back()]->GetPlacement().position, place));
                }
            }
        }
    } while (std::ranges::next_permutation(order).found);
}

}  // namespace
