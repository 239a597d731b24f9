#pragma once
#include "rules/conveyors/VaelConveyorMesh.h"

#include <map>

/// A belt's mesh while it is being built.
struct BeltBuffers {
    MeshData mesh;
    Vec3 origin;
    std::vector<int> order;                    ///< materials, in the order of their first use
    std::map<int, std::vector<uint32_t>> used; ///< the triangles of each material
    struct Swept {
        std::vector<uint32_t> fewer[2]; ///< triangles of the two coarser levels of detail
        /// They replace this many indices, the first ones of this material in `used`.
        size_t count = 0;
    };
    std::map<int, Swept> swept; ///< the outlines that were swept along the belt, by material

    std::vector<uint32_t>& For(int material) {
        auto [found, isNew] = used.try_emplace(material);
        if (isNew) order.push_back(material);
        return found->second;
    }
    uint32_t Count() const { return uint32_t(mesh.positions.size()); }
    void Add(Vec3 position, Vec3 normal, Vec2 uv) {
        mesh.positions.push_back(position);
        mesh.normals.push_back(normal);
        mesh.uvs.push_back(uv);
    }
};

/// Where a piece stands, and how it is bent to fit between the ground and the belt.
struct PiecePlace {
    Vec3 at, right, up, forward;
    float stretch = 1;    ///< factor by which its height grows
    float rise = 0;       ///< added to `stretch` for each metre along the piece
    float tilt = 0;       ///< slope from left to right at its foot
    float bank = 0;       ///< the same at its top, for pieces that end at the belt
    bool keepTop = false; ///< the tilt fades out towards the top
};

/// Adds a piece to the mesh, or nothing if the piece has no mesh.
void AddPiece(BeltBuffers& to, const VaelConveyorKit::Piece& piece, const PiecePlace& place);

/// Adds saddle, column and feet below the belt, and the support's box. Adds nothing if `ground` finds no
/// place for a support, or if the belt lies too low.
void AddSupport(BeltBuffers& to, const VaelConveyorKit& kit, const VaelConveyorPath& course, float distance,
                const VaelConveyorMesh::GroundProbe& ground,
                std::vector<VaelConveyorMesh::SupportBox>& boxes);
