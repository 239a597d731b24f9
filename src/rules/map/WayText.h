#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <string>

/// How players are told of places on the moon.
namespace way_text {

/// "120 m", "1.4 km".
std::string Distance(double metres);
/// "120 m north-east", over the ground. Points are relative to the world's centre.
std::string Between(Vec3 from, Vec3 to);

} // namespace way_text
