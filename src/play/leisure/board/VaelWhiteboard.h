#pragma once
#include "Game.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Texture.h"
#include "rules/leisure/BoardInk.h"

class VaelWorld;

/// A board to draw on, in a station's hall: shows what `WorldBoards` holds for that station. Places on it go
/// from (0, 0), the lower left corner, to (1, 1).
class VaelWhiteboard final : public Component {
    COMPONENT(VaelWhiteboard);

public:
    Ref<Renderer> surface;
    Vec3 centre{0}, normal{1, 0, 0}; ///< on the board's own axes; `normal` points to the player who draws

    /// None if the board isn't in a station.
    VaelWorld* World() const;
    /// The index of its station in `world.stations`; −1 if it isn't in one.
    int Station() const;

    DVec3 WorldCentre() const;
    Vec3 WorldNormal() const;
    Vec3 WorldUp() const;
    DVec3 UVToWorld(Vec2 place) const;
    /// Where a line of sight meets the board; none if it misses, or comes from behind.
    std::optional<Vec2> PlaceOn(const Camera::Ray& look) const;

    /// Shows a shape that is still being drawn, to this player alone.
    void ShowPreview(std::vector<BoardInk::Point> points, const BoardLine::Ink& ink);
    void EndPreview() { ShowPreview({}, {}); }

    void Update();

private:
    void Upload(const Picture* ink, const PixelBox& box); ///< if `ink` is null, only the preview is shown

    std::shared_ptr<Texture> texture; ///< none until something is drawn
    std::vector<BoardInk::Point> preview;
    BoardLine::Ink previewInk{};
    PixelBoxes stale; ///< where the preview has changed
    Picture part;     ///< pixels for the texture; a member only to reuse its memory
};
