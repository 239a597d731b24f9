#include "rules/onboarding/AchievementRecord.h"
#include "engine/core/NumberText.h"

#include <algorithm>
#include <cmath>
#include <fmt/ranges.h>

namespace {

using Record = AchievementRecord;

constexpr std::string_view Version = "1";
constexpr std::string_view StatNames[] = {"STAT_DUST_KG",  "STAT_SECTIONS", "STAT_DEPOSITS",
                                          "STAT_LAUNCHES", "STAT_EARNED",   "STAT_SPENT"};
struct Goal {
    std::string_view id;
    Record::Counter counter;
    double from;
};
constexpr Goal Goals[] = {
    {"ACH_DUST_10KG", Record::DustKg, 10},
    {"ACH_DUST_100KG", Record::DustKg, 100},
    {"ACH_DUST_1000KG", Record::DustKg, 1000},
    {"ACH_DUST_10000KG", Record::DustKg, 10'000},
    {"ACH_FIRST_REGION", Record::Sections, 1},
    {"ACH_TEN_REGIONS", Record::Sections, 10},
    {"ACH_SECTIONS_100", Record::Sections, 100},
    {"ACH_SECTIONS_1000", Record::Sections, 1000},
    {"ACH_SECTIONS_10000", Record::Sections, 10'000},
    {"ACH_FIRST_DEPOSIT", Record::Deposits, 1},
    {"ACH_DEPOSITS_100", Record::Deposits, 100},
    {"ACH_DEPOSITS_1000", Record::Deposits, 1000},
    {"ACH_DEPOSITS_10000", Record::Deposits, 10'000},
    {"ACH_FIRST_LAUNCH", Record::Launches, 1},
    {"ACH_TEN_LAUNCHES", Record::Launches, 10},
    {"ACH_EARN_1000", Record::Earned, 1000},
    {"ACH_EARN_10000", Record::Earned, 10'000},
    {"ACH_EARN_100000", Record::Earned, 100'000},
    {"ACH_EARN_1000000", Record::Earned, 1'000'000},
    {"ACH_SPEND_10000", Record::Spent, 10'000},
    {"ACH_SPEND_100000", Record::Spent, 100'000},
    {"ACH_SPEND_1000000", Record::Spent, 1'000'000},
};
struct CleanGoal {
    std::string_view id;
    int percent;
};
constexpr CleanGoal CleanGoals[] = {{"ACH_VAEL_CLEAN_1", 1},
                                    {"ACH_VAEL_CLEAN_10", 10},
                                    {"ACH_VAEL_CLEAN_50", 50},
                                    {"ACH_VAEL_CLEAN_100", 100}};

std::vector<std::string_view> Split(std::string_view text, char between) {
    std::vector<std::string_view> parts;
    for (size_t end; (end = text.find(between)) != text.npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    parts.push_back(text);
    return parts;
}

} // namespace

std::vector<std::string_view> AchievementRecord::All() {
    std::vector<std::string_view> ids;
    for (const Goal& goal : Goals) ids.push_back(goal.id);
    for (const CleanGoal& goal : CleanGoals) ids.push_back(goal.id);
    ids.insert(ids.end(), {FirstSweep, FirstVehicle, FirstBuild, BeltRide, BeltLoop, Friend, BetterBrush});
    return ids;
}

bool AchievementRecord::Unlock(std::string_view id) {
    return !unlocked.contains(id) && unlocked.emplace(id).second;
}

bool AchievementRecord::UnlockCounted() {
    bool any = false;
    for (const Goal& goal : Goals) any |= counters[goal.counter] >= goal.from && Unlock(goal.id);
    return any;
}

bool AchievementRecord::UnlockCleaned(int completed, int sections) {
    bool any = false;
    for (const CleanGoal& goal : CleanGoals) {
        if (int64_t(completed) * 100 >= int64_t(std::max(sections, 1)) * goal.percent) any |= Unlock(goal.id);
    }
    return any;
}

std::string AchievementRecord::Text() const {
    std::string text(Version);
    for (double counter : counters) text += fmt::format("|{}", counter); // reads back to the same number
    return text + fmt::format("|{}", fmt::join(unlocked, ","));
}

AchievementRecord AchievementRecord::Parse(std::string_view text) {
    AchievementRecord record;
    std::vector<std::string_view> parts = Split(text, '|');
    if (parts.size() != CounterCount + 2 || parts[0] != Version) return record;
    for (size_t i = 0; i < CounterCount; i++) {
        double value = ParseNumber(parts[i + 1]).value_or(0);
        if (value > 0 && std::isfinite(value)) record.counters[i] = value;
    }
    for (std::string_view id : Split(parts.back(), ',')) {
        if (!id.empty()) record.unlocked.emplace(id);
    }
    return record;
}

std::string AchievementRecord::Report(std::string_view account) const {
    std::string report = fmt::format("Achievements for account {} (stored on this device):\n", account);
    for (size_t i = 0; i < CounterCount; i++)
        report += fmt::format("  {} = {}\n", StatNames[i], NumberText(counters[i], "0.##"));
    for (std::string_view id : All())
        report += fmt::format("  [{}] {}\n", unlocked.contains(id) ? 'x' : ' ', id);
    return report;
}
