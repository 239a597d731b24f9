#include "play/tools/hand/HeldToolModel.h"
#include "engine/graphics/Renderer.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/resources/Resources.h"
#include "engine/scene/SceneObject.h"
#include "play/tools/hand/PlainBrush.h"
#include "play/tools/hand/VaelToolDustGauge.h"
#include "rules/numbers/Layers.h"

namespace {

constexpr float FromWall = 0.75f; // share of the way to a wall that a tool may fill
constexpr float Smallest = 0.08f; // it never comes so near that the camera leaves it out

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

void HeldToolModel::KeepBeforeWalls(float use) {
    if (!root) return;
    root->SetLocalScale(Vec3(1));
    if (use >= 1) return;
    Mat4 toEyes = Inverse(root->WorldMatrix());
    Bounds box;
    for (const Renderer* part : parts) {
        if (part && part->Object().Active())
            box.Add(part->LocalBounds().Transformed(toEyes * part->Object().WorldMatrix()));
    }
    if (box.Empty()) return;
    // Whatever wall it stands in, the corners of its far side are deepest in it.
    float share = 1;
    for (Vec2 side : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1), Vec2(0.5f, 0.5f)}) {
        Vec3 corner = box.low + box.Size() * Vec3(side, 1);
        Vec3 way = root->DirectionToWorld(corner);
        RayHit wall;
        if (RayCast(root->ExactPosition(), way, Length(way) / FromWall, wall))
            share = std::min(share, wall.distance * FromWall / Length(way));
    }
    root->SetLocalScale(Vec3(Lerp(std::max(share, Smallest), 1.0f, use)));
}

Vec3 HeldToolModel::HandlePoint(Vec3 point) const {
    return handle ? handle->PointToWorld(point - handle->LocalPosition()) : tool->PointToWorld(point);
}

Vec3 HeldToolModel::HandleAxis(Vec3 axis) const { return (handle ? handle : tool)->DirectionToWorld(axis); }
