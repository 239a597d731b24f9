#include "play/tools/hand/HeldToolModel.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/Collider.h"
#include "engine/resources/Resources.h"
#include "engine/scene/SceneObject.h"
#include "play/tools/hand/KeepBeforeWalls.h"
#include "play/tools/hand/PlainBrush.h"
#include "play/tools/hand/VaelToolDustGauge.h"
#include "rules/numbers/Layers.h"

namespace {

SceneObject& Make(const VaelToolDefinition& definition, SceneObject& root) {
    auto model = Resources::Load<Template>(definition.prefab);
    SceneObject& tool = model ? model->Create(&root)
                              : MakePlainBrush(root, {definition.cleaningWidth, definition.cleaningDepth});
    tool.SetLayerOfTree(layer::NeverHit);
    for (Collider* collider : tool.AllInChildren<Collider>()) collider->DestroyNow();
    return tool;
}

} // namespace

HeldToolModel::~HeldToolModel() {
    if (root) root->Destroy();
}

void HeldToolModel::Take(const VaelToolDefinition& definition, SceneObject& eyes) {
    if (!root) root = SceneObject::Create("Equipped cleaning tool - view model", &eyes);
    if (tool) tool->SetActive(false);
    Ref<SceneObject>& copy = made[definition.prefab.empty() ? definition.toolId : definition.prefab];
    if (!copy) copy = Make(definition, *root);
    tool = copy;
    tool->SetActive(true);
    tool->SetLocalScale(Vec3(definition.visualScale));
    gauge = tool->InChildren<VaelToolDustGauge>();
    handle = tool->Find("Broom_Handle");
    parts.clear();
    for (Renderer* renderer : tool->AllInChildren<Renderer>()) parts.push_back(renderer);
}

void HeldToolModel::SetShown(bool on) {
    if (root) root->SetActive(on);
}

void HeldToolModel::KeepBeforeWalls(float use) {
    if (root) ::KeepBeforeWalls(*root, parts, use);
}

void HeldToolModel::ShowFill(float fraction) {
    if (gauge) gauge->SetFill(fraction);
}

void HeldToolModel::WarmDraw() {
    SetShown(true);
    if (gauge) gauge->WarmDraw();
}

void HeldToolModel::Forget(std::string_view prefab) {
    auto found = made.find(prefab);
    if (found == made.end()) return;
    if (SceneObject* copy = found->second) copy->Destroy();
    made.erase(found);
}

void HeldToolModel::Place(Vec3 position, Quat rotation, Quat handleTurn) {
    if (tool) tool->SetLocalPose(DVec3(position), rotation);
    if (handle) handle->SetLocalRotation(handleTurn);
}

Vec3 HeldToolModel::HandlePoint(Vec3 point) const {
    return handle ? handle->PointToWorld(point - handle->LocalPosition()) : tool->PointToWorld(point);
}

Vec3 HeldToolModel::HandleAxis(Vec3 axis) const { return (handle ? handle : tool)->DirectionToWorld(axis); }
