#pragma once

class Model;

/// What only the astronaut is made of; further parts share `content/materials`.
namespace suit_material {
inline constexpr const char* Fabric = "Vael/Astronaut/Fabric";
} // namespace suit_material

void MakeAstronaut(Model& model);
