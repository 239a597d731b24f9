#include "play/leisure/bunks/VaelBunks.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/capsules/stations/VaelCollector.h"

#include <algorithm>

namespace {

constexpr float SameHeight = 0.3f;  // of the lowest beds, metres
constexpr float BesideBed = 0.55f;  // from its edge
constexpr float BetweenRows = 0.6f; // of newcomers at one bed
constexpr float StandingCentre = 1; // above the floor

std::vector<VaelBunks*>& All() {
    static std::vector<VaelBunks*> all;
    return all;
}

} // namespace

std::optional<VaelBunks::Spot> VaelBunks::StandBeside(int number) {
    auto home = std::ranges::find_if(All(), [](const VaelBunks* bunks) {
        const VaelCollector* building = bunks->Object().InParents<VaelCollector>();
        return building && building->site.key == VaelStationSites::North.key;
    });
    if (home == All().end()) home = All().begin();
    if (home == All().end() || (*home)->beds.empty()) return {};
    const VaelBunks& bunks = **home;

    float lowest = std::ranges::min(bunks.beds, {}, [](const Bed& bed) { return bed.centre.y; }).centre.y;
    std::vector<const Bed*> low;
    for (const Bed& bed : bunks.beds) {
        if (bed.centre.y < lowest + SameHeight) low.push_back(&bed);
    }
    size_t count = size_t(std::max(number, 0));
    const Bed& bed = *low[count % low.size()];
    float row = float(count / low.size());
    const SceneObject& object = bunks.Object();
    Vec3 up = object.UpAxis(), facing = object.DirectionToWorld(bed.normal);
    DVec3 point = object.ExactPosition() +
                  DVec3(object.VectorToWorld(bed.centre + bed.normal * (bed.width / 2 + BesideBed) -
                                             bed.head * (row * BetweenRows)));
    RayHit floor;
    if (RayCast(point + DVec3(up) * 0.8, -up, 4, floor)) point = DVec3(floor.point);
    return Spot{point + DVec3(up * StandingCentre), facing};
}

void VaelBunks::OnEnabled() { All().push_back(this); }
void VaelBunks::OnDisabled() { std::erase(All(), this); }
