#pragma once
#include "Game.h"
#include "engine/graphics/MeshData.h"

#include <vector>

/// The contract's clipboard, in metres. x runs across the board, y up from its face, z towards the clip.
namespace clipboard {
inline constexpr float PaperWidth = 0.21f, PaperHeight = 0.297f, PaperTop = 0.149f;
inline constexpr float SheetThickness = 0.00012f;
inline constexpr float TurnLine = 0.133f; ///< where the clip holds the sheets
inline constexpr float PenLength = 0.142f, PenX = 0.113f, PenTop = 0.155f, PenHeight = 0.0045f; ///< at rest
} // namespace clipboard

/// How a sheet is turned over the clip: it rolls up from the turn line, runs back over the clip and comes to
/// lie under the board, while its free part trails behind. Made once for each sheet.
class ClipboardCurl {
public:
    /// Sheets count from the top of the stack: lower ones run round those above them.
    explicit ClipboardCurl(int sheet);

    /// Moves a flat sheet's vertices to where they are at a share of the turn, 0 to 1.
    void Pose(float turned, std::vector<Vec3>& positions) const;

    /// Printed side and back are two parts; both have the texture coordinates of the print.
    static MeshData FlatSheet();

private:
    // In the plane across the clip: metres from the turn line towards the sheet's foot, and up
    Vec2 At(float along) const;
    float Reaches(float heading) const; ///< metres until it has turned this far, in radians

    std::vector<Vec2> line; // one point each Step
    std::vector<float> headings;
};
