#include "screens/onboarding/contract/VaelContractPages.h"
#include "engine/graphics/GraphicsSettings.h"
#include "screens/onboarding/contract/ContractLayout.h"

#include <algorithm>

using Kind = ContractText::Block::Kind;

namespace {

constexpr Vec2 FlagSize{720, 204};
constexpr DVec3 Aside{5, 0, 0}; // where the flag's printer is, in metres from the one for pages

std::shared_ptr<RenderTexture> Print(const char* name, Vec2 size) {
    RenderTextureInfo info{.width = int(size.x),
                           .height = int(size.y),
                           .filter = TextureFilter::Trilinear,
                           .mips = true,
                           .anisotropy = CurrentGraphicsSettings().simple ? 1 : 8};
    return std::make_shared<RenderTexture>(name, info);
}

} // namespace

VaelContractPages::VaelContractPages(SceneObject& parent, ContractText text, std::string name)
    : contract(std::move(text)), employee(std::move(name)), printer(parent, {Width, Height}),
      flagPrinter(parent, FlagSize, Aside), flag(Print("Contract flag", FlagSize)) {
    Paginate();
    for (int i = 0; i < Count(); i++) prints.push_back(Print("Contract page", {Width, Height}));
    // The place for the signature must be known before anything is printed.
    last = Set(Count() - 1);
    last->Object().SetActive(false);
    ink->Changed.Add([this] { dirty = true; });
}

// Dividing the text into pages

float VaelContractPages::Room(size_t block) const {
    // The block is laid out on a sheet that is then removed, because only this shows how high it is.
    Element& sheet = Element::Create("Measure", &printer.Paper());
    Layout layout(sheet);
    layout.Add(contract.blocks[block]);
    sheet.Object().DestroyNow();
    return layout.y - Layout::Top;
}

void VaelContractPages::Paginate() {
    const auto& blocks = contract.blocks;
    std::vector<float> rooms;
    for (size_t i = 0; i < blocks.size(); i++) rooms.push_back(Room(i));

    // The page to be signed begins with the last clause before the first heading. If the text from there on
    // is too long for one page, it begins with a later block.
    size_t heading =
        size_t(std::ranges::find(blocks, Kind::Heading, &ContractText::Block::kind) - blocks.begin());
    size_t tail = heading;
    for (size_t i = 0; i < heading; i++) {
        if (blocks[i].kind == Kind::Clause) tail = i;
    }
    auto tailHeight = [&] {
        float height = Layout::SignatureRoom;
        for (size_t i = tail; i < blocks.size(); i++) height += rooms[i];
        return height;
    };
    while (tail < blocks.size() && Layout::Top + tailHeight() > Layout::End) tail++;

    std::vector<size_t> page;
    float y = Layout::Top + Layout::FirstPageRoom;
    for (size_t i = 0; i < tail; i++) {
        // Keeps a clause's title on the same page as the text below it.
        float needed = rooms[i];
        if (blocks[i].kind == Kind::Clause && i + 1 < tail && blocks[i + 1].kind != Kind::Clause)
            needed += rooms[i + 1];
        if (y + needed > Layout::End && !page.empty()) {
            pages.push_back(std::exchange(page, {}));
            y = Layout::Top;
        }
        page.push_back(i);
        y += rooms[i];
    }
    if (!page.empty()) pages.push_back(std::move(page));
    auto& signedPage = pages.emplace_back();
    for (size_t i = tail; i < blocks.size(); i++) signedPage.push_back(i);
}

// Layout and printing

Element& VaelContractPages::Set(int number) {
    Element& paper = Element::Create("Sheet", &printer.Paper());
    paper.Stretch();
    Layout layout(paper);
    layout.Paper();
    if (number == 0) {
        layout.Letterhead(contract);
        layout.Employee(employee);
    }
    for (size_t block : pages[size_t(number)]) layout.Add(contract.blocks[block]);
    if (number + 1 == Count()) {
        Layout::Signing signing = layout.Signature(contract);
        layout.Closing(contract.footer);
        signArea = signing.area;
        lineY = signing.line;
        ink = signing.ink;
        stamp = signing.stamp;
        stampText = signing.stampText;
    }
    layout.Foot(number + 1, Count());
    return paper;
}

void VaelContractPages::Step() {
    if (Printed()) {
        if (std::exchange(dirty, false)) printer.Print(prints.back());
        return;
    }
    // Lays out a page at least one frame before it is printed, because new letters take time to render.
    if (!sheet) {
        if (next + 1 < Count()) {
            sheet = Set(next);
        } else if (next < Count()) {
            last->Object().SetActive(true);
            sheet = last;
        } else {
            sheet = Element::Create("Flag", &flagPrinter.Paper());
            sheet->Stretch();
            Layout::Flag(*sheet);
        }
        return;
    }
    if (!PagePrinter::LettersReady()) return;
    if (next < Count())
        printer.Print(prints[size_t(next)]);
    else
        flagPrinter.Print(flag);
    if (sheet != last) sheet->Object().DestroyNow();
    sheet = nullptr;
    next++;
}

void VaelContractPages::Stamp(std::string_view words, float scale, float alpha) {
    stampText->SetText(words);
    stamp->SetAlpha(alpha);
    stamp->Object().SetActive(alpha > 0);
    stamp->Object().Get<Element>()->SetScale(scale);
    dirty = true;
}
