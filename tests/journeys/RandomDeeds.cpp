#include "journeys/RandomDeeds.h"
#include "journeys/deeds/Deeds.h"
#include "rules/regions/VaelRegions.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/conveyors/WorldBelts.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/vehicles/WorldVehicles.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <sstream>
#include <tuple>

namespace {

constexpr size_t Remembered = 12; // deeds
constexpr int LooksEvery = 4;     // deeds

const std::vector<Deed>& AllDeeds() {
    static const std::vector<Deed> all = [] {
        std::vector<Deed> deeds;
        for (auto topic : {BuildingDeeds(), CapsuleDeeds(), HomeDeeds(), MoonDeeds(), VehicleDeeds()})
            deeds.insert(deeds.end(), topic.begin(), topic.end());
        return deeds;
    }();
    return all;
}

} // namespace

RandomDeeds::RandomDeeds(TestGame& game, unsigned seed) : DeedPlayer(game), seed(seed) {
    const char* asked = std::getenv("VAEL_PLAY_ONLY");
    std::istringstream numbers(asked ? asked : "");
    for (std::string one; std::getline(numbers, one, ',');) only.insert(std::atoi(one.c_str()));
}

void RandomDeeds::FinishSite() {
    WorldSections& sections = World().sections;
    for (float x = -50; x <= 50; x += 4) {
        for (float z = -50; z <= 50; z += 4)
            sections.Commit(sections.Regions()->Find(Vec3(Normalize(site.Offset({x, 0, z})))), true);
    }
}

void RandomDeeds::Act() {
    number++;
    if (!only.empty() && !only.contains(number)) return game.Frames(1);
    random.seed(seed * 100'003 + unsigned(number));
    int all = 0;
    for (const Deed& deed : AllDeeds()) all += deed.weight;
    int chosen = Any(size_t(all));
    const Deed* deed = AllDeeds().data();
    while (chosen >= deed->weight) chosen -= deed++->weight;

    if (World().money.Balance() < 3000) World().money.Add(id, 10'000);
    last = deed->name;
    note.clear();
    story.push_back(Format("{} {}", number, last));
    if (story.size() > Remembered) story.pop_front();
    {
        SCOPED_TRACE(Story());
        bool could = deed->act(*this);
        if (could) done[last]++;
        story.back() += Format("{}{}{}", could ? "" : " (couldn't)", note.empty() ? "" : ": ", note);
        game.Seconds(Within(0.2f, 1.2f));
    }
    SCOPED_TRACE(Story());
    EXPECT_GT(Length(Here()), Length(Ground(Here())) - 2) << "the player fell through the ground";
    if (looks && (number % LooksEvery == 0 || !only.empty())) eyes.Look();
}

void RandomDeeds::Hurry() {
    for (int i = 0; i < 12; i++) {
        std::ignore = i % 2 ? BuildAnything(*this) : RemoveAnything(*this);
        game.Frames(1);
    }
}

std::string RandomDeeds::Story() const {
    std::string text = Format("seed {}", seed);
    for (auto& deed : story) text += "; " + deed;
    return text;
}

std::string RandomDeeds::Done() const {
    std::string text;
    for (auto& [name, count] : done) text += Format("{} {}, ", name, count);
    return text + Format("{} structures, {} belts, {} capsules, {} vehicles", World().structures.Count(),
                         World().belts.Count(), World().capsules.Count(), World().vehicles.All().size());
}
