#pragma once
#include "engine/graphics/MeshData.h"
#include "rules/building/VaelFoundationModule.h"

/// Fits the shape of a piece to the place where it stands: decks, floors and roofs take the corners of their
/// cell, walls their share of an edge's length, joints the directions of their walls. Trims keep their size;
/// what lies between them stretches. Works on drawn shapes and solid ones alike. Any thread.
class PieceFit {
public:
    static constexpr float Rim = 0.6f; ///< metres inside a deck's edge that keep their size

    /// `authored` is the geometry that the shape was made for, `fitted` that of its place. The shape is in
    /// the piece's own frame.
    static MeshData Fit(MeshData shape, const VaelFoundationModule& authored,
                        const VaelFoundationModule& fitted);
    /// Whether there is anything to fit.
    static bool Differs(const VaelFoundationModule& authored, const VaelFoundationModule& fitted);

    /// Where a point of one outline lies in another with as many corners, and by how many degrees its
    /// surroundings turn.
    struct Mapped {
        Vec2 at;
        float turn = 0;
    };
    static Mapped Map(std::span<const Vec2> from, std::span<const Vec2> to, Vec2 point);

private:
    static void FitCell(MeshData& shape, const VaelFoundationModule& authored,
                        const VaelFoundationModule& fitted);
    static void Stretch(MeshData& wall, const VaelFoundationModule& authored,
                        const VaelFoundationModule& fitted);
    static void Bend(MeshData& joint, const VaelFoundationModule& authored,
                     const VaelFoundationModule& fitted);
};
