#pragma once
#include "Game.h"
#include "engine/graphics/MeshData.h"

#include <array>

/// The field manual's notebook, in metres. x runs across the pages from the axis of the rings, y up through
/// the closed stack, z along the rings to the pages' upper edge.
namespace notebook {
inline constexpr float PageWidth = 0.15f, PageHeight = 0.21f, PageThickness = 0.0005f, PageCorner = 0.006f;
inline constexpr float CoverWidth = 0.154f, CoverHeight = 0.218f, CoverThickness = 0.003f;
inline constexpr float RingRadius = 0.011f;
inline constexpr float HoleInset = 0.0055f; ///< between a sheet's edge at the rings and its holes
inline constexpr float TabOut = 0.011f, TabGlued = 0.008f, TabHeight = 0.019f, TabThickness = 0.0009f,
                       TabCorner = 0.004f, TabStep = 0.021f, FirstTab = 0.0865f;
} // namespace notebook

/// The shape of a page while it turns. It bends more towards its free edge, and more at the top than at the
/// bottom. Create one for each pose of a page; it then finds the place of every vertex.
class PageCurl {
public:
    static constexpr int Columns = 24, Rows = 12;

    /// `start` is the page's edge at the rings, as x and y. The page leaves it at the angle `turn`, where 0
    /// lies flat on the right; in the middle of the free edge, `bend` is added to the angle. Both are in
    /// radians.
    PageCurl(Vec2 start, float turn, float bend);

    struct Place {
        Vec2 at;     ///< x and y
        float slope; ///< radians; 0 is level, to the right
    };
    /// The place of a point of the flat page. x is measured from the edge at the rings, z from the page's
    /// middle.
    Place Find(float x, float z) const;
    /// The place of a point of a shape that lies on the flat page. What sticks out beyond the free edge goes
    /// on straight, tipped up by `lift` radians.
    Vec3 Carry(Vec3 rest, float lift = 0) const;

    // Meshes that lie flat. Front, back and rim are three parts. Texture coordinates run over the front,
    // and over the back as a reader sees it. Only the rim has round corners: those of the faces are cut by
    // the shader.
    static MeshData FlatPage(float thickness = notebook::PageThickness);
    static MeshData FlatTab(float z); ///< glued to the page's outer edge, with its middle at z

private:
    std::array<Place, (Rows + 1) * (Columns + 1)> nodes;
};
