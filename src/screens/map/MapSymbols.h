#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

// The map's symbols. `size` is the side of the square into which they fit, in units; `turn` is in degrees
// counter-clockwise.
namespace map_symbol {

void Hexagon(GraphicMesh& mesh, Vec2 at, float size, const Colour& colour);
/// An arrowhead for a player, which shows where they look.
void Chevron(GraphicMesh& mesh, Vec2 at, float size, float turn, const Colour& colour);
void Vehicle(GraphicMesh& mesh, Vec2 at, float size, float turn, const Colour& colour);
void Station(GraphicMesh& mesh, Vec2 at, float size, const Colour& colour);
// The symbols below stand on the point `at`; those above are centred on it.
void Flag(GraphicMesh& mesh, Vec2 at, float size, const Colour& colour);
void Site(GraphicMesh& mesh, Vec2 at, float size, const Colour& colour);
/// A needle with a round head; `grown` is how far it has grown, 0 to 1. Returns the head's middle.
Vec2 Waypoint(GraphicMesh& mesh, Vec2 at, float height, float grown, const Colour& colour,
              const Colour& face);

} // namespace map_symbol

/// A hexagon, flag, surveyed site or dot as an element of the interface.
class MapSymbol final : public Graphic {
    COMPONENT(MapSymbol, Graphic);

public:
    enum class Kind : uint8_t { Hexagon, Flag, Site, Dot };
    void SetKind(Kind value);

private:
    void Fill(GraphicMesh& mesh) override;
    Kind kind = Kind::Hexagon;
};
