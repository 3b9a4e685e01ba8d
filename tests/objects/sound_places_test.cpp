// Sounds that are put where an entity or a box is.
#include "sample/writers/wav_writer.h"
#include "sound/snd_bank.h"
#include "support/near.h"
#include "support/sound_fixture.h"
#include "support/test_world.h"

class SoundPlaces : public WorldTest {
protected:
    SoundPlaces() {
        plat::test::PullSound(0);
        EXPECT_TRUE(InitSound(3, 30, 1) && SelectSoundDevice(AnyWindow(), 0, true));
        sandbox.Write("Sound/bell.wav", WriteWav(MakeTone(kHeardRate, 50), kHeardRate, 1));
        StartInVillage();
    }
    ~SoundPlaces() override {
        world.reset();
        ShutdownSound();
    }

    // Of the one sound that plays.
    static CVector3 Source() {
        const auto buffers = plat::test::SoundBuffers();
        const auto playing = std::ranges::find_if(buffers, &plat::test::SoundBuffer::playing);
        if (playing == buffers.end()) {
            ADD_FAILURE() << "Nothing plays.";
            return {};
        }
        const auto& place = playing->source.vPosition;
        return {place.x, place.y, place.z};
    }
};

TEST_F(SoundPlaces, FollowEntitiesAndBoxesThatExist) {
    CSndBank bank("Sound\\");
    CSndInstance3D* bell = bank.AddSound3D("bell", 1);
    ASSERT_TRUE(bell && bell->Play(1));
    const auto heardAt = [bell](const CVector3& place) {
        bell->SetPosition(place, true);
        return Source();
    };
    const CVector3 atBox = heardAt({3, 0, 5});
    const CVector3 atHero = heardAt(PlaceOf(figure::kHero));
    const CVector3 elsewhere = heardAt({-7, 0, -7});

    EXPECT_FALSE(Objects().PlaySoundAtBox(*bell, 999, true));
    EXPECT_FALSE(Objects().PlaySoundAtEntity(*bell, figure::kStranger, true));
    EXPECT_TRUE(IsNear(Source(), elsewhere, 0.01f));

    EXPECT_TRUE(Objects().PlaySoundAtBox(*bell, 3, true));
    EXPECT_TRUE(IsNear(Source(), atBox, 0.01f));

    EXPECT_TRUE(Objects().PlaySoundAtEntity(*bell, figure::kHero, false));
    EXPECT_TRUE(IsNear(Source(), atBox, 0.01f)) << "not before it is applied";
    bell->Apply3D();
    EXPECT_TRUE(IsNear(Source(), atHero, 0.01f));
}
