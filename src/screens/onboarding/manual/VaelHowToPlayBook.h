#pragma once
#include "engine/graphics/MeshRenderer.h"
#include "rules/onboarding/NotebookSheets.h"
#include "screens/onboarding/manual/VaelHowToPlayPages.h"

#include <vector>

/// The field manual as a 3D object: covers, sheets that bend, tabs, rings and a pen. It shows `sheets` as
/// they lie now, with the pages printed so far.
class VaelHowToPlayBook {
public:
    VaelHowToPlayBook(SceneObject& parent, int layer);

    NotebookSheets sheets;

    /// Call this once a frame. Only the meshes of sheets and tabs that have moved are rebuilt.
    void Show(const VaelHowToPlayPages& pages);

    Ref<SceneObject> root;

private:
    struct Leaf {
        Ref<SceneObject> object; ///< only for covers, which turn without bending
        Ref<MeshRenderer> page, tab;
        std::vector<Vec3> pageRest, tabRest;
        std::shared_ptr<Material> face;           ///< the paper's material, on both sides
        float turned = -1, bend = 0, tabLift = 0; ///< as last shown
    };
    SceneObject& Part(const char* name, SceneObject& parent);
    MeshRenderer& Paper(SceneObject& parent, MeshData shape, const Colour& colour);
    void AddTab(Leaf& leaf, const NotebookSheets::Sheet& sheet);
    void Cover(size_t leaf);
    void Pose(Leaf& leaf, const NotebookSheets::Sheet& sheet) const;

    std::vector<Leaf> leaves;
    Ref<SceneObject> model;
};
