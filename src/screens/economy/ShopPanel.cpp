#include "screens/economy/ShopPanel.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Sprite.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelTreeGlyph.h"
#include "ui/workshop/VaelWorkshopPop.h"

#include <algorithm>
#include <numeric>

using Kit = VaelWorkshopKit;

namespace {
constexpr Colour Dimmed{1, 1, 1, 0.45f};
constexpr float X = 32, Width = 520; // left edge and width of most things in the panel
constexpr float Tall = 700, StatsY = 250, ButtonsY = 462, ButtonHeight = 84, SecondHeight = 46,
                SmallestSummary = 14;
constexpr float PictureY = 132, LeastPicture = 90, StatusHeight = 52;
bool IsHigh(float row) { return row > 100; }
constexpr Colour RowTile{0.06f, 0.07f, 0.085f, 1};
constexpr float StatusLetters = 17, PhoneLetters = 28;

bool OnPhone() {
    Vec2 window = engine::Canvas::ScreenSize();
    return Application::Mobile() && window.x > 1.6f * window.y; // tablets are less wide
}

/// Returns how much a value differs from another tool's, in colour; empty without another tool.
std::string Against(float value, const VaelToolDefinition* other, float theirs, std::string_view pattern) {
    if (!other) return {};
    float more = value - theirs;
    if (std::abs(more) < 0.005f) return Format("  <color={}>=</color>", Kit::MutedHex);
    return Format("  <color={}>{}{}</color>", more > 0 ? Kit::GreenHex : Kit::RedHex, more > 0 ? "+" : "−",
                  VaelLoc::F(pattern, std::abs(more)));
}
} // namespace

ShopPanel::Plates ShopPanel::Build(Kit& kit, Element& stage, std::string_view title, float height, Deed deed,
                                   Deed other) {
    Element& above = head.Build(kit, stage, title);
    this->height = height;
    float beside = height > Tall ? Width : 364; // leaves room for the picture in the corner
    Element& plate = kit.Plate(stage, "Details", RightX, MainY, RightWidth, height, true);
    category = kit.Caps(plate, "", X, 34, beside, 14, Kit::Cyan());
    name = kit.Head(plate, "", X, 72, beside, 60, 50);
    socket = kit.Socket(plate, 0, 0, 0, 0);
    kit.Light(*socket);
    picture = kit.Picture(plate, 0, 0, 0, 0);
    picture->GetElement().Object().GetOrAdd<VaelWorkshopPop>().size = 1.12f;
    sign = kit.Part<VaelTreeGlyph>(plate, "Glyph");
    sign->SetStroke(0.08f);
    sign->SetTakesPointer(false);
    PlacePicture(412, 40, 140, 140);
    summary = kit.Text(plate, "", X, 120, beside, 99, 21, Kit::Soft());
    summary->SetAutoSize(SmallestSummary, 21);
    stats.Build(kit, plate, StatsY);
    needsTitle = kit.Caps(plate, VaelLoc::T("REQUIRES"), X, 0, Width, 14, Kit::Muted());
    needs = kit.Text(plate, "", X, 0, Width, 0, 19, Kit::Cream());
    std::string press = VaelInput::P(VaelInput::PadButton::A),
                pressOther = VaelInput::P(VaelInput::PadButton::X);
    if (VaelInput::UsingGamepad()) {
        deed.key = press;
        if (!other.key.empty()) other.key = pressOther;
    }
    // These buttons can't be selected, because they have keys of their own.
    Navigation before = std::exchange(kit.navigation, Navigation::None);
    first = kit.Button(plate, "", deed.key, X, ButtonsY, Width, ButtonHeight, OncePerPress(deed.act));
    second = kit.Button(plate, "", other.key, X, ButtonsY + 93, Width, SecondHeight, other.act, false);
    kit.navigation = before;
    status = kit.Text(plate, "", X, 0, Width, 0, StatusLetters, Kit::Soft());
    if (OnPhone()) status->SetAutoSize(StatusLetters, PhoneLetters);
    return {above, plate};
}

void ShopPanel::Show(const ShopDetails& details, const Decimal& funds) {
    head.Show(funds);
    category->SetText(details.category);
    Kit::FitHead(name, details.name, 50, 26, 72);
    summary->SetText(details.summary);
    ShowPicture(*picture, details.picture, details.turn);
    picture->SetColour(details.dim ? Dimmed : Colour());
    sign->SetEnabled(details.sign.has_value());
    if (details.sign) sign->SetKind(*details.sign);
    sign->SetColour(details.dim ? Kit::Muted() : Kit::Cream());
    stats.Show(details.stats);

    first->Object().SetActive(!details.action.empty());
    Kit::SetButton(*first, details.action, details.ready);
    second->Object().SetActive(!details.second.empty());
    Kit::SetButton(*second, details.second, details.secondReady);

    if (Time::Unscaled() > messageUntil) message.clear();
    bool error = message.empty() ? details.hintIsError : messageIsError;
    if (details.saveFailed)
        status->SetText(VaelLoc::T("Save unavailable. Purchases and loadout changes are paused."));
    else
        status->SetText(message.empty() ? details.hint : message);
    status->SetColour(error || details.saveFailed ? Kit::Red()
                      : message.empty()           ? Kit::Soft()
                                                  : Kit::Green());
    needs->SetText(details.needs);
    needsTitle->SetEnabled(!details.needs.empty());
    if (height > Tall) return LayOut(details.stats.size());
    float y = ButtonsY + (details.second.empty() ? 100.0f : 148.0f);
    Kit::Place(status->GetElement(), X, y, Width, height - y - 4);
}

/// Places everything below the picture from the bottom upwards; the picture gets the remaining space.
void ShopPanel::LayOut(size_t rows) {
    float said = std::max(StatusHeight, status->PreferredHeight(Width)), y = height - 12 - said;
    Kit::Place(status->GetElement(), X, y, Width, said);
    auto put = [&y](engine::Button& button, float high) {
        if (!button.Object().ActiveSelf()) return;
        y -= high + 9;
        Kit::PlaceCentred(*button.Object().Get<Element>(), X, y, Width, high);
    };
    put(*second, SecondHeight);
    put(*first, ButtonHeight);
    if (needsTitle->Enabled()) {
        float lines = needs->PreferredHeight(Width);
        y -= lines + 12;
        Kit::Place(needs->GetElement(), X, y, Width, lines);
        y -= 24;
        Kit::Place(needsTitle->GetElement(), X, y, Width, 20);
    }
    y -= ShopStats::Step * float(rows) + 6;
    stats.MoveTo(y);
    float words = summary->GetText().empty() ? 0 : summary->PreferredHeight(Width) + 12;
    y -= words;
    Kit::Place(summary->GetElement(), X, y, Width, words);
    float high = y - 14 - PictureY;
    bool shown = high >= LeastPicture && (picture->Enabled() || sign->Enabled());
    socket->Object().SetActive(shown);
    picture->Object().SetActive(shown);
    sign->Object().SetActive(shown);
    PlacePicture(X, PictureY, Width, std::max(high, 0.0f));
}

void ShopPanel::PlacePicture(float x, float y, float width, float high) {
    auto inside = [&](Element& element, float share) {
        float side = std::min(width, high) * share;
        Kit::Place(element, x + (width - side) / 2, y + (high - side) / 2, side, side);
    };
    Kit::Place(socket->GetElement(), x, y, width, high);
    inside(picture->GetElement(), 0.9f);
    inside(sign->GetElement(), 0.6f);
}

void ShopPanel::Pop() { picture->GetElement().Object().Get<VaelWorkshopPop>()->Pop(); }

void ShopPanel::Say(std::string text, bool error, double seconds) {
    message = std::move(text);
    messageIsError = error;
    messageUntil = Time::Unscaled() + seconds;
}

// Rows

Element& ShopRow::Build(Kit& kit, Element& bay, float y, float height) {
    plate = kit.Label(bay, X, y, Width, height);
    frame = kit.Ring(plate, Kit::Orange());
    frame->SetBorderScale(1.5f); // corners as round as the plate's
    Kit::Inset(frame->GetElement(), 0, 0, 0, 0);
    return plate->GetElement();
}

void ShopRow::Mark(bool picked) {
    auto* hover = plate->Object().Get<VaelWorkshopHover>();
    plate->SetColour(picked || (hover && hover->Over()) ? Kit::LabelHover() : Kit::LabelIdle());
    frame->SetEnabled(picked);
}

void UpgradeRow::Build(Kit& kit, Element& bay, std::string_view id, std::string_view name,
                       std::string_view what, VaelUpgradeTree::Glyph kind, int pipCount) {
    Element& line = ShopRow::Build(kit, bay, 0, 0);
    line.Object().SetName("Upgrade " + std::string(id));
    tile = kit.Sliced(line, "Tile", "chip", RowTile);
    glyph = kit.Part<VaelTreeGlyph>(*tile, "Glyph");
    glyph->SetKind(kind);
    glyph->SetTakesPointer(false);
    title = kit.Text(line, name, 0, 0, 0, 0, 24, Kit::Cream());
    title->SetWrap(false);
    summary = kit.Text(line, what, 0, 0, 0, 0, 17, Kit::Soft());
    pips = kit.Pips(line, 0, 0, pipCount);
    tag = kit.Tag(line);
    state = kit.Caps(line, "", 0, 0, 0, 14, Kit::Muted(), AlignX::Right);
}

void UpgradeRow::ShowIcon(Kit& kit, const std::string& path, float turn) {
    icon = kit.Picture(*tile, 0, 0, 0, 0);
    ShowPicture(*icon, path, turn);
    glyph->SetEnabled(false);
}

void UpgradeRow::Place(float y, float height) {
    constexpr float PipsX = 800, StateWidth = 160;
    Kit::Place(plate->GetElement(), X, y, Width, height);
    float side = height - 16, margin = side * 0.18f, x = side + 28;
    Kit::Place(tile->GetElement(), 8, 8, side, side);
    Kit::Inset(glyph->GetElement(), margin, margin, margin, margin);
    if (icon) Kit::Inset(icon->GetElement(), 3, 3, 3, 3);
    PlaceWords(x, PipsX - 20 - x, height);

    auto put = [](Element& element, float side, float away, Vec2 size, float scale = 1) {
        Vec2 at(side, 0.5f);
        element.SetPlace({.lowAnchor = at,
                          .highAnchor = at,
                          .pivot = at,
                          .position = {away, 0},
                          .size = size,
                          .scale = Vec2(scale)});
    };
    put(*pips, 0, PipsX, pips->RectSize(), IsHigh(height) ? 1.35f : 1);
    put(*tag.rect, 1, -12, tag.rect->Place().size);
    Kit::SetLetters(*state, IsHigh(height) ? 17 : 14);
    put(state->GetElement(), 1, -20, {StateWidth, 24});
}

/// Places a row's name, and below it the description in the largest letters that fit. Hides the description
/// if none fit, or if the row is low.
void UpgradeRow::PlaceWords(float x, float room, float height) {
    bool high = IsHigh(height);
    Kit::SetLetters(*title, high ? 30 : height > 60 ? 24 : 20);
    float name = title->PreferredHeight(room), more = 0;
    float usual = high ? 20 : 17;
    for (float size : {OnPhone() ? PhoneLetters : usual, usual, 17.0f, 15.0f}) {
        Kit::SetLetters(*summary, size);
        more = summary->PreferredHeight(room);
        if (name + more + 6 <= height) break;
    }
    bool told = height > 70 && name + more + 6 <= height;
    summary->Object().SetActive(told);
    float top = (height - name - (told ? more + 2 : 0)) / 2;
    Kit::Place(title->GetElement(), x, top, room, name);
    Kit::Place(summary->GetElement(), x, top + name + 2, room, more);
}

void UpgradeRow::SetPrice(const std::optional<Decimal>& price, bool affordable, std::string_view otherwise) {
    tag.rect->Object().SetActive(price.has_value());
    state->SetEnabled(!price);
    state->SetText(otherwise);
    if (!price) return;
    Kit::SetTag(tag, shop_text::Price(*price));
    Kit::MarkTag(tag, affordable);
}

void UpgradeRow::Mark(bool picked, bool locked) {
    ShopRow::Mark(picked);
    tile->SetColour(picked ? Kit::Orange() : RowTile);
    Colour colour = picked ? Colour() : locked ? Kit::Muted() : Kit::Cream();
    title->SetColour(colour);
    glyph->SetColour(colour);
    if (icon) icon->SetColour({1, 1, 1, !picked && locked ? 0.45f : 1});
    summary->SetColour(picked || !locked ? Kit::Soft() : Kit::Muted());
    state->SetColour(level < most ? Kit::Muted() : Kit::Green());
    Kit::SetPips(*pips, level, most);
}

// Pictures, figures and price tags

ShopStats::Rows ToolFigures(const VaelToolDefinition& tool, const VaelToolDefinition* other) {
    auto say = [](std::string_view caption, std::string value) {
        return std::pair(std::string(VaelLoc::T(caption)), std::move(value));
    };
    if (tool.buildTool)
        return {say(VaelLoc::N("USE"), std::string(VaelLoc::T("Building"))),
                say(VaelLoc::N("OPENS"), std::string(VaelLoc::T("Build menu")))};
    float width = tool.cleaningWidth * 100, theirs = other ? other->cleaningWidth * 100 : 0;
    return {say(VaelLoc::N("WIDTH"),
                VaelLoc::F("{0:0.#} cm", width) + Against(width, other, theirs, "{0:0.#} cm")),
            say(VaelLoc::N("REACH"), VaelLoc::F("{0:0.#} m", tool.reach) +
                                         Against(tool.reach, other, other ? other->reach : 0, "{0:0.#} m"))};
}

void ShowPicture(engine::Image& image, const std::string& path, float turn) {
    auto sprite = path.empty() ? nullptr : Resources::Load<Sprite>(path);
    image.SetEnabled(sprite != nullptr);
    image.SetSprite(sprite);
    image.GetElement().SetTurn(turn);
}

void ShareRoom(std::vector<float>& widths, float room) {
    float each = room / float(widths.size()), all = std::accumulate(widths.begin(), widths.end(), 0.0f);
    bool enough = std::ranges::max(widths) <= each;
    for (float& width : widths) width = enough ? each : width * room / all;
}

void HangTag(const Kit::TagView& tag, float below) {
    tag.rect->SetPlace({.lowAnchor = Vec2(1),
                        .highAnchor = Vec2(1),
                        .pivot = Vec2(1),
                        .position = {-4, -below},
                        .size = tag.rect->Place().size,
                        .turn = -8});
}
