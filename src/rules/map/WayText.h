#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <string>
#include <string_view>

/// Describes distances, directions and places on the moon to players, in their language. Positions are
/// relative to the world's centre.
namespace way_text {

/// "120 m", "1.4 km".
std::string Distance(double metres);
/// "120 m north-east", measured over the ground; "right here" if it is less than 3 m.
std::string Between(Vec3 from, Vec3 to);
/// The compass point of a bearing in degrees, such as "north-east"; "here" if the bearing is NaN.
std::string_view Compass(float degrees);
/// The compass point towards which something at `place` faces.
std::string_view Heading(Vec3 place, Vec3 ahead);
/// "South Station", from a site's English name; "Lunar Station" if that is empty.
std::string StationName(std::string_view site);

} // namespace way_text
