#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/tools/VaelToolDefinition.h"

#include <map>
#include <string>

class VaelPlayerVisual;
class VaelToolDustGauge;
class VaelToolHoldPose;

/// What others see in an astronaut's hands. Owned by their visual.
class HeldItems {
public:
    explicit HeldItems(VaelPlayerVisual& visual) : visual(visual) {}

    /// After the body has moved: shows what the astronaut holds, and bends their arms round it.
    void Pose(VaelToolHoldPose& hold);
    void Hide();

    /// Makes the copy of a tool that this astronaut will hold.
    void Warm(const ToolPtr& tool);

    /// The tool that the astronaut cleans with now; none while they don't.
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
    std::map<std::string, Ref<SceneObject>> copies; ///< by the path of their template
    ToolPtr shownTool, cleaningTool;
    Ref<SceneObject> shown;
    Ref<VaelToolDustGauge> gauge; ///< of the shown tool
    Ref<SceneObject> pole;        ///< throws the shadow of a handle that only its holder sees
    Ref<SceneObject> capsule, mug;
    float holdWeight = 0, liftWeight = 0, capsuleWeight = 0, mugWeight = 0;
};
