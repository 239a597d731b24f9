#pragma once
#include "ui/frontend/VaelSimpleKit.h"
#include "ui/screen/Screen.h"

/// A screen in the look of the main menu: its band of moon dust slides in from the left, as far as `edge`.
/// Everything on it is placed on `Frame`, which is fixed to the middle of the window's left border.
class FrontScreen : public Screen {
    COMPONENT(FrontScreen, Screen);

public:
    FrontScreen();

    /// The share of the window's width that the band covers; 0 without one.
    float Covers() const;

protected:
    float edge = VaelSimpleKit::EdgeWide;
    float reach = 0; ///< the width that the window must have room for, if greater than the band's
    /// A click next to the band does what Escape does.
    bool closesBeside = true;

    Element& Frame(); ///< 1920 × 1080 units
    /// The same at the right border: anything placed at x = 1920 − width ends there, whatever the window's
    /// shape.
    Element& Corner();
    float WindowWidth() const; ///< in units of the frame

    /// For `Build`: adds the band, and a title if there is one.
    void AddBand(VaelSimpleKit& kit, std::string_view title = {});
    /// Adds the way back and the key hints at the bottom; by default the keys that every menu has. Returns
    /// the last hint.
    Element* AddFoot(VaelSimpleKit& kit, std::vector<VaelSimpleKit::Hint> hints = UsualHints());
    static std::vector<VaelSimpleKit::Hint> UsualHints();
    /// Adds links to web pages, in the lower right corner.
    void AddLinks(VaelSimpleKit& kit);

    void GoBack(); ///< does what Escape does
    /// For `Build`: the control that keys and pad select first, unless they have already selected one on this
    /// screen.
    void BeginAt(engine::Button& button);
    void OnOpened() override { Rebuild(); }
    void Animate() override;

private:
    Element& Hung(std::string_view name, float side);
    void Fit();
    FrontScreen* Below() const; ///< the screen whose band this one covers

    Ref<Element> frame, corner;
    Ref<SimpleSidebar> band;
    float scale = 1;
    float strip = 0; ///< units at the top covered by an advert
    float slide = 0; ///< how far it has come in from the left, 0 to 1
    bool wasOpen = false;
};
