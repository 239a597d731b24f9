#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <string>
#include <string_view>

/// How players are told of places on the moon. Places are relative to the world's centre.
namespace way_text {

/// "120 m", "1.4 km".
std::string Distance(double metres);
/// "120 m north-east", over the ground.
std::string Between(Vec3 from, Vec3 to);
/// The wind of a bearing: "north-east"; "here" for none.
std::string_view Compass(float degrees);
/// Which way a thing faces.
std::string_view Heading(Vec3 place, Vec3 ahead);
/// "South Station", by a site's English name.
std::string StationName(std::string_view site);

} // namespace way_text
