#include "ui/menukit/MenuChoiceList.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/ScrollView.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/menukit/VaelMenuKit.h"
#include "ui/scroll/VaelSmoothScroll.h"

namespace {
// In units: the gap between the box and the list, the margin round the list's options, and the distance from
// one option's top to the next. A list that would be higher than `MostHeight` scrolls.
constexpr float Gap = 5, Inset = 5, Row = 38, MostHeight = 224;
} // namespace

void MenuChoiceList::Show(const Element& below, std::vector<std::string> names, int now,
                          std::function<void(int)> then) {
    box = below;
    options = std::move(names);
    chosen = now;
    choose = std::move(then);
    Open();
}

void MenuChoiceList::Build() {
    if (pane) pane->Object().DestroyNow();
    VaelMenuKit kit;
    Element& beside = kit.Rect(Root(), "Beside", 0, 0, 0, 0);
    beside.Stretch();
    beside.Object().MoveToFront();
    kit.navigation = Navigation::None;
    kit.Clickable(beside, [this] { Close(); });
    kit.navigation = Navigation::Automatic;

    // Places the list below the box, or above it if there is no room.
    Rect place = box->Rect();
    Vec2 low = Stage().FromScreen(box->ToScreen({place.x, place.y})),
         high = Stage().FromScreen(box->ToScreen({place.Right(), place.Top()}));
    float content = Row * float(options.size()), height = std::min(content + 2 * Inset, MostHeight);
    float top = UiKit::FrameH / 2 - low.y + Gap;
    if (top + height > UiKit::FrameH) top = UiKit::FrameH / 2 - high.y - Gap - height;
    float width = high.x - low.x;
    VaelHudPanel& plate = kit.Panel(Stage(), "Options", UiKit::FrameW / 2 + low.x, top, width, height,
                                    {0.09f, 0.115f, 0.15f, 0.99f}, 14);
    plate.SetTakesPointer(true);
    pane = plate.GetElement();

    Element& window = kit.Rect(pane, "Window", Inset, Inset, width - 2 * Inset, height - 2 * Inset);
    window.Object().Add<ElementClip>().SetRadius(10);
    Element& list = kit.Rect(window, "List", 0, 0, width - 2 * Inset, content);
    auto& scroll = window.Object().Add<ScrollView>();
    scroll.SetContent(&list);
    window.Object().Add<VaelSmoothScroll>();
    for (int i = 0; i < int(options.size()); i++) {
        VaelHudPanel& item =
            kit.Panel(list, "Option", 0, Row * float(i) + 1, width - 2 * Inset, Row - 2, Colour(), 8);
        Button& button = kit.Clickable(item,
                                       [this, i] {
                                           Close();
                                           if (i != chosen && choose) choose(i);
                                       })
                             .button;
        constexpr Colour Plain{0.13f, 0.17f, 0.22f, 1}, Lit{0.25f, 0.31f, 0.39f, 1};
        button.SetColours(
            StateColours{.normal = Plain, .highlighted = Lit, .pressed = Plain, .selected = Lit});
        if (i == chosen) kit.Panel(item, "Chosen", 10, Row / 2 - 5, 8, 8, VaelMenuKit::Orange(), 4);
        kit.Label(item, options[size_t(i)], 30, 0, width - 2 * Inset - 40, Row - 2, 13, VaelMenuKit::White())
            .SetAlignment(AlignX::Left, AlignY::Midline);
        if (i == chosen) {
            button.Select();
            scroll.ScrollIntoView(item.GetElement(), Row);
        }
    }
}
