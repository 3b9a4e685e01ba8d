// An interface at the lower edge of the screen that slides in and out of it, and sleeps while it is out.
//
// Only its picture moves: the widgets keep their places.
#pragma once

#include "screens/screen_interface.h"

class CSlidingBar : public CScreenInterface {
public:
    enum class Slide { kShown, kHidden, kIn, kOut };

    // The template of a side for the interface's resolution: "jeu" is "p6jeu", "p8jeu", "c6jeu" or "c8jeu".
    static CStr SideTemplateName(const char* screen, bool paladin);

    Slide GetSlide() const { return slide; }
    bool IsUp() const { return slide == Slide::kShown || slide == Slide::kIn; }  // or on its way there

    // Around a screen that covers the game. A bar that slept before goes on sleeping.
    void PauseIfRunning();
    void ResumeIfPaused();

    int32_t OnFrame() override;

protected:
    CSlidingBar(const char* templateName, bool paladin) : CScreenInterface(templateName), paladin(paladin) {}

    // For 640 against 800 and 1024. Any other width ends the program.
    static bool IsSmall();

    void Dock();  // moves the widgets to the lower edge, and their picture below it
    void StartSlide(Slide direction);
    virtual void OnSlideEnd() = 0;

    // "P" or "C" before the name; the files' names know no case.
    CStr SideSprite(const char* sprite) const;

    const bool paladin;

private:
    void SetDepth(int32_t pixels);

    Slide slide = Slide::kHidden;
    double slideStart = 0;  // seconds
    int32_t depth = 0;      // pixels below its place
    bool wasRunning = true;
};
