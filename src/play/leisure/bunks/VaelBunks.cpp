#include "play/leisure/bunks/VaelBunks.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/capsules/stations/VaelCollector.h"

#include <algorithm>

namespace {

// Beds up to this many metres higher than the lowest one also count as low.
constexpr float SameHeight = 0.3f;
constexpr float BesideBed = 0.55f;  // metres from a low bed's edge to a newcomer
constexpr float BetweenRows = 0.6f; // metres between newcomers who stand at the same bed
constexpr float StandingCentre = 1; // metres from the floor to the player's middle

// Ladders, in metres. From a ladder's foot to the middle of a player who begins to climb it: outwards, and
// up.
constexpr float ClimbOffset = 0.39f, ClimbStart = 1.39f;
// How far players climb: the ladder's height, but at most `HighestSoles`, less `TopRungs`, and rounded down
// to whole rungs
constexpr float HighestSoles = 4.4f, TopRungs = 0.45f;
// How far the middle of a player's body may be from a `LadderLine` for them to grab that ladder. `GrabBelow`
// is measured from where it is when they stand at the ladder's foot.
constexpr float GrabOut = 0.45f, GrabBehind = 0.3f, GrabSide = 0.4f, GrabBelow = 0.3f;
// Players grab a ladder if the cosine of the angle between their direction and the one into the ladder is at
// least this.
constexpr float GrabFacing = 0.6f;
// Metres within which `LadderHeight` finds a ladder
constexpr float NearLadder = 1;
// A player in bed: metres from the bed's `centre`
constexpr float TowardsHead = 0.15f, OverMattress = 0.25f;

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

DVec3 VaelBunks::BedCentre(int bed) const {
    return Object().ExactPosition() + DVec3(Object().VectorToWorld(beds.at(size_t(bed)).centre));
}

VaelBunks::Lying VaelBunks::RestPose(int bed) const {
    const Bed& one = beds.at(size_t(bed));
    Vec3 up = Object().UpAxis(), head = Object().DirectionToWorld(one.head);
    return {BedCentre(bed) + DVec3(head * TowardsHead + up * OverMattress), Look(up, head),
            Object().DirectionToWorld(one.normal)};
}

LadderLine VaelBunks::ClimbLine(const Ladder& ladder) const {
    Vec3 up = Object().UpAxis(), out = Object().DirectionToWorld(ladder.normal);
    float soles = std::min(ladder.top.y - ladder.foot.y, HighestSoles) - TopRungs;
    return {Object().ExactPosition() +
                DVec3(Object().VectorToWorld(ladder.foot) + up * ClimbStart + out * ClimbOffset),
            up, out, std::floor(soles / RungSpacing) * RungSpacing, ClimbOffset};
}

std::optional<LadderLine> VaelBunks::LadderBefore(DVec3 position, Vec3 way) {
    for (const VaelBunks* bunks : All()) {
        for (const Ladder& ladder : bunks->ladders) {
            LadderLine line = bunks->ClimbLine(ladder);
            Vec3 from(position - line.base);
            float height = Dot(from, line.up), out = Dot(from, line.out);
            float aside = Length(from - line.up * height - line.out * out);
            if (height < -line.stepDown - GrabBelow || height > line.length || out > GrabOut ||
                out < -GrabBehind || aside > GrabSide)
                continue;
            if (Dot(way, -line.out) >= GrabFacing) return line;
        }
    }
    return {};
}

std::optional<float> VaelBunks::LadderHeight(DVec3 position) {
    std::optional<float> found;
    float nearest = NearLadder;
    for (const VaelBunks* bunks : All()) {
        for (const Ladder& ladder : bunks->ladders) {
            LadderLine line = bunks->ClimbLine(ladder);
            Vec3 from(position - line.base);
            float height = Dot(from, line.up), aside = Length(from - line.up * height);
            if (aside < nearest) {
                nearest = aside;
                found = height;
            }
        }
    }
    return found;
}

void VaelBunks::OnEnabled() { All().push_back(this); }
void VaelBunks::OnDisabled() { std::erase(All(), this); }
