#include "screens/onboarding/manual/VaelHowToPlayPages.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/tasks/Task.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "screens/onboarding/manual/PageLayout.h"
#include "screens/onboarding/manual/VaelHowToPlayContent.h"
#include "services/input/TouchWords.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"

namespace {

// Letters begin at `Largest` times their normal size, or at 1 on the covers, and shrink until the page fits.
// After `MostTries` tries, the page stays as it is.
constexpr float Largest = 1.3f;
constexpr int MostTries = 5;
// Prints are this many times as high as the window, but at least `LowestPrint` and at most `Height` pixels.
constexpr float Finer = 1.25f, LowestPrint = 717;

} // namespace

VaelHowToPlayPages::VaelHowToPlayPages(SceneObject& parent) : printer(parent, {Width, Height}) {
    prints.resize(VaelHowToPlayContent::Pages().size() + 1);
}

void VaelHowToPlayPages::Prepare() {
    // Loads the fonts' files.
    VaelFonts::Hand();
    VaelFonts::Manual();
    VaelFonts::ManualBold();
    RunTask([] {
        auto load = [](const char* folder, std::initializer_list<const char*> names) {
            for (const char* name : names) Resources::Load<Texture>(std::string(folder) + name);
        };
        load("Vael/HowToPlay/", {"tab_icons"});
        load("Vael/HowToPlay/Pages/",
             {"soft_shadow", "tape", "sticky", "stamp_lsd", "lsd_icon", "doodle_loop", "doodle_tick",
              "photo_astronaut", "photo_cleaning", "photo_capsule", "photo_matrix", "photo_outpost",
              "photo_robot", "photo_rideon", "photo_lander", "photo_bunks", "photo_whiteboard"});
        load("InputPrompts/Keyboard/",
             {"W",     "A",    "S",   "D",   "E",     "F",         "Q",          "C",         "M",  "N",
              "G",     "B",    "H",   "X",   "T",     "Z",         "1",          "6",         "F5", "Space",
              "Shift", "Ctrl", "Tab", "Esc", "Mouse", "MouseLeft", "MouseRight", "MouseWheel"});
        for (const VaelToolOffer& offer : GameCatalog()->tools) Resources::Load<Texture>(offer.tool->icon);
    });
}

std::shared_ptr<Texture> VaelHowToPlayPages::Get(int page) const {
    size_t place = size_t(page - Cover);
    return place < prints.size() ? prints[place].texture : nullptr;
}

void VaelHowToPlayPages::Release() {
    prints.assign(prints.size(), {});
    if (sheet) sheet->Object().DestroyNow();
}

bool VaelHowToPlayPages::Step(int left, int right) {
    if (device != VaelInput::DeviceVersion() || language != VaelLoc::Code()) {
        device = VaelInput::DeviceVersion();
        language = VaelLoc::Code();
        // All pages must be printed again.
        for (Print& print : prints) print.done = false;
        if (sheet) sheet->Object().DestroyNow();
    }
    if (sheet) {
        if (PagePrinter::LettersReady()) Finish();
        return true;
    }
    printing = Next(left, right);
    if (printing < Cover) return false;
    sheet = Set(printer.Paper(), printing);
    return true;
}

/// Returns the unprinted page nearest to the open ones, or a number below `Cover` if all are printed.
int VaelHowToPlayPages::Next(int left, int right) {
    int best = Cover - 1, nearest = int(prints.size()) + 1;
    for (int page = Cover; page < int(prints.size()) + Cover; page++) {
        int away = page < left ? left - page : std::max(page - right, 0);
        if (At(page).done || away >= nearest) continue;
        best = page;
        nearest = away;
    }
    return best;
}

Element& VaelHowToPlayPages::Set(SceneObject& paper, int page) {
    bool fills = page != Cover && !VaelHowToPlayContent::Pages()[size_t(page)].endpaper;
    float scale = fills ? Largest : 1;
    for (int tries = 1;; tries++) {
        Element& sheet = Element::Create("Sheet", &paper);
        sheet.Stretch();
        Layout layout(sheet, page, scale);
        if (page == Cover) {
            VaelHowToPlayContent::DrawCover(layout);
        } else {
            const auto& content = VaelHowToPlayContent::Pages()[size_t(page)];
            if (!content.endpaper) layout.Runner();
            TouchWords::Describing() = TouchWords::Context::Foot;
            content.draw(layout);
            TouchWords::Describing().reset();
        }
        if (tries == MostTries || layout.Over() <= 0) return sheet;
        // The square root, because smaller letters also mean fewer lines.
        scale *= Clamp(std::sqrt(Layout::Room / (Layout::Room + layout.Over())), 0.72f, 0.98f);
        sheet.Object().DestroyNow();
    }
}

void VaelHowToPlayPages::Finish() {
    float height = Clamp(Canvas::ScreenSize().y * Finer, LowestPrint, Height);
    Print& print = At(printing);
    int rows = int(height), columns = int(height * Width / Height);
    if (!print.texture || print.texture->Height() != rows) {
        RenderTextureInfo info{.width = columns,
                               .height = rows,
                               .filter = TextureFilter::Trilinear,
                               .mips = true,
                               .anisotropy = CurrentGraphicsSettings().simple ? 1 : 8};
        print.texture = std::make_shared<RenderTexture>("Notebook page", info);
    }
    printer.Print(print.texture);
    sheet->Object().DestroyNow();
    print.done = true;
}
