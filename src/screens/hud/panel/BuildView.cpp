#include "screens/hud/panel/BuildView.h"
#include "engine/core/Application.h"
#include "engine/core/Culture.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Canvas.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"

namespace {

constexpr float Height = 121;
constexpr float RingSize = 112, PictureSize = 94, RingTop = 4.5f;
constexpr float TextX = 134, NameSize = 40, SmallestName = 18;
constexpr float NameTop = 28, NameTopAlone = 47; // top of the name, with and without a line below it
constexpr float StepTop = 68, StepHeight = 26, LeastDetails = 180, DetailsGap = 16, DetailsSize = 14;
constexpr float StepLetters = 14, SmallestStep = 11;
constexpr double PopSeconds = 0.28;

constexpr Colour Gold = Colour::Bytes(252, 176, 24), Red = Colour::Bytes(214, 52, 40),
                 Graphite = Colour::Bytes(36, 40, 47, 235), Green = Colour::Bytes(118, 214, 150),
                 Details{0.9f, 0.93f, 0.97f, 0.88f};

std::string Trimmed(std::string_view text) {
    size_t first = text.find_first_not_of(' '), last = text.find_last_not_of(' ');
    return first == text.npos ? "" : std::string(text.substr(first, last + 1 - first));
}

void Replace(std::string& text, std::string_view what, std::string_view with) {
    for (size_t at = 0; (at = text.find(what, at)) != text.npos; at += with.size())
        text.replace(at, what.size(), with);
}

} // namespace

void BuildView::Build(UiParent parent) {
    *this = {};
    panel = VaelUiKey::Child<Canvas>(parent, "Build view").Object().Get<Element>();
    panel->SetSize({Width, Height});

    VaelWorkshopKit kit;
    Image& ring = kit.Image(panel, "Build ring", "hud slot chosen", Colour());
    VaelWorkshopKit::Place(ring.GetElement(), 0, RingTop, RingSize, RingSize);
    constexpr float Margin = (RingSize - PictureSize) / 2;
    picture = kit.Picture(ring, Margin, Margin, PictureSize, PictureSize);

    name = kit.Head(panel, "", TextX, NameTop, Width - TextX, 0, NameSize, Colour(0.94f, 0.96f, 1, 1));
    // On phones letters are larger, and so are the plates behind them.
    const float high = Application::Mobile() ? 32 : StepHeight;
    step = HudTag::Add(panel, "Build step", high, Gold);
    VaelWorkshopKit::Place(step.GetElement(), TextX, StepTop - (high - StepHeight) / 2, 0, high);
    step.GetElement().MovePivot({0, 0.5f});
    step.word->SetCharacterSpacing(2);
    step.GetElement().Object().SetActive(false);
    details = kit.Caps(panel, "", TextX, StepTop, 10, DetailsSize, Details);
    details->GetElement().SetHeight(StepHeight);
    details->SetAlignment(AlignX::Left, AlignY::Midline);
    details->SetCharacterSpacing(3);
    for (Text* text : {name.Get(), details.Get()}) text->SetShadow(VaelHudStyle::Shadow);
    panel->Object().SetActive(false);
}

void BuildView::SetRoom(float value) {
    if (std::exchange(room, value) != value) shownLine.clear();
}

bool BuildView::Show(const VaelDustInventory& inventory) {
    const auto* builder = inventory.Object().Get<VaelDepotBuilder>();
    const auto* walker = inventory.Object().Get<VaelWalker>();
    ToolPtr tool = inventory.HeldTool();
    bool shown = builder && walker && !walker->Mounted() && tool && tool->buildTool;
    panel->Object().SetActive(shown);
    if (!shown) return false;

    std::string_view heading = tool->displayName;
    std::string art = tool->icon;
    if (builder->IsOpen() && builder->Doing() == VaelDepotBuilder::Mode::Removing) {
        heading = VaelLoc::N("Remove mode");
    } else if (builder->IsOpen()) {
        heading = builder->Card().name;
        if (!builder->Card().picture.empty())
            art = builder->Card().Picture(walker->world->structures.FoundationStyle());
    }
    std::string wanted = ToUpper(VaelLoc::T(heading), VaelLoc::Culture());
    bool renamed = std::exchange(shownName, wanted) != wanted;
    if (std::exchange(shownPicture, art) != art) {
        picture->SetSprite(Resources::Load<Sprite>(art));
        picture->SetEnabled(picture->GetSprite() != nullptr);
    }

    static const std::string None;
    VaelDepotBuilder::Line line =
        builder->IsOpen() ? builder->Says() : VaelDepotBuilder::Line{None, Tone::Guide};
    bool said = line.text != shownLine;
    if (said) ShowLine(line);
    if (line.tone != shownTone) ShowTone(line.tone);
    float widest = builder->IsOpen() ? Width : besideBelt;
    bool moved = std::exchange(nameRoom, widest) != widest;
    if (renamed || said || moved) LayOut();
    float left = 1 - Clamp01(float((Time::Unscaled() - popAt) / PopSeconds));
    step.GetElement().SetScale(1 + 0.09f * left * left);
    return true;
}

void BuildView::ShowLine(const VaelDepotBuilder::Line& line) {
    shownLine = line.text;
    Lines lines = Split(line.text);
    step.GetElement().Object().SetActive(!lines.step.empty());
    step.word->SetSize(StepLetters);
    float widest = room - TextX - LeastDetails;
    step.Set(Capitals(lines.step), widest);
    float free = widest - StepHeight, wanted = step.word->PreferredWidth();
    if (wanted > free) step.word->SetSize(std::max(SmallestStep, std::floor(free * StepLetters / wanted)));
    details->SetText(Capitals(lines.details));
}

void BuildView::ShowTone(Tone tone) {
    shownTone = tone;
    popAt = Time::Unscaled();
    using Kit = VaelWorkshopKit;
    auto paint = [&](const Colour& plate, const Colour& letters) {
        step.plate->SetColour(plate);
        step.word->SetColour(letters);
    };
    switch (tone) {
    case Tone::Ready:
        return paint(Gold, Kit::Deep());
    case Tone::Guide:
        return paint(Graphite, Kit::Cream());
    case Tone::Refused:
        return paint(Red, Colour());
    case Tone::Done:
        return paint(Green, Kit::Deep());
    }
}

void BuildView::LayOut() {
    bool hasStep = step.GetElement().Object().ActiveSelf();
    name->GetElement().SetWidth(nameRoom - TextX);
    VaelWorkshopKit::FitHead(name, shownName, NameSize, SmallestName, hasStep ? NameTop : NameTopAlone);
    float x = hasStep ? TextX + step.GetElement().Place().size.x + DetailsGap : TextX;
    details->GetElement().SetPosition({x, -StepTop});
    details->GetElement().SetWidth(std::max(0.0f, room - x));
}

// Texts

BuildView::Lines BuildView::Split(std::string_view line) {
    constexpr std::string_view Dot = "  ·  ", Slash = "  /  ";
    size_t end = line.size(), next = end; // end of the first part, and start of the rest
    for (std::string_view between : {Dot, Slash}) {
        if (size_t at = line.find(between); at < end) {
            end = at;
            next = at + between.size();
        }
    }
    for (std::string_view stop : {".  ", "。  "}) {
        size_t at = line.find(stop);
        if (at != line.npos && at + stop.size() - 2 < end) {
            end = at + stop.size() - 2;
            next = end + 2;
        }
    }
    Lines lines{Trimmed(line.substr(0, end)), std::string(line.substr(next))};
    if (lines.step.ends_with('.') && !lines.step.ends_with("..")) lines.step.pop_back();
    if (lines.step.ends_with("。")) lines.step.resize(lines.step.size() - std::string_view("。").size());
    Replace(lines.details, Slash, Dot);
    lines.details = Trimmed(lines.details);
    Replace(lines.details, Dot, "   ·   ");
    return lines;
}

std::string BuildView::Capitals(std::string_view text) {
    auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    auto endsWord = [&](size_t at) { return at >= text.size() || std::ispunct(text[at]) || text[at] == ' '; };
    std::string result;
    size_t from = 0;
    auto keep = [&](size_t at, size_t count) {
        result += ToUpper(text.substr(from, at - from), VaelLoc::Culture());
        result += text.substr(at, count);
        from = at + count;
    };
    for (size_t i = 0; i < text.size(); i++) {
        if (size_t close = text[i] == '<' ? text.find('>', i) : text.npos; close != text.npos) {
            keep(i, close + 1 - i);
            i = close;
        } else if (i >= 2 && text[i] == 'm' && text[i - 1] == ' ' && isDigit(text[i - 2]) &&
                   endsWord(i + 1)) {
            keep(i, 1);
        }
    }
    keep(text.size(), 0);
    return result;
}
