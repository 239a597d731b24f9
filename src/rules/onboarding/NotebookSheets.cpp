#include "rules/onboarding/NotebookSheets.h"
#include "engine/maths/Scalar.h"
#include "rules/onboarding/PageCurl.h"

using namespace notebook;

namespace {

// Radians by which a sheet's free edge bends: in the middle of a turn, and while its corner is lifted
constexpr float TurningBend = 0.55f, PeekBend = 0.165f;
// A lifted corner moves its sheet by this share of a turn. Lifting it takes 1 / `PeekRate` seconds.
constexpr float PeekTurn = 0.015f, PeekRate = 5;
constexpr float TabLift = 0.16f, TabLiftRate = TabLift * 6;
constexpr float LongestStep = 0.05f; // seconds, so that no sheet jumps after a slow frame

} // namespace

NotebookSheets::NotebookSheets(int pages) : sheets(size_t(std::max(pages / 2, 3)) + 1) {
    auto thicknessOf = [&](size_t i) {
        return i == 0 || i + 1 == sheets.size() ? CoverThickness : PageThickness;
    };
    for (size_t i = 0; i < sheets.size(); i++) thickness += thicknessOf(i);
    float rest = thickness;
    for (size_t i = 0; i < sheets.size(); i++) {
        Sheet& sheet = sheets[i];
        sheet.cover = i == 0 || i + 1 == sheets.size();
        sheet.height = rest - thicknessOf(i) / 2 - thickness / 2;
        rest -= thicknessOf(i);
        sheet.inner =
            std::sqrt(std::max(RingRadius * RingRadius - sheet.height * sheet.height, 0.0f)) - HoleInset;
        if (sheet.cover || i + 2 == sheets.size()) continue;
        sheet.chapter = int(i);
        sheet.tabAt = FirstTab - TabStep * float(i - 1);
    }
}

float NotebookSheets::OpenWidth() const { return (sheets[1].inner + CoverWidth + TabOut) * 2; }

void NotebookSheets::TurnTo(int to) {
    spread = Clamp(to, 0, LastSpread());
    for (int i = 0; i <= LastSpread(); i++) sheets[size_t(i)].target = i < spread ? 1 : 0;
}

/// Begins to turn all sheets that should lie on the other side, as one block. White pages that turn one after
/// another flash, and more than three flashes within a second can cause epileptic seizures. So a sheet waits
/// until the last turn is over. Only a single sheet can be turned back while it is in the air, and only once.
void NotebookSheets::Lift(double now) {
    auto inTheAir = std::ranges::count_if(sheets, [](const Sheet& sheet) { return sheet.inTheAir; });
    for (Sheet& sheet : sheets) {
        if (inTheAir != 1 || !sheet.inTheAir || sheet.turnedBack || sheet.towards == sheet.target) continue;
        sheet.towards = sheet.target;
        sheet.turnedBack = true;
        nextLift = now + double(TurnSeconds);
    }
    if (inTheAir > 0 || now < nextLift) return;
    auto turning = std::ranges::count_if(sheets, [](const Sheet& sheet) { return sheet.Moving(); });
    if (turning > 0) nextLift = now + double(TurnSeconds);
    for (Sheet& sheet : sheets) {
        if (!sheet.Moving()) continue;
        sheet.inTheAir = true;
        sheet.turnedBack = false;
        sheet.towards = sheet.target;
        sheet.seconds = turning > 1 ? RiffleSeconds : TurnSeconds;
        Turned(turning > 1);
    }
}

void NotebookSheets::LieAt(int at) {
    spread = Clamp(at, 0, LastSpread());
    for (int i = 0; i <= LastSpread(); i++) {
        Sheet& sheet = sheets[size_t(i)];
        sheet.way = sheet.target = sheet.turned = i < spread ? 1 : 0;
        sheet.inTheAir = false;
        sheet.bend = sheet.peek = sheet.tabLift = 0;
    }
}

void NotebookSheets::Step(double now, float delta, const Spot& pointed) {
    delta = std::min(delta, LongestStep);
    Lift(now);
    bool turning = now < nextLift; // until then, no corner lifts, or it would flutter under a hasty reader
    for (Sheet& sheet : sheets) {
        if (!sheet.inTheAir) continue;
        turning = true;
        sheet.way = MoveTowards(sheet.way, sheet.towards, delta / sheet.seconds);
        sheet.inTheAir = sheet.way != sheet.towards;
    }
    for (size_t i = 0; i < sheets.size(); i++) {
        Sheet& sheet = sheets[i];
        float turned = Smoothstep(sheet.way);
        // While a sheet turns, its free edge trails behind.
        float bend =
            sheet.inTheAir ? TurningBend * std::sin(Pi * turned) * (sheet.towards > 0.5f ? -1.0f : 1.0f) : 0;
        float peek = 0;
        if (!turning && !sheet.cover) {
            if (pointed.part == Part::Right && int(i) == spread) peek = 1;
            if (pointed.part == Part::Left && int(i) == spread - 1) peek = -1;
        }
        sheet.peek = MoveTowards(sheet.peek, peek, PeekRate * delta);
        sheet.turned = Clamp01(turned + PeekTurn * sheet.peek);
        sheet.bend = bend + PeekBend * sheet.peek;
        bool lifted = pointed.part == Part::Tab && pointed.chapter == sheet.chapter;
        sheet.tabLift = MoveTowards(sheet.tabLift, lifted ? TabLift : 0, TabLiftRate * delta);
    }
}

NotebookSheets::Spot NotebookSheets::Pick(Vec3 from, Vec3 direction) const {
    if (std::abs(direction.y) < 1e-4f) return {};
    float distance = (Top() - from.y) / direction.y;
    if (distance < 0) return {};
    Vec3 at = from + direction * distance;
    for (const Sheet& sheet : sheets) {
        if (!sheet.chapter || sheet.Moving()) continue;
        float out = (sheet.way > 0.5f ? -at.x : at.x) - sheet.inner - PageWidth;
        constexpr float Gap = TabStep - TabHeight;
        if (out >= -0.001f && out <= TabOut + Gap && std::abs(at.z - sheet.tabAt) <= TabStep / 2)
            return {Part::Tab, sheet.chapter};
    }
    float across = std::abs(at.x);
    if (std::abs(at.z) > CoverHeight / 2 || across == 0 || across >= CoverWidth + 0.02f) return {};
    if (at.x > 0) return {spread < LastSpread() ? Part::Right : Part::None};
    return {spread > 0 ? Part::Left : Part::None};
}
