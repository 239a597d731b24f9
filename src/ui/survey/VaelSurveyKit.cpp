#include "ui/survey/VaelSurveyKit.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/audio/VaelButtonAudio.h"
#include "ui/graphics/VaelScoreboardGlass.h"
#include "ui/survey/VaelSurveyOutline.h"
#include "ui/theme/VaelUiTheme.h"
#include "ui/workshop/SpritePainter.h"
#include "ui/workshop/VaelWorkshopKit.h"

namespace {

constexpr TextShadow Below{{0, 0, 0, 0.7f}, {0, -0.3f}, 0.3f, 0.45f};
// Units that the bands of `Surround` reach beyond the frame, to fill wide and tall windows as well.
constexpr float Beyond = 3000;

enum Side { FromLeft, FromRight, FromBottom, FromTop };

/// Paints a shade that is dark on one side, and clear on the other.
template <Side side> Colour Fading(Vec2 p) {
    constexpr float Size = 64;
    float away = (side == FromLeft || side == FromRight ? p.x : p.y) / Size;
    if (side == FromRight || side == FromTop) away = 1 - away;
    return Colour(0, 0, 0, std::pow(Clamp01(1 - away), 1.6f));
}
std::shared_ptr<const Sprite> Fade(Side side) {
    static const auto sprites = [] {
        std::array<std::shared_ptr<const Sprite>, 4> made;
        SpritePainter::Painter painters[] = {Fading<FromLeft>, Fading<FromRight>, Fading<FromBottom>,
                                             Fading<FromTop>};
        for (size_t i = 0; i < made.size(); i++)
            made[i] = SpritePainter::Make("Survey fade", Vec2(64), Vec4(0), painters[i]);
        return made;
    }();
    return sprites[size_t(side)];
}

StateColours States(const Colour& idle) {
    using Kit = VaelSurveyKit;
    Colour lit = idle == Kit::Soft ? Kit::White : Lerp(idle, Colour(), 0.35f);
    return {.normal = idle,
            .highlighted = lit,
            .pressed = Lerp(idle, {0, 0, 0, 1}, 0.2f),
            .selected = lit,
            .disabled = Kit::Faint.WithAlpha(0.7f),
            .fadeSeconds = 0.08f};
}

} // namespace

VaelSurveyKit::VaelSurveyKit() : bold(VaelFonts::Bold()) {}

// Behind the content

void VaelSurveyKit::Dim(engine::Canvas& root, Element& stage) {
    const VaelUiTheme& theme = VaelUiTheme::Current();
    auto& game = Part<VaelScoreboardGlass>(root, "Dimmed game");
    game.SetFrosted(true);
    game.SetRadius(0);
    game.SetTint({theme.surveyDim, theme.surveyDim, {0, 0, 0, 0}});
    game.GetElement().Stretch(-4); // puts the pane's edge outside the window
    game.SetTakesPointer(true);    // the pointer can't reach what is below
    struct Border {
        Side side;
        Vec2 low, high, pivot, size;
        float alpha;
    };
    constexpr Border Borders[] = {{FromLeft, {0, 0}, {0, 1}, {0, 0.5f}, {640, 0}, 0.55f},
                                  {FromRight, {1, 0}, {1, 1}, {1, 0.5f}, {640, 0}, 0.55f},
                                  {FromBottom, {0, 0}, {1, 0}, {0.5f, 0}, {0, 190}, 0.5f}};
    for (const Border& border : Borders) {
        engine::Image& shade = Image(root, "Shade", Fade(border.side), {1, 1, 1, border.alpha});
        shade.GetElement().SetPlace(
            {.lowAnchor = border.low, .highAnchor = border.high, .pivot = border.pivot, .size = border.size});
    }
    stage.Object().MoveToBack();
    if (!theme.surveyPlate) return;
    VaelWorkshopKit workshop;
    Place(workshop.Sliced(stage, "Deck plate", "plate", Colour()).GetElement(), 36, 132, 1848, 846);
}

void VaelSurveyKit::Surround(Element& stage, float right, float top, float bottom) {
    const float width = FrameW + 2 * Beyond, height = FrameH + 2 * Beyond;
    struct Band {
        std::shared_ptr<const engine::Sprite> sprite;
        float x, y, width, height, alpha;
    };
    const Band bands[] = {{Fade(FromRight), right - 110, -Beyond, 110, height, 0.88f},
                          {nullptr, right, -Beyond, FrameW + Beyond - right, height, 0.88f},
                          {Fade(FromTop), -Beyond, top, width, 66, 0.6f},
                          {nullptr, -Beyond, -Beyond, width, top + Beyond, 0.6f},
                          {Fade(FromBottom), -Beyond, bottom - 66, width, 66, 0.82f},
                          {nullptr, -Beyond, bottom, width, FrameH - bottom + Beyond, 0.82f}};
    for (const Band& band : bands) {
        float light = band.sprite ? 1 : 0;
        engine::Image& shade = Image(stage, "Shade", band.sprite, {light, light, light, band.alpha});
        Place(shade.GetElement(), band.x, band.y, band.width, band.height);
    }
}

// Texts, lines and pictures

engine::Text& VaelSurveyKit::Text(UiParent parent, std::string_view value, float x, float y, float width,
                                  float height, float size, const Colour& colour, bool heavy, AlignX alignX,
                                  AlignY alignY) {
    engine::Text& made = UiKit::Text(parent, value, x, y, width, height, size, colour,
                                     heavy && bold ? bold : text, alignX, alignY);
    made.SetShadow(Below);
    return made;
}

engine::Text& VaelSurveyKit::Label(UiParent parent, std::string_view value, float x, float y, float width,
                                   float height, float size, const Colour& colour, bool heavy, AlignX alignX,
                                   AlignY alignY) {
    engine::Text& made = Text(parent, value, x, y, width, height, size, colour, heavy, alignX, alignY);
    made.SetWrap(false);
    return made;
}

engine::Text& VaelSurveyKit::Caps(UiParent parent, std::string_view value, float x, float y, float width,
                                  float size, const Colour& colour, AlignX alignX) {
    engine::Text& made = Label(parent, value, x, y, width, size + 8, size, colour, false, alignX);
    made.SetCharacterSpacing(4);
    return made;
}

VaelSurveyKit::Heading VaelSurveyKit::Title(UiParent parent, std::string_view title, std::string_view line,
                                            float x, float y) {
    engine::Text& head = Label(parent, title, x, y, 900, 52, 42, White, true);
    head.SetCharacterSpacing(6);
    return {head, Label(parent, line, x + 2, y + 54, 900, 24, 16, Soft)};
}

engine::Image& VaelSurveyKit::Fill(UiParent parent, float x, float y, float width, float height,
                                   const Colour& colour) {
    engine::Image& made = Image(parent, "Line", nullptr, colour);
    Place(made.GetElement(), x, y, width, height);
    return made;
}
engine::Image& VaelSurveyKit::Rule(UiParent parent, float x, float y, float width, const Colour& colour) {
    return Fill(parent, x, y, width, 1, colour);
}
engine::Image& VaelSurveyKit::VRule(UiParent parent, float x, float y, float height, const Colour& colour) {
    return Fill(parent, x, y, 1, height, colour);
}

VaelSurveyKit::StatView VaelSurveyKit::Stat(UiParent parent, std::string_view caption, float x, float y,
                                            float width) {
    Element& rect = Rect(parent, "Stat", x, y, width, 37);
    Rule(rect, 0, 36, width);
    engine::Text& label = Caps(rect, caption, 0, 10, width / 2, 12);
    return {rect, label,
            Label(rect, "", width * 0.35f, 5.25f, width * 0.65f, 26, 17, White, false, AlignX::Right)};
}

engine::Image& VaelSurveyKit::Picture(UiParent parent, float x, float y, float width, float height) {
    engine::Image& picture = Image(parent, "Picture", nullptr, Colour());
    picture.SetKeepAspect(true);
    Place(picture.GetElement(), x, y, width, height);
    return picture;
}

Graphic& VaelSurveyKit::Outline(UiParent parent, std::string_view name, float x, float y, float width,
                                float height, float line, bool round, const Colour& colour) {
    auto& outline = Rect(parent, name, x, y, width, height).Object().GetOrAdd<VaelSurveyOutline>();
    outline.Set(line, round);
    outline.SetColour(colour);
    outline.SetTakesPointer(false);
    return outline;
}

// Controls

UiKit::ClickableParts VaelSurveyKit::Pressed(Element& area, std::function<void()> click) {
    ClickableParts parts = Clickable(area, nullptr);
    VaelButtonAudio::Bind(parts.button, [play = play](VaelSound sound) { play(sound, 1); });
    if (click) parts.button.Clicked.Add(std::move(click));
    return parts;
}

engine::Text& VaelSurveyKit::Letters(engine::Button& button, std::string_view value, float x, float size,
                                     float spacing, const Colour& colour, bool heavy, AlignX alignX) {
    Vec2 room = button.Object().Get<Element>()->RectSize();
    engine::Text& letters = Label(button, value, x, 0, room.x - x, room.y, size, Colour(), heavy, alignX);
    letters.SetCharacterSpacing(spacing);
    button.SetTarget(&letters);
    button.SetColours(States(colour));
    return letters;
}

engine::Button& VaelSurveyKit::Link(UiParent parent, std::string_view label, float x, float y, float width,
                                    float size, std::function<void()> click, AlignX alignX) {
    engine::Button& button = Pressed(Rect(parent, label, x, y, width, size + 14), std::move(click)).button;
    Letters(button, label, 0, size, 3, Soft, false, alignX);
    return button;
}

VaelSurveyKit::TabView VaelSurveyKit::Tab(UiParent parent, std::string_view label, float x, float y,
                                          std::function<void()> click) {
    Element& area = Rect(parent, "Tab", x, y, 10, 34);
    engine::Button& button = Pressed(area, std::move(click)).button;
    engine::Text& letters = Letters(button, label, 0, 16, 5, Soft, false, AlignX::Left);
    letters.SetAutoSize(0, 0);
    float width = letters.PreferredWidth() + 4;
    area.SetWidth(width);
    letters.GetElement().SetWidth(width);
    return {button, Fill(area, 0, 30, width, 1.5f, Amber), width};
}

void VaelSurveyKit::MarkTab(const TabView& tab, bool open) {
    tab.button->SetColours(States(open ? Amber : Soft));
    tab.open->SetEnabled(open);
}

VaelSurveyKit::RowView VaelSurveyKit::Row(UiParent parent, std::string_view name, float x, float y,
                                          float width, float height, std::function<void()> click) {
    Element& area = Rect(parent, name, x, y, width, height);
    auto [button, hover] = Pressed(area, std::move(click));
    Rule(area, 0, height - 1, width);
    RowView row{.button = button, .hover = hover};
    row.title = Label(area, "", 44, 0, width - 44, height, 20, Soft);
    row.stake = Rect(area, "Stake", 8, height / 2 - 12, 24, 24);
    Outline(*row.stake, "Ring", 1, 1, 22, 22, 1.8f, true, Amber);
    row.stakeText = Label(*row.stake, "", 0, 0, 24, 24, 11, Amber, true, AlignX::Centre);
    return row;
}

void VaelSurveyKit::MarkRow(const RowView& row, bool picked, int number, bool dim) {
    row.title->SetColour(picked ? Amber : row.hover->Over() ? White : dim ? Faint : Soft);
    row.stake->Object().SetActive(picked);
    if (picked) row.stakeText->SetNumber("{0}", number);
}

VaelSurveyKit::ActionView VaelSurveyKit::Action(UiParent parent, std::string_view label, std::string_view key,
                                                float x, float y, float width, std::function<void()> click) {
    Element& area = Rect(parent, "Action", x, y, width, 44);
    engine::Button& button = Pressed(area, std::move(click)).button;
    ActionView action{.button = button};
    float begin = 0;
    if (!key.empty()) {
        engine::Text& cap = Label(area, key, 0, 6, 30, 28, 13, Amber, true, AlignX::Centre);
        float room = std::max(cap.PreferredWidth() + 16, 30.0f);
        cap.GetElement().SetWidth(room);
        action.key = cap;
        action.box = Outline(area, "Key", 0, 6, room, 28, 1.2f, false, Amber);
        action.box->GetElement().SetWidth(room);
        begin = room + 14;
    }
    action.label = Letters(button, "", begin, 21, 3, Amber, true, AlignX::Left);
    action.underline = Fill(area, begin, 40, width - begin, 1.5f, Amber);
    // Places label and underline again, because the key's name may be wider in another language than in the
    // last build.
    Place(action.label->GetElement(), begin, 0, width - begin, 44);
    Place(action.underline->GetElement(), begin, 40, width - begin, 1.5f);
    SetAction(action, label, true);
    return action;
}

void VaelSurveyKit::SetAction(const ActionView& action, std::string_view label, bool enabled) {
    const Colour& idle = enabled ? Amber : Faint;
    action.button->SetInteractable(enabled);
    action.button->SetColours(States(idle));
    action.label->SetText(label);
    action.underline->SetColour(idle);
    action.underline->GetElement().SetWidth(
        std::min(action.label->GetElement().RectSize().x, action.label->PreferredWidth() + 2));
    if (action.key) {
        action.key->SetColour(idle);
        action.box->SetColour(idle);
    }
}

// Levels

Element& VaelSurveyKit::Pips(UiParent parent, float x, float y, int count, float size) {
    constexpr float Gap = 6;
    Element& row = Rect(parent, "Level", x, y, (size + Gap) * float(count), size);
    for (int i = 0; i < count; i++) {
        Graphic& pip = Outline(row, "Pip", (size + Gap) * float(i), 0, size, size, 1.2f, false, Soft);
        Fill(pip, 2, 2, size - 4, size - 4, Amber);
    }
    return row;
}

void VaelSurveyKit::SetPips(Element& row, int level, int count) {
    int i = 0;
    for (SceneObject* pip : row.Object().Children()) {
        bool filled = i < level;
        pip->SetActive(i++ < count);
        pip->Get<Graphic>()->SetColour(filled ? Amber : Soft);
        pip->Find("Line")->SetActive(filled);
    }
}
