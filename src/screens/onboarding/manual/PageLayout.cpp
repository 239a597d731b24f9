#include "screens/onboarding/manual/PageLayout.h"
#include "engine/core/Log.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Image.h"
#include "screens/onboarding/manual/VaelHowToPlayContent.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/prompts/VaelKeyGlyph.h"

using Layout = VaelHowToPlayPages::Layout;

namespace {

// Widths of a page's margins, at the rings and at the free edge. On the inside of the front cover, the column
// begins at `EndpaperLeft`, on that of the back cover at `EndpaperRight`; both are `EndpaperColumn` wide.
constexpr float AtRings = 124, AtEdge = 72, EndpaperLeft = 96, EndpaperRight = 130, EndpaperColumn = 798;
constexpr Colour Paper{0.97f, 0.95f, 0.9f, 1}, White{0.98f, 0.98f, 0.97f, 1}, Cap{0.11f, 0.12f, 0.15f, 1};

} // namespace

Layout::Layout(Element& page, int number, float scale)
    : PaperKit(scale), y(Top), page(page), number(number), chapter(0) {
    const auto& pages = VaelHowToPlayContent::Pages();
    bool right = number % 2 != 0;
    bool endpaper = number >= 0 && pages[size_t(number)].endpaper;
    if (number >= 0) chapter = pages[size_t(number)].chapter;
    x0 = endpaper ? (right ? EndpaperRight : EndpaperLeft) : right ? AtRings : AtEdge;
    x1 = x0 + (endpaper ? EndpaperColumn : Width - AtRings - AtEdge);
    colour = VaelHowToPlayContent::ColourOf(std::max(chapter, 1));
}

/// An empty sheet in the middle of the column, with its shadow.
Element& Layout::Card(float top, float width, float height, float turn, float shadow) {
    Element& card = Element::Create("Card", &page->Object());
    card.SetTopLeft((x0 + x1 - width) / 2, top, width, height);
    Picture(card, "Vael/HowToPlay/Pages/soft_shadow", Colour(0, 0, 0, shadow), S(-34), S(-28), width + S(76),
            height + S(76));
    return Turn(card, turn);
}

// ---- parts of pages

/// The manual's title and the page number have the same size on all pages, even on those with smaller
/// letters.
void Layout::Runner() {
    bool right = number % 2 != 0;
    float own = std::exchange(scale, 1.0f);
    Type type = Bold(18, Muted.WithAlpha(0.65f));
    type.align = right ? AlignX::Left : AlignX::Right;
    type.spacing = 14;
    Write(page, VaelLoc::T("LSD FIELD MANUAL"), type, x0, 32, Wide());
    Element& dot = Panel(page, colour, right ? x1 - 40 : x0 - 8, 1358, 48, 48, 24);
    Type numeral = Bold(24, Colour());
    numeral.align = AlignX::Centre;
    Line(dot, std::to_string(number), numeral, 0, 0, 48, 48, 16);
    scale = own;
}

void Layout::Heading(std::string_view title, float size) {
    y += Write(page, title, Bold(size), x0, y, Wide()).GetElement().RectSize().y + S(22);
}

void Layout::Caps(std::string_view text, float size, const Colour& tint) {
    Type type = Bold(size, tint);
    type.spacing = 16;
    y += Write(page, text, type, x0, y, Wide()).GetElement().RectSize().y + S(0.7f * size);
}

void Layout::Para(std::string_view text, float gap, bool bullet) {
    constexpr float Size = 30, Indent = 34, Dot = 14;
    float in = bullet ? S(Indent) : 0;
    if (bullet) Panel(page, colour, x0 + S(4), y + S(0.42f * Size), S(Dot), S(Dot), S(Dot / 2));
    y += Write(page, text, Serif(Size), x0 + in, y, Wide() - in).GetElement().RectSize().y + S(gap);
}

/// Like `Write`, but draws the keys that are marked with `<key>`: letters written by hand look like digits.
Text& Layout::WriteByHand(std::string words, const Type& type, float x, float top, float width) const {
    constexpr std::string_view Open = "<key>", Close = "</key>";
    constexpr char32_t Place = U'\u2060'; // is invisible, and stays with the words beside it
    Text& written = Write(page, "", type, x, top, width);
    std::vector<Element*> keys;
    for (size_t at = words.find(Open); at != words.npos; at = words.find(Open, at)) {
        size_t from = at + Open.size(), end = words.find(Close, from);
        Element& key = Key(written, words.substr(from, end - from), 1.15f * type.size);
        words.replace(at, end + Close.size() - at, Format("<space={}>\u2060", key.RectSize().x + S(8)));
        keys.push_back(&key);
    }
    written.SetText(words);
    written.GetElement().SetTopLeft(x, top, width, written.PreferredHeight(width));
    float capital = type.size * type.font->Face().CapHeight();
    auto key = keys.begin();
    for (const TextLayout::Character& letter : written.Layout().characters) {
        if (letter.code != Place) continue;
        Vec2 size = (*key)->RectSize();
        float middle = letter.origin.y + capital / 2;
        (*key++)->SetTopLeft(letter.origin.x - S(4) - size.x, -middle - size.y / 2, size.x, size.y);
    }
    return written;
}

void Layout::Hand(std::string_view text, float size, float turn, const Colour& tint) {
    Element& place = WriteByHand(std::string(text), Written(size, tint), x0, y, Wide()).GetElement();
    y += place.RectSize().y;
    Turn(place, turn);
}

void Layout::Owner(std::string_view name) {
    Line(page, name, Written(92), x0, y, Wide(), S(110), 40).SetTags(false);
    y += S(112);
    Panel(page, Navy.WithAlpha(0.6f), x0, y, Wide(), S(3), 0);
    y += S(36);
}

void Layout::Logo(std::string_view title, std::string_view subtitle) {
    float height = S(150), width = height * 200 / 320, x = x0 + width + S(26), wide = x1 - x;
    Picture(page, "Vael/HowToPlay/Pages/lsd_icon", Colour(), x0, y, width, height);
    Line(page, title, Bold(36), x, y + S(28), wide, S(46), 20);
    Line(page, subtitle, Serif(28, Muted), x, y + S(78), wide, S(40), 16);
    y += S(190);
}

void Layout::Stamp(Vec2 middle, float turn, float size) {
    Centred(page, "stamp_lsd", StampInk, middle, Vec2(size), turn);
}

void Layout::Opener(int opened, std::string_view intro) {
    Text& digit = Write(page, std::to_string(opened), Bold(150, colour), x0 - 6, y - S(22), S(260));
    float width = digit.PreferredWidth();
    Line(page, VaelHowToPlayContent::Name(opened), Bold(70), x0 + width + S(18), y + S(30),
         Wide() - width - S(18), S(98), 38);
    y += S(170);
    Hand(intro, 40, 0);
    Space(14);
}

void Layout::Contents() {
    for (int i = 1; !VaelHowToPlayContent::Name(i).empty(); i++, y += S(66)) {
        Element& chip = Panel(page, VaelHowToPlayContent::ColourOf(i), x0, y + S(8), S(40), S(40), S(9));
        Type numeral = Bold(24, Colour());
        numeral.align = AlignX::Centre;
        Line(chip, std::to_string(i), numeral, 0, 0, S(40), S(40), 16);
        Text& name = Line(page, VaelHowToPlayContent::Name(i), Bold(31), x0 + S(62), y + S(6),
                          Wide() - S(140), S(44), 20);
        float from = x0 + S(62) + std::min(name.PreferredWidth(), Wide() - S(140)) + S(16);
        for (float x = from; x < x1 - S(60); x += S(13))
            Panel(page, Muted.WithAlpha(0.6f), x, y + S(34), S(4), S(4), S(2));
        Type right = Serif(31, Muted);
        right.align = AlignX::Right;
        Line(page, std::to_string(VaelHowToPlayContent::FirstPage(i)), right, x1 - S(56), y + S(6), S(56),
             S(44), 20);
    }
    Space(24);
}

/// Adds the picture of a key or button or, if there is none, a cap with its name.
Element& Layout::Key(UiParent on, const std::string& label, float high) const {
    if (auto icon = VaelInput::GlyphForLabel(label)) {
        Vec2 size =
            VaelInput::IsKeyIcon(icon.get()) ? VaelKeyGlyph::IconSize(*icon, high / 0.8f) : Vec2(high);
        Element& picture = Element::Create(label, on.Get());
        picture.SetTopLeft(0, 0, size.x, size.y);
        picture.Object().Add<Image>().SetTexture(icon);
        return picture;
    }
    Type type = Bold(22, Colour());
    type.align = AlignX::Centre;
    Element& cap = Panel(on, Cap, 0, 0, 0, 0.86f * high, S(9));
    Text& name = Line(cap, label, type, 0, 0, S(200), 0.86f * high, 12);
    cap.SetWidth(std::max(0.86f * high, std::min(name.PreferredWidth(), S(200)) + S(22)));
    name.GetElement().Stretch();
    return cap;
}

void Layout::Keys(std::span<const KeyLine> lines) {
    const float high = S(58);
    for (const KeyLine& line : lines) {
        float x = x0;
        for (const std::string& key : line.keys) {
            if (key.empty()) continue;
            Element& shown = Key(page, key, high);
            Vec2 size = shown.RectSize();
            shown.SetTopLeft(x, y + (high - size.y) / 2, size.x, size.y);
            x += size.x + S(8);
        }
        x = std::max(x + S(12), x0 + S(150));
        Text& meaning = Write(page, line.meaning, Serif(29), x, y, x1 - x);
        meaning.SetAutoSize(S(18), S(29));
        meaning.SetAlignment(AlignX::Left, AlignY::Midline);
        meaning.SetLineSpacing(-8);
        meaning.GetElement().SetTopLeft(x, y, x1 - x, high);
        y += high + S(12);
    }
    Space(8);
}

void Layout::Photo(std::string_view name, std::string_view caption, float turn, float share) {
    float width = Wide() * share, across = width - S(44), down = across * 460 / 720, high = down + S(114),
          middle = (x0 + x1) / 2;
    y += S(22); // room for the tape
    Element& card = Card(y + S(14), width, high, turn, 0.42f);
    Panel(card, White, 0, 0, width, high, S(3));
    Picture(card, "Vael/HowToPlay/Pages/photo_" + std::string(name), Colour(), S(22), S(22), across, down);
    Type type = Written(36);
    type.align = AlignX::Centre;
    Line(card, caption, type, S(18), down + S(26), width - S(36), S(84), 18);
    TapeAt(page, {middle - 0.36f * width, y + S(18)}, 32);
    TapeAt(page, {middle + 0.36f * width, y + S(22)}, -28);
    y += high + S(46);
}

void Layout::StickyNote(std::string_view title, std::string_view text, const Colour& tint, float turn) {
    float width = Wide() * 0.8f;
    Text& written = WriteByHand(std::string(text), Written(37, Navy), 0, 0, width - S(70));
    float needed = written.GetElement().RectSize().y, high = needed + S(130);
    Element& note = Card(y + S(12), width, high, turn, 0.34f);
    Picture(note, "Vael/HowToPlay/Pages/sticky", tint, 0, 0, width, high);
    Write(note, title, Bold(25), S(36), S(36), width - S(72));
    written.Object().SetParent(&note.Object(), Keep::LocalPose);
    written.GetElement().SetTopLeft(S(36), S(78), width - S(70), needed);
    TapeAt(page, {(x0 + x1) / 2, y + S(12)}, -3, 150);
    y += high + S(32);
}

void Layout::Loop(std::span<const std::string_view> steps, std::string_view middle) {
    const float across = S(330);
    const Vec2 centre((x0 + x1) / 2, y + across / 2 + S(60));
    constexpr Vec2 Ways[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
    Centred(page, "doodle_loop", colour, centre, Vec2(across), 0);
    for (size_t i = 0; i < std::min(steps.size(), std::size(Ways)); i++) {
        Type type = Bold(30);
        type.align = AlignX::Centre;
        Vec2 at = centre + Ways[i] * (across / 2 + S(i % 2 ? 8 : 26));
        Element& rim = Panel(page, colour, at.x, at.y - S(27), 0, S(54), S(27));
        Element& pill = Panel(rim, Paper, S(3), S(3), 0, S(48), S(24));
        Text& word = Line(pill, steps[i], type, 0, 0, S(260), S(48), 18);
        float width = std::min(word.PreferredWidth() + S(28), S(300));
        rim.SetTopLeft(at.x - width / 2 - S(3), at.y - S(27), width + S(6), S(54));
        pill.SetWidth(width);
        word.GetElement().Stretch();
    }
    Type type = Written(46);
    type.align = AlignX::Centre;
    Line(page, middle, type, centre.x - S(82), centre.y - S(32), S(164), S(64), 18);
    y += across + S(126);
}

void Layout::Ticks(std::initializer_list<Tick> items) {
    for (const Tick& item : items) {
        Centred(page, "doodle_tick", colour, {x0 + S(18), y + S(20)}, Vec2(S(38)), 0);
        Item(item);
    }
    Space(10);
}

void Layout::Boxes(std::initializer_list<Tick> items) {
    for (const Tick& item : items) {
        Panel(page, Navy, x0, y + S(6), S(30), S(30), S(5));
        Panel(page, Paper, x0 + S(3), y + S(9), S(24), S(24), S(3));
        Item(item);
    }
    Space(10);
}

void Layout::Item(const Tick& item) {
    std::string text = Format("<b>{}</b>", item.name);
    if (!item.note.empty()) text += Format("  <color={}>{}</color>", MutedHex, item.note);
    float high = Write(page, text, Serif(29, Navy), x0 + S(52), y, Wide() - S(52)).GetElement().RectSize().y;
    y += std::max(high, S(36)) + S(14);
}

/// Lists things for sale: picture, name, size (such as a tool's capacity) and price.
void Layout::Wares(std::span<const Ware> wares) {
    const float high = S(66), size = x0 + 0.58f * Wide(), price = x1 - 0.2f * Wide();
    for (const Ware& ware : wares) {
        if (auto icon = Resources::Load<Sprite>(ware.icon)) {
            Element& place = Element::Create(ware.name, &page->Object());
            place.SetTopLeft(x0, y, high, high);
            auto& image = place.Object().Add<Image>();
            image.SetSprite(icon);
            image.SetKeepAspect(true);
            Turn(place, ware.turn);
        }
        Line(page, ware.name, Bold(29), x0 + high + S(18), y, size - x0 - high - S(26), high, 17);
        Line(page, ware.size, Serif(28, Muted), size, y, price - size - S(16), high, 17);
        Type right = Bold(30);
        right.align = AlignX::Right;
        Line(page, ware.price, right, price, y, x1 - price, high, 17);
        Panel(page, Colour(0.47f, 0.63f, 0.8f, 0.45f), x0, y + high + S(1), Wide(), S(3), 0);
        y += high + S(6);
    }
    Space(22);
}

void Layout::CoverTitle(std::string_view title, std::string_view division) {
    constexpr Colour Foil = Colour::Bytes(240, 236, 226), Orange = Colour::Bytes(234, 117, 36);
    constexpr float Left = 150, High = 240;
    Panel(page, Orange, 0, 0, 74, Height, 0);
    Picture(page, "Vael/HowToPlay/Pages/lsd_icon", Colour(), Left, 150, 130, 208);
    size_t last = title.rfind(' ');
    Line(page, title.substr(0, last), Bold(200, Foil), Left, 480, Width - Left - 80, High, 60);
    if (last != title.npos)
        Line(page, title.substr(last + 1), Bold(200, Orange), Left, 480 + High * 0.8f, Width - Left - 80,
             High, 60);
    Type type = Bold(34, Foil);
    type.spacing = 12;
    Line(page, division, type, Left, 1240, Width - Left - 80, 50, 16);
}
