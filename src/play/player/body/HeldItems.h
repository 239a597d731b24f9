#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/tools/VaelToolDefinition.h"

#include <map>
#include <string>

class VaelPlayerVisual;
class VaelToolDustGauge;
class VaelToolHoldPose;

/// The things in an astronaut's hands, as seen from outside. Owned by the astronaut's `VaelPlayerVisual`.
class HeldItems {
public:
    explicit HeldItems(VaelPlayerVisual& visual) : visual(visual) {}

    /// Call this when the body has been posed: shows what the astronaut holds, and bends their arms to hold
    /// it.
    void Pose(VaelToolHoldPose& hold);
    void Hide();

    /// Makes the model of a tool before the astronaut takes it, because making it takes time.
    void Warm(const ToolPtr& tool);

    /// The tool that the astronaut cleans with now; null while they don't clean.
    const VaelToolDefinition* CleaningTool() const { return cleaningTool.get(); }

private:
    void PoseCapsule(VaelToolHoldPose& hold, bool carries);
    void PoseMug(VaelToolHoldPose& hold, bool holds);
    void HoldForShadow(VaelToolHoldPose& hold);
    void ShowPole(DVec3 from, DVec3 to);
    void ShowTool(const ToolPtr& tool);
    SceneObject* CopyOf(const VaelToolDefinition& tool);
    SceneObject* Copy(const std::string& path, const char* name);

    VaelPlayerVisual& visual;
    std::map<std::string, Ref<SceneObject>> copies; ///< the models of tools, by their template's path
    ToolPtr shownTool, cleaningTool;
    Ref<SceneObject> shown;
    Ref<VaelToolDustGauge> gauge; ///< of the shown tool
    Ref<SceneObject> pole; ///< casts the shadow of a broom's handle while the player sees in first person
    Ref<SceneObject> capsule, mug;
    float holdWeight = 0, liftWeight = 0, capsuleWeight = 0, mugWeight = 0;
};
