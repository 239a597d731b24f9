#include "ui/lesson/VaelTutorialVeil.h"
#include "engine/graphics/Material.h"

VaelTutorialVeil::VaelTutorialVeil() {
    SetTakesPointer(false);
    SetMaterial(std::make_shared<Material>("ui/Veil"));
}

void VaelTutorialVeil::SetHoles(std::span<const Hole> holes, float feather) {
    static constexpr const char* Names[MostHoles] = {"_Hole0", "_Hole1", "_Hole2", "_Hole3"};
    Material& material = *GetMaterial();
    Vec4 radii(0);
    for (size_t i = 0; i < MostHoles; i++) {
        Hole hole = i < holes.size() ? holes[i] : Hole{};
        material.Set(Names[i], Vec4(hole.centre, hole.half));
        radii[int(i)] = std::min({hole.radius, hole.half.x, hole.half.y});
    }
    material.Set("_Radii", radii);
    material.Set("_Feather", std::max(feather, 0.01f));
}

/// The shader reads each point's position from the texture coordinates.
void VaelTutorialVeil::Fill(GraphicMesh& mesh) {
    engine::Rect rect = Rect();
    for (Vec2 corner : {Vec2(rect.x, rect.y), Vec2(rect.x, rect.Top()), Vec2(rect.Right(), rect.Top()),
                        Vec2(rect.Right(), rect.y)})
        mesh.AddVertex(corner, GetColour(), corner);
    mesh.AddTriangle(0, 1, 2);
    mesh.AddTriangle(0, 2, 3);
}
