#include "rules/map/WayText.h"
#include "engine/core/NumberText.h"
#include "engine/maths/Scalar.h"
#include "services/text/VaelLoc.h"

#include <cmath>

namespace {

constexpr const char* Ways[] = {VaelLoc::N("{0} north"), VaelLoc::N("{0} north-east"),
                                VaelLoc::N("{0} east"),  VaelLoc::N("{0} south-east"),
                                VaelLoc::N("{0} south"), VaelLoc::N("{0} south-west"),
                                VaelLoc::N("{0} west"),  VaelLoc::N("{0} north-west")};
constexpr double Here = 3; // metres

} // namespace

std::string way_text::Distance(double metres) {
    if (metres >= 1000) return NumberText(metres / 1000, "0.0", VaelLoc::Culture()) + " km";
    return NumberText(std::nearbyint(metres)) + " m";
}

std::string way_text::Between(Vec3 from, Vec3 to) {
    Vec3 up = Normalize(from), target = Normalize(to);
    double metres = std::acos(double(Clamp(Dot(up, target), -1.0f, 1.0f))) * double(Length(from));
    Vec3 pole = std::abs(up.y) < 0.9999995f ? Up : Forward; // at the poles themselves
    Vec3 north = Normalize(pole - up * Dot(up, pole)), way = Normalize(target - up * Dot(up, target));
    if (metres < Here) return std::string(VaelLoc::T("right here"));
    float bearing = std::atan2(Dot(way, Cross(up, north)), Dot(way, north));
    int octant = int(std::lround(bearing / (Pi / 4))) & 7;
    return VaelLoc::F(Ways[octant], Distance(metres));
}
