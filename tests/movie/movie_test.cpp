#include "movie/movie_player.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <mutex>
#include <vector>

#include "platform/kernel.h"
#include "platform/testing.h"
#include "sample/writers/apc_writer.h"
#include "sample/writers/vxm_writer.h"

namespace {

using Clock = std::chrono::steady_clock;

constexpr int kWidth = 640;
constexpr int kHeight = 4;
constexpr uint32_t kRate = 22050;
constexpr double kHang = 10;  // seconds; every film here is far shorter, also on a busy machine

double SecondsSince(Clock::time_point start) {
    return std::chrono::duration<double>(Clock::now() - start).count();
}

// What the player tells its owner, on threads of its own.
struct Told {
    std::mutex lock;
    std::vector<uint16_t> pictures;  // the colour of each
    std::vector<double> times;       // seconds from the start
    int ends = 0;
    bool pictureAfterEnd = false;
    Clock::time_point start;
};
Told g_told;

LRESULT OnFrame(HWND, UINT, WPARAM, LPARAM record) {
    const auto& notice = *reinterpret_cast<const MovieNotice*>(record);
    DDSURFACEDESC2 surface{};
    surface.dwSize = sizeof surface;
    notice.frame->Lock(nullptr, &surface, DDLOCK_WAIT, nullptr);
    const std::lock_guard guard(g_told.lock);
    g_told.pictures.push_back(*static_cast<const uint16_t*>(surface.lpSurface));
    g_told.times.push_back(SecondsSince(g_told.start));
    g_told.pictureAfterEnd |= g_told.ends > 0;
    notice.frame->Unlock(nullptr);
    return 0;
}

LRESULT OnEnd(HWND, UINT, WPARAM, LPARAM) {
    const std::lock_guard guard(g_told.lock);
    ++g_told.ends;
    return 0;
}

LRESULT OnOther(HWND, UINT, WPARAM, LPARAM) {
    return 0;
}

void PumpMessages() {
    MSG message;
    while (PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) {
        DispatchMessageA(&message);
    }
}

// The pictures are plain colours: 1, 2, 3 and so on.
std::vector<uint16_t> Colors(int count) {
    std::vector<uint16_t> colors;
    for (int i = 1; i <= count; ++i) {
        colors.push_back(static_cast<uint16_t>(i));
    }
    return colors;
}

CVxmWriter Pictures(int count, int height = kHeight) {
    CVxmWriter writer(kWidth, height);
    for (const uint16_t color : Colors(count)) {
        writer.AddPicture(std::vector<uint16_t>(size_t(kWidth) * height, color));
    }
    return writer;
}

// A loud tone from `from` to `to`, in seconds.
std::string Tone(double from, double to) {
    std::vector<int16_t> samples;
    for (double t = 0; t < to; t += 1.0 / kRate) {
        const int16_t sample = t < from ? 0 : static_cast<int>(t * 882) % 2 ? 9000 : -9000;
        samples.insert(samples.end(), {sample, sample});
    }
    return WriteApc(samples, kRate, true);
}

// Short: 32 pictures last a tenth of a second.
std::string QuickFilmWithSound(int pictures) {
    return Pictures(pictures).Finish(Tone(0, 0.1), 315);
}

template <typename T>
std::string With(std::string file, size_t offset, T value) {
    std::memcpy(file.data() + offset, &value, sizeof value);
    return file;
}

class Movie : public testing::Test {
protected:
    Movie() {
        WNDCLASSA windowClass{};
        windowClass.lpfnWndProc = DefWindowProcA;
        windowClass.lpszClassName = "cinema";
        RegisterClassA(&windowClass);
        params.window =
            CreateWindowExA(0, "cinema", "cinema", 0, 0, 0, kWidth, 480, nullptr, nullptr, nullptr, nullptr);
        params.windowLongIndex = GWL_USERDATA;
        params.notifyMessage = 0x8000;
        options.SetDefaults();
        options.frameRate = 200;
        options.dropLateFrames = 0;
        player.SetCallbacks(OnEnd, OnOther, OnFrame, OnOther);
    }

    int32_t Start(const std::string& file) {
        sandbox.Write("film.vxm", file);
        player.SetOptions(&options);
        g_told.pictures.clear();
        g_told.times.clear();
        g_told.ends = 0;
        g_told.start = Clock::now();
        return player.Play("film.vxm", &params);
    }

    bool HasEnded() {
        const std::lock_guard guard(g_told.lock);
        return g_told.ends > 0;
    }

    // The pictures shown. A film that does not end by itself is a failure.
    std::vector<uint16_t> Watch(const std::string& file) {
        EXPECT_EQ(Start(file), kMovieOk);
        while (!HasEnded() && SecondsSince(g_told.start) < kHang) {
            Sleep(1);
        }
        EXPECT_TRUE(HasEnded()) << "it hangs";
        player.Stop();
        player.Close();
        EXPECT_EQ(g_told.ends, 1);
        EXPECT_FALSE(g_told.pictureAfterEnd);
        return g_told.pictures;
    }

    // Plays the part of the sound card, in real time, from the first picture on. Each hundredth of a second with
    // something loud is in the result.
    std::vector<double> Hear(const std::string& file) {
        plat::test::PullSound(0);
        EXPECT_EQ(Start(file), kMovieOk);
        std::vector<double> loud;
        double played = 0;
        while (!HasEnded() && SecondsSince(g_told.start) < kHang) {
            Sleep(2);
            const std::lock_guard guard(g_told.lock);
            while (!g_told.times.empty() && played < SecondsSince(g_told.start) - g_told.times[0]) {
                const std::vector<int16_t> samples = plat::test::PullSound(441);
                if (*std::ranges::max_element(samples) > 4000) {
                    loud.push_back(played);
                }
                played += 0.01;
            }
        }
        player.Stop();
        player.Close();
        return loud;
    }

    plat::test::Sandbox sandbox;
    MovieOptions options{};
    MovieWindowParams params;
    CMoviePlayer player;
};

TEST_F(Movie, SilentPicturesComeInOrderAndInTime) {
    options.frameRate = 50;
    EXPECT_EQ(Watch(Pictures(10).Finish()), Colors(10));
    for (size_t i = 0; i < g_told.times.size(); ++i) {
        // From the start, not from the first picture: a busy machine may tell of that one late.
        EXPECT_GE(g_told.times[i], i / 50.0 - 0.002) << "picture " << i;
    }
    EXPECT_LT(g_told.times.back() - g_told.times[0], 2);
}

TEST_F(Movie, CanBeSkippedAtAnyTime) {
    const std::string films[] = {Pictures(100).Finish(), Pictures(100).Finish(Tone(0, 7))};
    options.frameRate = 15;
    for (const std::string& film : films) {
        for (const DWORD wait : {0, 5, 150}) {
            ASSERT_EQ(Start(film), kMovieOk);
            Sleep(wait);
            const auto asked = Clock::now();
            player.Stop();
            EXPECT_TRUE(HasEnded());
            player.Close();
            EXPECT_LT(SecondsSince(asked), 3) << "of the film's seven";
            EXPECT_EQ(g_told.ends, 1);
        }
    }
    // Nor does a film that nobody closed outlive its player.
    CMoviePlayer other;
    other.SetOptions(&options);
    EXPECT_EQ(other.Play("film.vxm", &params), kMovieOk);
}

TEST_F(Movie, APauseHoldsTheFilmUntilItIsStopped) {
    options.frameRate = 50;
    ASSERT_EQ(Start(Pictures(150).Finish()), kMovieOk);
    Sleep(50);
    options.pause = 1;
    player.SetOptions(&options);
    Sleep(100);
    const auto countPictures = [] {
        const std::lock_guard guard(g_told.lock);
        return g_told.pictures.size();
    };
    const size_t shown = countPictures();
    Sleep(200);
    EXPECT_EQ(countPictures(), shown);
    EXPECT_LT(shown, 150u);
    EXPECT_FALSE(HasEnded());
    player.Stop();
    player.Close();
    EXPECT_TRUE(HasEnded());
}

TEST_F(Movie, LatePicturesAreDroppedOnlyWhenAsked) {
    options.frameRate = 1e6;
    EXPECT_EQ(Watch(Pictures(30).Finish()).size(), 30u);
    options.dropLateFrames = 1;
    EXPECT_LT(Watch(Pictures(30).Finish()).size(), 10u);
}

TEST_F(Movie, ShowsItselfInAWindowAndInFullScreen) {
    const CVxmWriter film = Pictures(4, 400);
    sandbox.Write("film.vxm", film.Finish());
    for (const bool fullScreen : {false, true}) {
        options.fullScreen = fullScreen;
        player.SetOptions(&options);
        for (const bool ownWindow : {false, true}) {
            MovieWindowParams own;
            own.window = ownWindow ? nullptr : params.window;
            own.windowLongIndex = GWL_USERDATA;
            own.notifyMessage = kMovieNoNotices;
            plat::test::Picture shown;
            plat::test::OnFrame([&](int) { shown = plat::test::Shown(); });
            EXPECT_EQ(player.Play("film.vxm", &own), kMovieOk);
            PumpMessages();
            ASSERT_GE(shown.h, 400);
            EXPECT_EQ(shown.rgb[size_t(shown.w) * 200 + 320], 4u * 255 / 31) << "the last picture";
            plat::test::OnFrame(nullptr);
            player.Close();
            PumpMessages();  // the player's own window says goodbye with WM_QUIT
        }
    }
}

TEST_F(Movie, RefusesWhatItCannotPlay) {
    const std::string good = Pictures(1).Finish();
    const struct {
        const char* what;
        std::string file;
        int32_t result;
    } cases[] = {
        {"empty", "", kMovieWrongOffset},
        {"other magic", With(good, 0, 'W'), kMovieNotVxm},
        {"older kind", With(With(With(good, 0, 0x32424255), 7, '\x08'), 8, uint16_t{500}), kMovieNotVxm},
        {"width 720", With(good, 8, uint16_t{720}), kMovieWrongWidth},
        {"24 bits", With(good, 7, '\x18'), kMovieWrongDepth},
        {"empty header, seen first", With(With(good, 28, 0), 8, uint16_t{720}), kMovieEmptyHeader},
        {"no height", With(good, 10, uint16_t{0}), kMovieCodecFailed},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Start(c.file), c.result) << c.what;
        EXPECT_EQ(player.Close(), kMovieOk);
    }
    EXPECT_EQ(player.Play("missing.vxm", &params), kMovieNoFile);
    EXPECT_EQ(player.Play("film.vxm", nullptr), kMovieNoParams);
    EXPECT_FALSE(player.SetCallbacks(OnEnd, OnOther, OnFrame, nullptr));

    // The next film is none the worse for it, also in another size.
    player.SetCallbacks(OnEnd, OnOther, OnFrame, OnOther);
    EXPECT_EQ(Watch(Pictures(3, 8).Finish()), Colors(3));
}

TEST_F(Movie, FailingCallsAreReportedOrEndTheFilm) {
    const std::string film = QuickFilmWithSound(6);
    const struct {
        const char* call;
        int32_t failure;
        int after;
        int32_t result;
    } cases[] = {
        {"CreateEventA", 8, 0, kMovieNoEvent},
        {"CreateEventA", 8, 200, kMovieNoEvent},
        {"_beginthreadex", 8, 0, kMovieNoThread},  // reader
        {"_beginthreadex", 8, 1, kMovieNoThread},  // playback
        {"_beginthreadex", 8, 2, kMovieOk},        // sound
        {"_beginthreadex", 8, 3, kMovieOk},        // video
        {"IDirectDraw::CreateSurface", DDERR_OUTOFMEMORY, 1, kMovieDisplayFailed},
        {"DirectSoundCreate", DSERR_NODRIVER, 0, kMovieSoundFailed},
        {"IDirectSound::CreateSoundBuffer", DSERR_BADFORMAT, 0, kMovieOk},
        {"IDirectSoundBuffer::Lock", DSERR_BUFFERLOST, 0, kMovieOk},
        {"IDirectSoundBuffer::Play", DSERR_BUFFERLOST, 0, kMovieOk},
        {"IDirectDrawSurface::Lock", DDERR_SURFACELOST, 1, kMovieOk},
        {"ReadFile", 21, 1, kMovieOk},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.call << " after " << c.after);
        options.readBufferKB = 1;
        plat::test::FailNext(c.call, c.failure, 1, c.after);
        if (c.result == kMovieOk) {
            Watch(film);
        } else {
            EXPECT_EQ(Start(film), c.result);
            player.Close();
        }
    }
    EXPECT_EQ(Watch(film), Colors(6)) << "and all is well again";
}

// Where each frame, chunk and chunk body begins.
std::vector<size_t> Borders(const std::string& film) {
    std::vector<size_t> borders;
    size_t at = 64;
    uint32_t size = 0;
    while (std::memcpy(&size, &film[at], 4), size != 0) {
        borders.push_back(at);
        const size_t end = at + size;
        at += 4;
        while (at < end) {
            borders.insert(borders.end(), {at, at + 8});
            std::memcpy(&size, &film[at], 4);
            at += size;
        }
    }
    borders.push_back(at);
    return borders;
}

TEST_F(Movie, EndsWhereverTheFileIsCutOff) {
    for (const std::string& film : {Pictures(3).Finish(), QuickFilmWithSound(3)}) {
        for (const size_t border : Borders(film)) {
            for (const size_t length : {border, border + 2}) {
                SCOPED_TRACE(testing::Message() << "cut off after " << length << " bytes");
                const std::vector<uint16_t> shown = Watch(film.substr(0, length));
                EXPECT_TRUE(std::ranges::equal(shown, Colors(static_cast<int>(shown.size()))));
            }
        }
    }
}

TEST_F(Movie, EndsWithWrongSizes) {
    const std::string silent = Pictures(80).Finish();
    const std::string loud = QuickFilmWithSound(3);
    const size_t chunk = 64 + 4;
    const size_t silentBody = chunk + 8;
    const struct {
        const char* what;
        std::string film;
        size_t pictures;
    } cases[] = {
        {"sound announced, none there", With(silent, 6, '\xA0'), 80},
        {"sound of rate 0", With(loud, 6, '\x80'), 0},
        {"stereo taken for mono", With(loud, 6, '\x20'), 0},
        {"no sound announced, sound there", With(loud, 6, '\0'), 3},
        {"sound chunk of 16 bytes", With(loud, chunk, 24), 0},
        {"endless sound chunk", With(loud, chunk, 0xFFFFFFFF), 0},
        {"chunk size 3", With(silent, chunk, 3), 0},
        {"endless chunk", With(silent, chunk, 0xFFFFFFF8), 0},
        {"padding beyond the body", With(With(silent, chunk, 8), chunk + 7, '\x03'), 0},
        {"unknown tag", With(silent, chunk + 4, 'B'), 0},
        {"frame size 1", With(silent, 64, 1), 80},
        {"data ends in the first frame", With(silent, 12, 70), 1},
        {"data ends nowhere", With(silent, 12, 0xFFFFFFFF), 80},
        {"more pictures announced", With(silent, 16, 5000), 80},
        {"damaged picture", With(silent, silentBody, 0xFF02FF02), 80},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        EXPECT_EQ(Watch(c.film).size(), c.pictures);
    }
}

TEST_F(Movie, AShortOneDoesNotWaitForTheSoundOf32Pictures) {
    EXPECT_EQ(Watch(Pictures(5).Finish(Tone(0, 0.2))), Colors(5));
    EXPECT_LT(SecondsSince(g_told.start) - g_told.times[0], 1.5) << "five pictures at 15 a second";
}

// The same film with its sound chunks in other frames: `frameOf` tells where each goes. One that goes nowhere is lost.
template <typename FrameOf>
std::string MoveSound(const std::string& film, FrameOf frameOf) {
    std::vector<std::string> sounds, pictures;
    uint32_t size = 0;
    for (size_t at = 64; std::memcpy(&size, &film[at], 4), size != 0; at += size) {
        uint32_t soundSize = 0;
        if (film.compare(at + 8, 2, "AA") == 0) {
            std::memcpy(&soundSize, &film[at + 4], 4);
        }
        sounds.push_back(film.substr(at + 4, soundSize));
        pictures.push_back(film.substr(at + 4 + soundSize, size - 4 - soundSize));
    }
    std::string result = film.substr(0, 64);
    for (size_t frame = 0; frame < pictures.size(); ++frame) {
        std::string chunks;
        for (size_t i = 0; i < sounds.size(); ++i) {
            chunks += frameOf(i) == frame ? sounds[i] : "";
        }
        chunks += pictures[frame];
        size = static_cast<uint32_t>(4 + chunks.size());
        result.append(reinterpret_cast<const char*>(&size), 4).append(chunks);
    }
    result.append(4, '\0');
    return With(result, 12, static_cast<uint32_t>(result.size()));
}

// The last two: they take the sound output away for good.
TEST_F(Movie, SoundStartsWithThePicturesAndIsHeardToItsEnd) {
    constexpr double kFrom = 0.8, kTo = 2.4;
    const std::string even = Pictures(36).Finish(Tone(kFrom, kTo));
    const std::string uneven = MoveSound(even, [](size_t frame) { return frame < 2 ? frame : 9; });
    for (const std::string& film : {even, uneven}) {
        SCOPED_TRACE(film == even ? "a chunk in each frame" : "some chunks come late, together");
        const std::vector<double> loud = Hear(film);
        EXPECT_EQ(g_told.pictures, Colors(36));
        EXPECT_GT(g_told.times[30] - g_told.times[0], 1.95);
        EXPECT_LT(g_told.times[30] - g_told.times[0], 3);
        ASSERT_FALSE(loud.empty());
        EXPECT_NEAR(loud.front(), kFrom, 0.03);
        EXPECT_NEAR(loud.back(), kTo, 0.03);
        EXPECT_NEAR(static_cast<double>(loud.size()) / 100, kTo - kFrom, 0.05) << "no gaps, nothing heard twice";
    }
}

TEST_F(Movie, AGapInTheSoundIsSilentAndWhatFollowsKeepsItsTime) {
    constexpr int kPerSecond = 150;
    constexpr size_t kNowhere = SIZE_MAX;
    // The first tone is in the buffer when the sound stops coming.
    std::vector<int16_t> samples;
    for (const auto& [seconds, level] : {std::pair{0.4, 0}, {0.2, 9000}, {1.0, 0}, {0.2, 9000}, {0.3, 0}}) {
        for (int i = 0; i < seconds * kRate; ++i) {
            samples.push_back(static_cast<int16_t>(i / 25 % 2 ? level : -level));
        }
    }
    const std::string film = Pictures(2 * kPerSecond).Finish(WriteApc(samples, kRate, false), kPerSecond);
    const std::vector<double> loud =
        Hear(MoveSound(film, [](size_t frame) { return frame < 70 || frame >= 170 ? frame : kNowhere; }));
    ASSERT_FALSE(loud.empty());
    EXPECT_NEAR(loud.front(), 0.4, 0.05);
    EXPECT_NEAR(loud.back(), 1.8, 0.05);
    EXPECT_NEAR(static_cast<double>(loud.size()) / 100, 0.4, 0.1) << "each tone once";
}

}  // namespace
