#pragma once
#include "rules/conveyors/VaelConveyorMesh.h"

#include <map>

/// A belt's mesh while it is made.
struct BeltBuffers {
    MeshData mesh;
    Vec3 origin;
    std::vector<int> order;                    ///< materials, as they were first used
    std::map<int, std::vector<uint32_t>> used; ///< triangles of each
    struct Swept {
        std::vector<uint32_t> fewer[2]; ///< triangles from afar, ever fewer
        size_t count = 0;               ///< of the corners in `used` that they replace: its first ones
    };
    std::map<int, Swept> swept; ///< by material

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
    float stretch = 1; ///< upwards
    float rise = 0;    ///< more of it for each metre along the piece
    float tilt = 0;    ///< slope across, at the foot
    float bank = 0;    ///< and at the top, for pieces that end at the belt
    bool keepTop = false;
};

/// Adds a piece; one without a mesh adds nothing.
void AddPiece(BeltBuffers& to, const VaelConveyorKit::Piece& piece, const PiecePlace& place);

/// Adds saddle, column and feet below the belt, and the support's box. Nothing where no ground is found, or
/// where the belt lies too low.
void AddSupport(BeltBuffers& to, const VaelConveyorKit& kit, const VaelConveyorPath& course, float distance,
                const VaelConveyorMesh::GroundProbe& ground,
                std::vector<VaelConveyorMesh::SupportBox>& boxes);
