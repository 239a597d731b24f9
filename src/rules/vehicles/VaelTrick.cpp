#include "rules/vehicles/VaelTrick.h"
#include "engine/maths/Scalar.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <array>
#include <charconv>

namespace {

constexpr float SpinSlack = 30; // degrees that a half spin may lack on landing
constexpr float Tumble = 90; // degrees of pitch or roll beyond which a bad landing counts as a failed trick

// Trick names, and parts of them, that are translated as a whole
const std::array Words{
    VaelLoc::N("FRONTFLIP"),        VaelLoc::N("BACKFLIP"),        VaelLoc::N("BARREL ROLL"),
    VaelLoc::N("DOUBLE FRONTFLIP"), VaelLoc::N("DOUBLE BACKFLIP"), VaelLoc::N("DOUBLE BARREL ROLL"),
    VaelLoc::N("TRIPLE FRONTFLIP"), VaelLoc::N("TRIPLE BACKFLIP"), VaelLoc::N("TRIPLE BARREL ROLL"),
    VaelLoc::N("BIG AIR"),          VaelLoc::N("HUGE AIR"),        VaelLoc::N("WIPEOUT!")};
bool IsWord(std::string_view text) {
    return std::ranges::any_of(Words, [&](const char* word) { return text == word; });
}

std::string Counted(int count, std::string_view word) {
    constexpr std::string_view Prefix[] = {"", "DOUBLE ", "TRIPLE "};
    if (count <= 3) return std::string(Prefix[count - 1]).append(word);
    return std::to_string(count).append("x ").append(word);
}

int NumberIn(std::string_view text) {
    int number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() && number >= 0 ? number : -1;
}

std::string ShownPart(std::string_view part) {
    if (IsWord(part)) return std::string(VaelLoc::T(part));
    size_t space = part.find(' ');
    if (space == std::string_view::npos) return std::string(part);
    std::string_view first = part.substr(0, space), rest = part.substr(space + 1);
    if (int degrees = NumberIn(first); rest == "SPIN" && degrees >= 0) return VaelLoc::F("{0} SPIN", degrees);
    int times = first.ends_with('x') ? NumberIn(first.substr(0, first.size() - 1)) : -1;
    if (times >= 0 && IsWord(rest)) return VaelLoc::F("{0}x {1}", times, VaelLoc::T(rest));
    return std::string(part);
}

} // namespace

int VaelTrick::Turns() const {
    return int(std::abs(pitch) / 360) + int(std::abs(roll) / 360) + int(std::abs(yaw) / 180);
}

VaelTrick::Count VaelTrick::Landed() const {
    return {RoundToInt(double(std::abs(pitch) / 360)), RoundToInt(double(std::abs(roll) / 360)),
            int((std::abs(yaw) + SpinSlack) / 180)};
}

std::string VaelTrick::Name(bool landed) const {
    Count count{int(std::abs(pitch) / 360), int(std::abs(roll) / 360), int(std::abs(yaw) / 180)};
    if (landed) count = Landed();
    std::string name;
    auto add = [&](const std::string& part) { name += (name.empty() ? "" : " + ") + part; };
    if (count.flips > 0) add(Counted(count.flips, pitch > 0 ? "FRONTFLIP" : "BACKFLIP"));
    if (count.spins > 0) add(std::to_string(count.spins * 180) + " SPIN");
    if (count.rolls > 0) add(Counted(count.rolls, "BARREL ROLL"));
    if (landed && air >= BigAir) add(air >= HugeAir ? "HUGE AIR" : "BIG AIR");
    return name;
}

/// A flight with several kinds of tricks pays more than their sum, up to `MostDollars`.
Decimal VaelTrick::Pay() const {
    Count count = Landed();
    bool flew = air >= BigAir;
    Decimal base = Decimal(2 * count.flips + 2 * count.rolls) + Decimal("0.5") * Decimal(count.spins);
    if (flew) base += Decimal(air >= HugeAir ? "1.5" : "0.5");
    int kinds = (count.flips > 0) + (count.rolls > 0) + (count.spins > 0) + flew;
    if (kinds == 0) return 0;
    Decimal pay = (base * (Decimal(1) + Decimal("0.5") * Decimal(kinds - 1))).RoundHalfEven(2);
    return std::min(pay, Decimal(MostDollars));
}

bool VaelTrick::Attempted() const {
    return Turns() > 0 || air >= BigAir || std::abs(pitch) > Tumble || std::abs(roll) > Tumble;
}

std::string VaelTrick::Shown(std::string_view name) {
    std::string shown;
    while (!name.empty()) {
        size_t end = name.find(" + ");
        shown += (shown.empty() ? "" : " + ") + ShownPart(name.substr(0, end));
        name = end == std::string_view::npos ? std::string_view() : name.substr(end + 3);
    }
    return shown;
}
