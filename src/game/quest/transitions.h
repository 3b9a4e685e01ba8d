// The ways from one picture of the game to the next. All of them draw over what the back buffer holds.
#pragma once

#include <cstdint>
#include <optional>

#include "imaging/screen_fader.h"
#include "shell/iris.h"

class CStage;

class CTransitions {
public:
    // Colours are 0xRRGGBB.
    static constexpr uint32_t kBlack = 0x000000;
    static constexpr uint32_t kWhite = 0xFFFFFF;

    explicit CTransitions(CStage& stage) : stage(stage) {}

    // From the last view of the area that was left to the first of the new one. The game stands still meanwhile.
    void RequestCrossFade() { crossFadeRequested = true; }
    bool IsCrossFading() const { return areaFade.has_value(); }

    // From black to the first view of the area.
    void OpenIris();
    bool IsIrisOpening() const { return iris.has_value(); }

    // When it ends, the colour stays in place of the view.
    void FadeToColor(uint32_t colour);
    bool IsFadingToColor() const { return colourFade.has_value(); }
    std::optional<uint32_t> PlainColor() const { return plainColour; }
    void ShowViewAgain() { plainColour.reset(); }

    // In this order in a frame. The cross-fade of a teleport lies below the subtitle, all others above it.
    void BeforeView();
    void DrawOverView();
    void DrawOverAll();

private:
    void StepAreaFade();
    void StepIris();
    void StepColourFade();

    CStage& stage;
    bool crossFadeRequested = false;
    std::optional<CScreenFader> areaFade;
    std::optional<CScreenFader> teleportFade;
    std::optional<CIris> iris;
    std::optional<CScreenFader> colourFade;
    uint32_t fadeColour = kBlack;
    std::optional<uint32_t> plainColour;
};
