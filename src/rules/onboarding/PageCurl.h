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
inline constexpr float HoleInset = 0.0055f; ///< of a sheet's holes from the edge by which it hangs
inline constexpr float TabOut = 0.011f, TabGlued = 0.008f, TabHeight = 0.019f, TabThickness = 0.0009f,
                       TabCorner = 0.004f, TabStep = 0.021f, FirstTab = 0.0865f;
} // namespace notebook

/// How a page lies while it turns: it bends more towards its free edge, and more at the top than at the
/// bottom. Worked out once for a page and then asked for each of its vertices.
class PageCurl {
public:
    static constexpr int Columns = 24, Rows = 12;

    /// From the edge at the rings, at an angle to the right of it, bent by `bend` more at the free edge;
    /// radians.
    PageCurl(Vec2 start, float turn, float bend);

    struct Place {
        Vec2 at;     ///< x and y
        float slope; ///< radians from the way to the right
    };
    /// A point of the flat page, x from the rings' edge and z from its middle.
    Place Find(float x, float z) const;
    /// A point of a shape that lies on the flat page. What sticks out goes on straight, tipped up by `lift`.
    Vec3 Carry(Vec3 rest, float lift = 0) const;

    // At rest. Front, back and rim are three parts; texture coordinates run over the front, and over the back
    // as it is read from there. The outer corners are round only at the rim: the shader cuts the faces.
    static MeshData FlatPage(float thickness = notebook::PageThickness);
    static MeshData FlatTab(float z); ///< glued to the page's outer edge

private:
    std::array<Place, (Rows + 1) * (Columns + 1)> nodes;
};
