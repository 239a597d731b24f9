#pragma once
#include "engine/graphics/MeshRenderer.h"
#include "rules/onboarding/NotebookSheets.h"
#include "screens/onboarding/manual/VaelHowToPlayPages.h"

#include <vector>

/// The field manual as an object: covers, sheets that bend, tabs, rings and a pen. It follows the state of
/// `sheets`, and shows what has been printed.
class VaelHowToPlayBook {
public:
    VaelHowToPlayBook(SceneObject& parent, int layer);

    NotebookSheets sheets;

    /// Call this once a frame. Sheets that don't move cost nothing.
    void Show(const VaelHowToPlayPages& pages);

    Ref<SceneObject> root;

private:
    struct Leaf {
        Ref<SceneObject> object; ///< a cover, which turns as a whole
        Ref<MeshRenderer> page, tab;
        std::vector<Vec3> pageRest, tabRest;
        std::shared_ptr<Material> face;           ///< for both sides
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
