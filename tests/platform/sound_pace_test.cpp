#include "platform/audio/sound_pace.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using namespace std::chrono_literals;
using Span = std::chrono::nanoseconds;

double Seconds(Span span) {
    return std::chrono::duration<double>(span).count();
}

// The output with a device, and the clock, that the test moves.
class Output {
public:
    explicit Output(double deviceSpeed) : deviceSpeed(deviceSpeed) { pace.Start(now); }

    void Run(Span span, bool deviceStands = false, bool mixerSleeps = false) {
        for (const auto end = now + span; now < end; now += kStep) {
            if (!deviceStands) {
                held = std::max(held - std::chrono::duration_cast<Span>(kStep * deviceSpeed), Span(0));
            }
            while (!deviceStands && !mixerSleeps && held + plat::kPassTime <= plat::kCushion) {
                held = pace.GiveToDevice(now) ? plat::kPassTime : held + plat::kPassTime;
                mixed += plat::kPassTime;
            }
            while (pace.GiveToNobody(now)) {
                mixed += plat::kPassTime;
                unheard += plat::kPassTime;
            }
        }
    }

    // How far what is heard is behind the clock.
    double Late() const { return Seconds(now.time_since_epoch() - (mixed - held)); }

    Span unheard{0};

private:
    static constexpr Span kStep = 5ms;

    const double deviceSpeed;
    plat::SoundPace pace;
    plat::SoundPace::Time now{};
    Span mixed{0}, held{0};
};

}  // namespace

TEST(SoundPace, AStandstillIsMadeUpFor) {
    for (const Span standstill : {200ms, 400ms, 4000ms}) {
        for (const bool atTheStart : {true, false}) {
            SCOPED_TRACE(testing::Message() << Seconds(standstill) << " s" << (atTheStart ? " at the start" : ""));
            Output output(1);
            output.Run(atTheStart ? 0s : 3s);
            output.Run(standstill, true);
            output.Run(1s);
            EXPECT_NEAR(output.Late(), 0, 0.1);
        }
    }
}

TEST(SoundPace, SeveralShortOnesDoNotAddUp) {
    Output output(1);
    for (int i = 0; i < 10; ++i) {
        output.Run(3s);
        output.Run(120ms, true);
    }
    EXPECT_LT(output.Late(), 0.2);
}

// Neither a mixer that comes late nor a card with a clock of its own is a standstill: all that is mixed is heard.
TEST(SoundPace, NothingIsLostWhileTheDevicePlays) {
    for (const double speed : {0.9998, 1.0, 1.0002}) {
        Output output(speed);
        for (int second = 0; second < 3600; ++second) {
            output.Run(920ms);
            output.Run(80ms, false, true);
        }
        EXPECT_EQ(output.unheard, 0ns) << speed;
    }
}

TEST(SoundPace, HoldsBackADeviceThatTakesEverythingAtOnce) {
    plat::SoundPace pace;
    plat::SoundPace::Time now{};
    pace.Start(now);
    Span taken{0};
    for (; taken < 60s; taken += plat::kPassTime) {
        pace.GiveToDevice(now);
        now += std::max(pace.TimeToWait(now), Span(0));
        EXPECT_FALSE(pace.GiveToNobody(now));
    }
    EXPECT_NEAR(Seconds(now.time_since_epoch()), 60, 1);
}
