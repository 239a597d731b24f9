#include "rules/map/WayText.h"
#include "engine/maths/Scalar.h"
#include "rules/map/Bearing.h"
#include "services/text/VaelLoc.h"

#include <cmath>

namespace {

constexpr const char* Ways[] = {VaelLoc::N("{0} north"), VaelLoc::N("{0} north-east"),
                                VaelLoc::N("{0} east"),  VaelLoc::N("{0} south-east"),
                                VaelLoc::N("{0} south"), VaelLoc::N("{0} south-west"),
                                VaelLoc::N("{0} west"),  VaelLoc::N("{0} north-west")};
constexpr const char* Winds[] = {VaelLoc::N("north"),      VaelLoc::N("north-east"), VaelLoc::N("east"),
                                 VaelLoc::N("south-east"), VaelLoc::N("south"),      VaelLoc::N("south-west"),
                                 VaelLoc::N("west"),       VaelLoc::N("north-west")};
constexpr double Here = 3; // metres; anything nearer is "right here"

} // namespace

std::string way_text::Distance(double metres) {
    if (metres >= 1000) return VaelLoc::F("{0:0.0} km", metres / 1000);
    return VaelLoc::F("{0} m", std::nearbyint(metres));
}

std::string way_text::Between(Vec3 from, Vec3 to) {
    DVec3 up = Normalize(DVec3(from)), target = Normalize(DVec3(to));
    double metres = std::atan2(Length(Cross(up, target)), Dot(up, target)) * double(Length(from));
    float bearing = BearingDegrees(from, to);
    if (metres < Here || std::isnan(bearing)) return std::string(VaelLoc::T("right here"));
    return VaelLoc::F(Ways[Octant(bearing)], Distance(metres));
}

std::string_view way_text::Compass(float degrees) {
    return std::isnan(degrees) ? VaelLoc::T("here") : VaelLoc::T(Winds[Octant(degrees)]);
}

std::string_view way_text::Heading(Vec3 place, Vec3 ahead) {
    Vec3 up = Normalize(place);
    return Compass(BearingDegrees(up, up + 0.01f * Normalize(ProjectOnPlane(ahead, up))));
}

std::string way_text::StationName(std::string_view site) {
    if (site.empty()) return std::string(VaelLoc::T("Lunar Station"));
    return VaelLoc::F("{0} Station", VaelLoc::T(site));
}
