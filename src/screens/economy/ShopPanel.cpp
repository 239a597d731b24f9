#include "screens/economy/ShopPanel.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Sprite.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelTreeGlyph.h"
#include "ui/workshop/VaelWorkshopPop.h"

using Kit = VaelWorkshopKit;

namespace {
constexpr Colour Dimmed{1, 1, 1, 0.45f};
constexpr float StatsY = 250, ButtonHeight = 84, SmallestSummary = 14;

/// How a value compares to that of the tool in the chosen slot.
std::string Against(float value, const VaelToolDefinition* other, float theirs, std::string_view pattern) {
    if (!other) return {};
    float more = value - theirs;
    if (std::abs(more) < 0.005f) return Format("  <color={}>=</color>", Kit::MutedHex);
    return Format("  <color={}>{}{}</color>", more > 0 ? Kit::GreenHex : Kit::RedHex, more > 0 ? "+" : "−",
                  VaelLoc::F(pattern, std::abs(more)));
}
} // namespace

ShopPanel::Plates ShopPanel::Build(Kit& kit, Element& stage, std::string_view title, float height, Deed deed,
                                   Deed other, float room) {
    Element& above = head.Build(kit, stage, title);
    Element& plate = kit.Plate(stage, "Details", RightX, MainY, RightWidth, height, true);
    category = kit.Caps(plate, "", 32, 40, 364, 14, Kit::Cyan());
    name = kit.Head(plate, "", 32, 72, 364, 60, 50);
    kit.Socket(plate, 412, 40, 140, 140);
    picture = kit.Picture(plate, 422, 50, 120, 120);
    picture->GetElement().Object().GetOrAdd<VaelWorkshopPop>().size = 1.12f;
    sign = kit.Part<VaelTreeGlyph>(plate, "Glyph");
    sign->GetElement().SetTopLeft(442, 70, 80, 80);
    sign->SetStroke(0.08f);
    sign->SetTakesPointer(false);
    summary = kit.Text(plate, "", 32, 128, 364, 112, 21, Kit::Soft());
    summary->SetAutoSize(SmallestSummary, 21);
    stats.Build(kit, plate, StatsY);
    buttonsY = StatsY + ShopStats::Step * float(ShopStats::Most) + 12 + room;
    std::string press = VaelInput::P(VaelInput::PadButton::A),
                pressOther = VaelInput::P(VaelInput::PadButton::X);
    if (VaelInput::UsingGamepad()) {
        deed.key = press;
        if (!other.key.empty()) other.key = pressOther;
    }
    first = kit.Button(plate, "", deed.key, 32, buttonsY, 520, ButtonHeight, deed.act);
    second = kit.Button(plate, "", other.key, 32, buttonsY + 93, 520, 46, other.act, false);
    status = kit.Text(plate, "", 32, 0, 520, 0, 17, Kit::Soft());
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
    float y = buttonsY + (details.second.empty() ? 100.0f : 148.0f);
    Kit::Place(status->GetElement(), 32, y, 520, status->GetElement().Parent()->RectSize().y - y - 4);
}

void ShopPanel::Pop() { picture->GetElement().Object().Get<VaelWorkshopPop>()->Pop(); }

void ShopPanel::Say(std::string text, bool error, double seconds) {
    message = std::move(text);
    messageIsError = error;
    messageUntil = Time::Unscaled() + seconds;
}

// Levels

void UpgradeRow::Build(Kit& kit, Element& bay, std::string_view id, std::string_view name, float y,
                       VaelUpgradeTree::Glyph kind, int pipCount) {
    plate = kit.Label(bay, X, y, Width, Height);
    Element& line = plate->GetElement();
    line.Object().SetName("Upgrade " + std::string(id));
    glyph = kit.Part<VaelTreeGlyph>(line, "Glyph");
    glyph->GetElement().SetTopLeft(14, 9, 32, 32);
    glyph->SetKind(kind);
    glyph->SetTakesPointer(false);
    title = kit.Text(line, name, 62, 0, 696, Height, 20, Kit::Cream(), nullptr, AlignX::Left, AlignY::Middle);
    title->SetWrap(false);
    pips = kit.Pips(line, 788, 19, pipCount);
    tag = kit.Tag(line);
    tag.rect->SetPlace({.lowAnchor = {1, 0.5f},
                        .highAnchor = {1, 0.5f},
                        .pivot = {1, 0.5f},
                        .position = {-8, 0},
                        .size = tag.rect->Place().size});
    state = kit.Caps(line, "", 928, 15, 144, 14, Kit::Muted(), AlignX::Right);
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
    auto* hover = plate->Object().Get<VaelWorkshopHover>();
    Kit::MarkLabel(plate, title, picked, !picked && hover && hover->Over());
    Colour colour = picked ? Colour() : locked ? Kit::Muted() : Kit::Cream();
    title->SetColour(colour);
    glyph->SetColour(colour);
    state->SetColour(picked ? Colour() : level < most ? Kit::Muted() : Kit::Green());
    Kit::SetPips(*pips, level, most, picked);
}

// Small things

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

void HangTag(const Kit::TagView& tag, float below) {
    tag.rect->SetPlace({.lowAnchor = Vec2(1),
                        .highAnchor = Vec2(1),
                        .pivot = Vec2(1),
                        .position = {-4, -below},
                        .size = tag.rect->Place().size,
                        .turn = -8});
}
