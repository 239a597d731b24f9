#include "screens/onboarding/contract/ContractLayout.h"
#include "engine/core/Log.h"
#include "services/text/VaelLoc.h"

#include <algorithm>

using Layout = VaelContractPages::Layout;

namespace {

constexpr Colour Tangerine = Colour::Bytes(234, 117, 36), DarkRed = Colour::Bytes(176, 52, 38),
                 RedInk{0.72f, 0.2f, 0.14f, 0.9f}, Photo{0.98f, 0.98f, 0.97f, 1};
constexpr float TextSize = 26, BulletIndent = 40;

} // namespace

// Pieces of a page

void Layout::Caps(std::string_view text, float x, float top) {
    Type type = Bold(20, Muted);
    type.spacing = 18;
    Write(page, text, type, x, top, Wide).SetWrap(false);
}

void Layout::Rule(float x, float top, float width, float height, float alpha) {
    Panel(page, Navy.WithAlpha(alpha), x, top, width, height, 0);
}

void Layout::Paper() { Picture(page, "Vael/Contract/paper", Colour(), 0, 0, Width, Height); }

// The top of the first page

void Layout::Letterhead(const ContractText& contract) {
    constexpr float Middle = Left + Wide * 0.42f, Half = Wide * 0.58f;
    Picture(page, "Vael/HowToPlay/Pages/lsd_icon", Colour(), Left, y - 6, 82, 131);
    Type name = Bold(30);
    name.spacing = 4;
    Text& division = Write(page, contract.title, name, Left + 104, y + 18, 240);
    std::string lines = contract.title;
    std::ranges::replace(lines, ' ', '\n');
    // Shrinks the letters until the longest word fits, so that none is broken.
    division.SetSize(name.size * std::min(1.0f, 238 / division.PreferredSize(lines).x));

    size_t space = contract.subtitle.find(' ');
    std::string_view words = contract.subtitle, first = words.substr(0, space);
    auto heading = [&](std::string_view word, const Colour& colour, float top) {
        Type type = Bold(40, colour);
        type.align = AlignX::Right;
        type.spacing = 2;
        Line(page, word, type, Middle, top, Half, 48, 22);
    };
    heading(first, DarkRed, y + 2);
    if (space != words.npos) heading(words.substr(space + 1), Navy, y + 46);
    Type note = Serif(19, Muted);
    note.align = AlignX::Right;
    Line(page, "<i>" + contract.note + "</i>", note, Middle, y + 98, Half, 30, 13);
    Rule(Left, y + 146, Wide, 4);
    Rule(Left, y + 155, Wide, 1.4f);
    y += 180;
}

void Layout::Employee(std::string_view name) {
    Caps(VaelLoc::T("EMPLOYEE"), Left, y);
    Line(page, name.empty() ? VaelLoc::T("New hire") : name, Written(74), Left + 4, y + 26, 520, 90, 34)
        .SetTags(false);
    Rule(Left, y + 118, 520, 2, 0.6f);
    Caps(VaelLoc::T("POSITION"), Left, y + 142);
    Write(page, VaelLoc::T("Junior Surface Hygiene Associate, Disposable Grade"), Serif(25), Left, y + 174,
          500);

    constexpr float Across = 300, Down = 251.777771f;
    Element& card = Element::Create("Photo", &page->Object());
    card.SetTopLeft(796 - Across / 2, y + 129.888885f - Down / 2, Across, Down);
    Picture(card, "Vael/HowToPlay/Pages/soft_shadow", Colour(0, 0, 0, 0.42f), -34, -30, Across + 68,
            Down + 68);
    Panel(card, Photo, 0, 0, Across, Down, 3);
    Picture(card, "Vael/HowToPlay/Pages/photo_astronaut", Colour(), 14, 14, Across - 28, 173.777771f);
    Type caption = Written(27);
    caption.align = AlignX::Centre;
    Line(card, VaelLoc::T("New hire, day one. Still smiling."), caption, 10, 188, Across - 20, 64, 15);
    Turn(card, 3);
    TapeAt(page, {700, y + 4}, 28, 150);
    TapeAt(page, {898, y + 8}, -24, 150);
    y += 277.777771f;
}

// The text

void Layout::Add(const ContractText::Block& block) {
    using Kind = ContractText::Block::Kind;
    auto text = [&](float indent) {
        Type type = Serif(TextSize);
        type.lineSpacing = 8;
        return Write(page, block.text, type, Left + indent, y, Wide - indent).GetElement().RectSize().y;
    };
    switch (block.kind) {
    case Kind::Heading: {
        Type type = Bold(30);
        type.spacing = 8;
        Line(page, block.text, type, Left, y + 14, Wide, 42, 20);
        y += 66;
        return;
    }
    case Kind::Clause: {
        Element& plate = Panel(page, Tangerine, Left, y + 8, 38, 38, 19);
        Type number = Bold(23, Colour()), title = Bold(27);
        number.align = AlignX::Centre;
        title.spacing = 6;
        Line(plate, block.number, number, 0, 0, 38, 38, 14);
        Line(page, block.text, title, Left + 54, y + 8, Wide - 54, 38, 18);
        y += 62;
        return;
    }
    case Kind::Bullet:
        Picture(page, "Vael/HowToPlay/Pages/doodle_tick", Tangerine, Left - 3, y - 2, 34, 34);
        y += text(BulletIndent) + 8;
        return;
    case Kind::Paragraph:
        y += text(0) + 12;
    }
}

// Signature, last remark, page number and flag

Layout::Signing Layout::Signature(const ContractText& contract) {
    const float line = y + 186;
    Signing signing{.area = {100, y + 52, 700, 156}, .line = line};
    Caps(VaelLoc::T("EMPLOYEE SIGNATURE"), Left, y + 18);
    Write(page, "×", Bold(34, Navy.WithAlpha(0.8f)), Left + 4, line - 40, 30);
    Rule(120, line, 664, 2, 0.75f);
    Element& field = Element::Create("Signature", &page->Object());
    field.SetTopLeft(signing.area.x, signing.area.y, signing.area.width, signing.area.height);
    signing.ink = field.Object().Add<VaelUiInk>();
    signing.ink->SetColour(Pen);
    signing.ink->width = 4.2f;
    signing.ink->SetTakesPointer(false);

    auto written = [&](std::string_view head, std::string_view text, float x, float width) {
        Caps(head, x, line + 44);
        Line(page, text, Written(40), x, line + 74, width, 50, 22);
        Rule(x, line + 134, width, 2, 0.45f);
    };
    written(VaelLoc::T("DATE"), contract.date, Left, 420);
    written(VaelLoc::T("DIVISION SIGNATURE"), contract.division, 554, 386);
    Centred(page, "stamp_lsd", StampInk, {870, line + 109}, Vec2(190), -16);
    StampAt({740, line - 30}, signing);
    y += 360;
    return signing;
}

void Layout::StampAt(Vec2 middle, Signing& signing) {
    Element& place = Element::Create("Stamp", &page->Object());
    place.SetTopLeft(middle.x - 150, middle.y - 75, 300, 150);
    Turn(place, -14);
    signing.stamp = place.Object().Add<Group>();
    Picture(place, "Vael/Contract/stamp", RedInk, 0, 0, 300, 150);
    Type type = Bold(60, RedInk);
    type.align = AlignX::Centre;
    type.spacing = 6;
    type.lineSpacing = -20;
    signing.stampText = Line(place, "", type, 24, 18, 252, 114, 20);
    place.Object().SetActive(false);
}

void Layout::Closing(std::string_view footer) {
    if (footer.empty()) return;
    Element& remark = Write(page, footer, Written(40), Left, y, Wide).GetElement();
    float height = remark.RectSize().y;
    Turn(remark, -2);
    Write(page, VaelLoc::T("- Management"), Written(40), 384, y + height, 556).SetWrap(false);
    y += height + 50;
}

void Layout::Foot(int number, int count) {
    Rule(Left, 1352, Wide, 2, 0.24f);
    Type form = Bold(19, Muted.WithAlpha(0.75f)), figures = Bold(22, Navy.WithAlpha(0.86f));
    form.spacing = 14;
    figures.align = AlignX::Right;
    Line(page, Format("FORM LSD-01  ·  {}", VaelLoc::T("EMPLOYEE COPY")), form, Left, 1360, 600, 30, 12);
    Line(page, Format("{} / {}", number, count), figures, 684, 1360, 256, 30, 12);
}

void Layout::Flag(Element& sheet) {
    Vec2 size = sheet.RectSize();
    Picture(sheet, "Vael/Contract/sign_flag", Colour(), 0, 0, size.x, size.y);
    Layout layout(sheet);
    Type type = layout.Bold(94, Colour());
    type.align = AlignX::Centre;
    type.spacing = 4;
    layout.Line(sheet, VaelLoc::T("SIGN HERE"), type, 36, 0, size.x - 174, size.y, 40);
}
