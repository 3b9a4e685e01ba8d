// Timed transitions between 16-bit pictures: from one to another, to a colour and from a colour.
#pragma once

#include <cstdint>

#include "imaging/image.h"

class CScreenFader {
public:
    // Stops the fader and chooses the layout of all pictures that fade from now on, 5-6-5 or 5-5-5.
    void BuildTables(bool is565);

    // `duration` in milliseconds, or kOneLevelPerStep. 64 levels look smoother than 32: every other one changes half of
    // the pixels, in a checkerboard. The colour is a pixel of the pictures' format.
    static constexpr int kOneLevelPerStep = -1;
    void StartCrossFade(int duration, bool use64Levels);
    void StartFadeIn(int duration, bool use64Levels, uint16_t colour);
    void StartFadeOut(int duration, bool use64Levels, uint16_t colour);

    // Draws the picture of this moment; false once the last one is drawn. Only a cross-fade looks at `second`.
    bool Step(CImageBase& target, CImageBase& first, CImageBase* second);

    // Levels run from 0 to 31 or 63, fractions from 0 to 1.
    static void DrawCrossFade(CImageBase& target, CImageBase& first, CImageBase& second, int level, bool use64Levels);
    static void DrawCrossFadeFraction(CImageBase& target, CImageBase& first, CImageBase& second, float fraction,
                                      bool use64Levels);
    static void DrawFadeToColour(CImageBase& target, CImageBase& source, uint16_t colour, int level, bool use64Levels);
    static void DrawFadeToColourFraction(CImageBase& target, CImageBase& source, uint16_t colour, float fraction,
                                         bool use64Levels);
    static void DrawFadeIn(CImageBase& target, CImageBase& source, uint16_t colour, int level, bool use64Levels);
    static void DrawFadeInFraction(CImageBase& target, CImageBase& source, uint16_t colour, float fraction,
                                   bool use64Levels);

private:
    enum Mode { kCrossFade, kFadeIn, kFadeOut };
    void Start(Mode newMode, int newDuration, bool newUse64Levels, uint16_t newColour);
    void Advance();

    Mode mode = kCrossFade;
    double startTime = 0;  // seconds
    int level = -1;        // -1: not started; one above the highest: done
    int duration = 0;
    uint16_t colour = 0;
    bool use64Levels = false;
};

// The pixel loops: pitches in pixels, weight 0 to 31 for the second picture or the colour and 31 - weight for the
// first. Even and Odd draw only the pixels whose column + row is even or odd.
void BlendCrossFade16(uint16_t* destination, int pitch, const uint16_t* first, int firstPitch, const uint16_t* second,
                      int secondPitch, int width, int height, int weight);
void BlendCrossFade16Even(uint16_t* destination, int pitch, const uint16_t* first, int firstPitch,
                          const uint16_t* second, int secondPitch, int width, int height, int weight);
void BlendCrossFade16Odd(uint16_t* destination, int pitch, const uint16_t* first, int firstPitch,
                         const uint16_t* second, int secondPitch, int width, int height, int weight);
void BlendToColour16(uint16_t* destination, int pitch, const uint16_t* source, int sourcePitch, uint16_t colour,
                     int width, int height, int weight);
void BlendToColour16Even(uint16_t* destination, int pitch, const uint16_t* source, int sourcePitch, uint16_t colour,
                         int width, int height, int weight);
void BlendToColour16Odd(uint16_t* destination, int pitch, const uint16_t* source, int sourcePitch, uint16_t colour,
                        int width, int height, int weight);
