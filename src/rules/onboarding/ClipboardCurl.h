#pragma once
#include "Game.h"
#include "engine/graphics/MeshData.h"

#include <vector>

/// The contract's clipboard, in metres. x runs across the board, y up from its face, z towards the clip.
namespace clipboard {
inline constexpr float PaperWidth = 0.21f, PaperHeight = 0.297f, PaperTop = 0.149f;
inline constexpr float SheetThickness = 0.00012f;
inline constexpr float TurnLine = 0.133f; ///< z of the line, in front of the clip, where a sheet bends
/// The pen, and where it lies at rest.
inline constexpr float PenLength = 0.142f, PenX = 0.113f, PenTop = 0.155f, PenHeight = 0.0045f;
} // namespace clipboard

/// How a sheet is turned over the clip: it rolls up from the turn line, runs back over the clip and comes to
/// lie under the board, while its free part trails behind. Made once for each sheet.
class ClipboardCurl {
public:
    /// `sheet` counts from the top of the stack. Lower sheets take a longer path, round those above them.
    explicit ClipboardCurl(int sheet);

    /// Moves the vertices of a `FlatSheet` to where they are after a share of the turn, 0 to 1.
    void Pose(float turned, std::vector<Vec3>& positions) const;

    /// Printed side and back are two parts; both have the texture coordinates of the print.
    static MeshData FlatSheet();

private:
    // The point that lies `along` metres along the path. Its x is measured from the turn line towards the
    // sheet's foot; y is up.
    Vec2 At(float along) const;
    float Reaches(float heading) const; ///< metres of the path up to where it has turned by `heading` radians

    std::vector<Vec2> line; // the path: a point every `Step` metres
    std::vector<float> headings;
};
