#pragma once
#include "Game.h"

#include "engine/maths/Colour.h"
#include <string_view>

enum class Grain;

/// What things are made of: the resource paths of the materials that all models share. `docs/look.md` says
/// which belongs where.
namespace material {

inline constexpr const char* White = "Vael/Materials/White"; ///< painted housings: the company's warm white
inline constexpr const char* Orange =
    "Vael/Materials/Orange"; ///< painted: what moves, what is gripped, what warns
inline constexpr const char* Dark = "Vael/Materials/Dark";   ///< trim, frames and feet: dark moulded plastic
inline constexpr const char* Metal = "Vael/Materials/Metal"; ///< bare: shafts, bolts, rims
inline constexpr const char* Rubber = "Vael/Materials/Rubber";         ///< grips, seals, hoses, tyres
inline constexpr const char* Glass = "Vael/Materials/Glass";           ///< windows, tanks, visors
inline constexpr const char* Lamp = "Vael/Materials/Lamp";             ///< warm white light
inline constexpr const char* OrangeLamp = "Vael/Materials/OrangeLamp"; ///< gauges and warnings
inline constexpr const char* Screen = "Vael/Materials/Screen";         ///< dark glass with a faint glow
inline constexpr const char* Cloth = "Vael/Materials/Cloth";           ///< suits, cushions, bags
inline constexpr const char* Bristle = "Vael/Materials/Bristle";       ///< brushes
inline constexpr const char* Dust = "Vael/Materials/Dust";             ///< collected moon dust
inline constexpr const char* DustFill =
    "Vael/Materials/DustFill"; ///< the same in a capsule, with a texture of its own
inline constexpr const char* Stone = "Vael/Materials/Stone"; ///< pressed from dust; may glow
inline constexpr const char* Rock = "Vael/Materials/Rock";   ///< lies about

/// How one of them looks.
struct Look {
    const char* path;
    const char* shader;
    Colour colour;
    Grain grain;
    float grainSize = 0.3f; ///< metres that its tile covers
    float smoothness = 0.4f, metallic = 0;
    float wear = 1, dusty = 1;                   ///< times what the model's finish found
    Colour under = Colour::Bytes(182, 180, 176); ///< where it is worn away
    Vec4 glow{0};                                ///< linear
};
/// None for materials that models don't share.
const Look* Find(std::string_view path);

/// Whether what lies behind it still gets light.
bool LetsLightThrough(std::string_view path);

} // namespace material

void RegisterMaterials();
