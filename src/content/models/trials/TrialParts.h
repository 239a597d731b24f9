#pragma once
#include "content/kit/Model.h"
#include "content/kit/Shapes.h"
#include "content/materials/Materials.h"

#include <algorithm>
#include <array>

/// Adds simple solids to a part. Blocks and cans are placed by their middle. Their edges are rounded, less on
/// small ones.
class TrialParts {
public:
    explicit TrialParts(ModelPart& part, bool solid = false) : part(part), solid(solid) {}

    void Block(const char* paint, Vec3 middle, Vec3 size) { Put(paint, middle, size, Rounded(size)); }
    void Can(const char* paint, Vec3 middle, float radius, float height) {
        Vec3 size(2 * radius, height, 2 * radius);
        Put(paint, middle - Vec3(0, height / 2, 0), size, Drum(radius, height, Edge(size)), height / 2);
    }
    void Bar(const char* paint, Vec3 from, Vec3 to, float radius) {
        part.Add(paint, Tube(std::array{from, to}, radius), turn);
    }

    /// A plate with this outline, with its underside at the height `from`.
    void Slab(const char* paint, const Contour& outline, float from, float thick) {
        MeshData shape = Extrude(outline, thick, 0.02f);
        part.Add(paint, shape, At(0, from, 0));
        if (solid) AddHull(shape, At(0, from, 0));
    }

    Mat4 turn{1}; ///< poses the blocks, cans and bars that are added next

private:
    static float Edge(Vec3 size) { return std::min(0.03f, std::min({size.x, size.y, size.z}) * 0.3f); }
    static MeshData Rounded(Vec3 size) { return Box(size, Edge(size)); }
    void Put(const char* paint, Vec3 at, Vec3 size, const MeshData& shape, float up = 0) {
        part.Add(paint, shape, turn * At(at));
        if (!solid) return;
        if (turn == Mat4(1))
            part.SolidBox(at + Vec3(0, up, 0), size);
        else
            AddHull(Box(size, 0), turn * At(at + Vec3(0, up, 0)));
    }
    void AddHull(const MeshData& shape, const Mat4& at) {
        MeshData placed;
        Join(placed, shape, at);
        part.SolidHull(std::move(placed));
    }

    ModelPart& part;
    bool solid;
};

/// `row` is the item's row in its table of `VaelPrototypeCatalog`. A station's may also be
/// `VaelPrototypeStation::Crate`.
void MakeTrialTool(Model& model, int row);
void MakeTrialGear(Model& model, int row);
void MakeTrialStation(Model& model, int row);
void RegisterTrialVehicles();
