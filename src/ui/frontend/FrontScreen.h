#pragma once
#include "ui/frontend/VaelSimpleKit.h"
#include "ui/screen/Screen.h"

/// A screen in the look of the main menu: its band of moon dust slides in from the left, as far as `edge`.
/// All that it offers stands on `Frame`, which hangs in the middle of the window's left border.
class FrontScreen : public Screen {
    COMPONENT(FrontScreen, Screen);

public:
    FrontScreen();

    /// The share of the window's width that its band covers; 0 without one.
    float Covers() const;

protected:
    float edge = VaelSimpleKit::EdgeWide;
    float reach = 0; ///< what the window must have room for, when it is more than the band
    /// A click beside the band does what Escape does.
    bool closesBeside = true;

    Element& Frame(); ///< 1920 × 1080 units
    /// The same at the right border: what stands at x = 1920 − width ends there, whatever the window's shape.
    Element& Corner();
    float WindowWidth() const; ///< in units of the frame

    /// For `Build`: the band, and the title on it when there is one.
    void AddBand(VaelSimpleKit& kit, std::string_view title = {});
    /// The way back and the keys, at the foot. By default the keys that every menu has. Returns the last
    /// hint.
    Element* AddFoot(VaelSimpleKit& kit, std::vector<VaelSimpleKit::Hint> hints = UsualHints());
    static std::vector<VaelSimpleKit::Hint> UsualHints();
    /// Chips to pages outside of the game, in the lower right corner.
    void AddLinks(VaelSimpleKit& kit);

    void GoBack(); ///< as Escape does
    /// For `Build`: what keys and pad begin with, unless they are somewhere on this screen already.
    void BeginAt(engine::Button& button);
    void OnOpened() override { Rebuild(); }
    void Animate() override;

private:
    Element& Hung(std::string_view name, float side);
    void Fit();
    FrontScreen* Below() const; ///< the one whose band this one covers

    Ref<Element> frame, corner;
    Ref<SimpleSidebar> band;
    float scale = 1;
    float strip = 0; ///< units at the top that an advert covers
    float slide = 0; ///< how far it has come in from the left, 0 to 1
    bool wasOpen = false;
};
