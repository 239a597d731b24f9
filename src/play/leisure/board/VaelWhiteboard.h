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
    Vec3 centre{0}, normal{1, 0, 0}; ///< in its own space; it faces whoever draws

    /// None, and −1, while it belongs to no station.
    VaelWorld* World() const;
    int Station() const;

    DVec3 WorldCentre() const;
    Vec3 WorldNormal() const;
    Vec3 WorldUp() const;
    DVec3 UVToWorld(Vec2 place) const;
    /// Where a look meets the board; none beside it.
    std::optional<Vec2> PlaceOn(const Camera::Ray& look) const;

    /// Shows a shape that is still being drawn, to this player alone.
    void ShowPreview(std::vector<BoardInk::Point> points, const BoardLine::Ink& ink);
    void EndPreview() { ShowPreview({}, {}); }

    void Update();

private:
    void Upload(const Picture* ink, const PixelBox& box); ///< none: a blank board

    std::shared_ptr<Texture> texture; ///< made when somebody draws
    std::vector<BoardInk::Point> preview;
    BoardLine::Ink previewInk{};
    PixelBoxes stale; ///< where the preview has changed
    Picture part;     ///< that goes to the texture; kept for its memory
};
