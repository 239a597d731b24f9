#pragma once
#include "Game.h"

#include "engine/maths/Colour.h"
#include <optional>
#include <string_view>

enum class Grain;

/// What things are made of: the resource paths of the materials that all models share. `docs/look.md` says
/// which to use where.
namespace material {

inline constexpr const char* White = "Vael/Materials/White"; ///< painted housings: the company's warm white
inline constexpr const char* Orange =
    "Vael/Materials/Orange"; ///< painted parts that move, are gripped or warn
/// Painted parts of buildings, vehicles and large machines, with a coarser grain than `White`.
inline constexpr const char* Hull = "Vael/Materials/Hull";
/// Dark trim of large things: like `Dark`, but with a coarser grain.
inline constexpr const char* Foot = "Vael/Materials/Foot";
inline constexpr const char* Deck = "Vael/Materials/Deck";   ///< floors
inline constexpr const char* Dark = "Vael/Materials/Dark";   ///< trim, frames and feet: dark moulded plastic
inline constexpr const char* Metal = "Vael/Materials/Metal"; ///< bare metal: shafts, bolts, rims
inline constexpr const char* Rubber = "Vael/Materials/Rubber"; ///< grips, seals, hoses, tyres
inline constexpr const char* Glass = "Vael/Materials/Glass";   ///< tanks, and panes of machines and vehicles
inline constexpr const char* Window = "Vael/Materials/Window"; ///< clear panes that show the room behind
inline constexpr const char* RoomAfar =
    "Vael/Materials/RoomAfar"; ///< windows as seen from afar: opaque, with a faint glow
inline constexpr const char* Tinted = "Vael/Materials/Tinted";         ///< tinted panes of cabs and robots
inline constexpr const char* Solar = "Vael/Materials/Solar";           ///< cells of solar panels
inline constexpr const char* Lamp = "Vael/Materials/Lamp";             ///< warm white light
inline constexpr const char* OrangeLamp = "Vael/Materials/OrangeLamp"; ///< gauges and warnings
inline constexpr const char* Screen = "Vael/Materials/Screen";     ///< displays: dark glass with a faint glow
inline constexpr const char* Cloth = "Vael/Materials/Cloth";       ///< cushions, seats, mattresses
inline constexpr const char* Bristle = "Vael/Materials/Bristle";   ///< brushes
inline constexpr const char* Dust = "Vael/Materials/Dust";         ///< collected moon dust
inline constexpr const char* DustFill = "Vael/Materials/DustFill"; ///< loose dust or sand, as in capsules
inline constexpr const char* Stone = "Vael/Materials/Stone"; ///< stone pressed from dust: blocks, foundations
inline constexpr const char* Rock = "Vael/Materials/Rock";   ///< loose rocks
inline constexpr const char* Paints =
    "Vael/Materials/Paints"; ///< many of the above in one draw call: see `OnePaint`

/// What a material looks like.
struct Look {
    const char* path;
    const char* shader;
    Colour colour;
    Grain grain;
    float grainSize = 0.3f; ///< metres that a tile of the grain covers
    float smoothness = 0.4f, metallic = 0;
    float wear = 1, dusty = 1;                   ///< factors for the wear and dust baked into models
    Colour under = Colour::Bytes(182, 180, 176); ///< colour where the paint is worn away
    Vec4 glow{0};                                ///< light it gives off, as a linear colour
};
/// Returns the look of the shared material with this path; null if there is none.
const Look* Find(std::string_view path);

/// Returns a material's place in the table of `Paints`, as a texture coordinate; none if it isn't in the
/// table.
std::optional<float> InPaints(std::string_view path);
/// Returns the look at a coordinate that `InPaints` has returned.
const Look& FromPaints(float place);

/// Whether light passes through the material.
bool LetsLightThrough(std::string_view path);

} // namespace material

void RegisterMaterials();
