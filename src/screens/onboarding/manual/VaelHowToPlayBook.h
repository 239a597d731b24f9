#pragma once
#include "engine/graphics/MeshRenderer.h"
#include "rules/onboarding/NotebookSheets.h"
#include "screens/onboarding/manual/VaelHowToPlayPages.h"

#include <vector>

/// The field manual as a thing: covers, sheets that bend, tabs, rings and a pen. It shows how `sheets` lie
/// and what has been printed.
class VaelHowToPlayBook {
public:
    VaelHowToPlayBook(SceneObject& parent, int layer);

    NotebookSheets sheets;

    /// Once a frame. Sheets that lie still cost nothing.
    void Show(const VaelHowToPlayPages& pages);

    Ref<SceneObject> root;

private:
    struct Leaf {
        Ref<SceneObject> object; ///< of a cover, which turns as a whole
        Ref<MeshRenderer> page, tab;
        std::vector<Vec3> pageRest, tabRest;
        std::shared_ptr<Material> face;           ///< of both sides
        float turned = -1, bend = 0, tabLift = 0; ///< as it was last shown
    };
    SceneObject& Part(const char* name, SceneObject& parent);
    MeshRenderer& Paper(SceneObject& parent, MeshData shape, const Colour& colour);
    void AddTab(Leaf& leaf, const NotebookSheets::Sheet& sheet);
    void Cover(size_t leaf);
    void Pose(Leaf& leaf, const NotebookSheets::Sheet& sheet) const;

    std::vector<Leaf> leaves;
    Ref<SceneObject> model;
};
