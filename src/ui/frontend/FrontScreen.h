#pragma once
#include "ui/frontend/VaelSimpleKit.h"
#include "ui/screen/Screen.h"

/// A screen in the look of the main menu. `AddBand` gives it a band of moon dust at the left, which ends at
/// `edge`. The content of such a screen is placed on `Frame`, which is fixed to the middle of the window's
/// left border.
class FrontScreen : public Screen {
    COMPONENT(FrontScreen, Screen);

public:
    FrontScreen();

    /// The share of the window's width that the band covers; 0 if the screen has no band.
    float Covers() const;

protected:
    float edge = VaelSimpleKit::EdgeWide;
    /// The least width, in units, that must fit into the window. At 0, room for the band and the gap next to
    /// it is enough.
    float reach = 0;
    /// Whether a click next to the band does what Escape does.
    bool closesBeside = true;

    Element& Frame(); ///< 1920 × 1080 units
    /// A frame of the same size at the window's right border: an element at x = 1920 − its width touches that
    /// border in every window.
    Element& Corner();
    float WindowWidth() const; ///< in units of `Frame`

    /// For `Build`: adds the band, and a title if there is one.
    void AddBand(VaelSimpleKit& kit, std::string_view title = {});
    /// Adds the BACK button and key hints at the bottom. Returns the last hint; null if there is none, as in
    /// the mobile edition.
    Element* AddFoot(VaelSimpleKit& kit, std::vector<VaelSimpleKit::Hint> hints = UsualHints());
    static std::vector<VaelSimpleKit::Hint> UsualHints();
    /// Adds links to web pages, in the lower right corner.
    void AddLinks(VaelSimpleKit& kit);

    void GoBack(); ///< does what Escape does
    /// Whether a click may still be the second half of the double click that opened this screen.
    bool JustOpened() const;
    /// For `Build`: selects this control for keys and gamepad, unless another screen is on top or a control
    /// on this one is already selected.
    void BeginAt(engine::Button& button);
    void OnOpened() override;
    void Animate() override;

private:
    Element& Hung(std::string_view name, float side);
    void Fit();
    FrontScreen* Below() const; ///< the open screen whose band this one covers, if any

    Ref<Element> frame, corner;
    Ref<SimpleSidebar> band;
    float scale = 1;
    float strip = 0; ///< height of the advert at the top of the window, in units
    float slide = 0; ///< how far the frame has slid in from the left, 0 to 1
    bool wasOpen = false;
    double openedAt = 0; ///< unscaled time
};
