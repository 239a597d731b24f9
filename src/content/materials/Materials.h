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
    "Vael/Materials/Orange"; ///< painted: what moves, what is gripped, what warns
inline constexpr const char* Hull = "Vael/Materials/Hull";   ///< painted faces over 1.5 m: walls, lids, cabs
inline constexpr const char* Foot = "Vael/Materials/Foot";   ///< feet of buildings, rims of decks
inline constexpr const char* Deck = "Vael/Materials/Deck";   ///< floors
inline constexpr const char* Dark = "Vael/Materials/Dark";   ///< trim, frames and feet: dark moulded plastic
inline constexpr const char* Metal = "Vael/Materials/Metal"; ///< bare: shafts, bolts, rims
inline constexpr const char* Rubber = "Vael/Materials/Rubber"; ///< grips, seals, hoses, tyres
inline constexpr const char* Glass = "Vael/Materials/Glass";   ///< windows, tanks, visors
inline constexpr const char* Window = "Vael/Materials/Window"; ///< panes that one looks through
inline constexpr const char* RoomAfar =
    "Vael/Materials/RoomAfar";                                 ///< a window in which no room can be made out
inline constexpr const char* Tinted = "Vael/Materials/Tinted"; ///< panes of cabs
inline constexpr const char* Solar = "Vael/Materials/Solar";   ///< cells of solar panels
inline constexpr const char* Lamp = "Vael/Materials/Lamp";     ///< warm white light
inline constexpr const char* OrangeLamp = "Vael/Materials/OrangeLamp"; ///< gauges and warnings
inline constexpr const char* Screen = "Vael/Materials/Screen";         ///< dark glass with a faint glow
inline constexpr const char* Cloth = "Vael/Materials/Cloth";           ///< suits, cushions, bags
inline constexpr const char* Bristle = "Vael/Materials/Bristle";       ///< brushes
inline constexpr const char* Dust = "Vael/Materials/Dust";             ///< collected moon dust
inline constexpr const char* DustFill =
    "Vael/Materials/DustFill"; ///< the same in a capsule, with a texture of its own
inline constexpr const char* Stone = "Vael/Materials/Stone"; ///< pressed from dust; may glow
inline constexpr const char* Rock = "Vael/Materials/Rock";   ///< loose rocks
inline constexpr const char* Paints =
    "Vael/Materials/Paints"; ///< many of the above in one draw: see `OnePaint`

/// What one of them looks like.
struct Look {
    const char* path;
    const char* shader;
    Colour colour;
    Grain grain;
    float grainSize = 0.3f; ///< metres that a tile of the grain covers
    float smoothness = 0.4f, metallic = 0;
    float wear = 1, dusty = 1;                   ///< multiply what the model's finish found
    Colour under = Colour::Bytes(182, 180, 176); ///< where it is worn away
    Vec4 glow{0};                                ///< linear
};
/// Null for materials that models don't share.
const Look* Find(std::string_view path);

/// Where the table of `Paints` holds a paint, as a texture coordinate; none for paints that it can't show.
std::optional<float> InPaints(std::string_view path);
/// The paint at such a coordinate.
const Look& FromPaints(float place);

/// Whether light still reaches what is behind it.
bool LetsLightThrough(std::string_view path);

} // namespace material

void RegisterMaterials();
