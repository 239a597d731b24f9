#include "player/walker/VaelWalker.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Body.h"
#include "world/VaelWorld.h"

VaelWalker::VaelWalker() = default;
VaelWalker::~VaelWalker() = default;

bool VaelWalker::UIBlocked() const { return uiBlocked || held || travelling; }
bool VaelWalker::MenuBlocked() const { return uiBlocked; }
bool VaelWalker::HudBlocked() const { return MenuBlocked() || travelling; }
bool VaelWalker::IsFirstPerson() const { return IsFirstPersonView(); }
bool VaelWalker::IsFirstPersonView() const {
    return !survey && !overview && cameraView == CameraView::FirstPerson;
}
bool VaelWalker::CameraAtEyes() const { return false; }
Vec3 VaelWalker::MoveDirection() const { return Vec3(0); }
Vec3 VaelWalker::OwnVelocity() const { return Vec3(0); }
bool VaelWalker::CanGrabLadder() const { return false; }
bool VaelWalker::HandCollectHeld() const { return false; }
std::string_view VaelWalker::UpgradePlayer() const { return VaelWorld::LocalPlayer; }
float VaelWalker::Gravity() const { return world ? world->settings.gravity : 0; }
bool VaelWalker::OwnsGravityBoots() const { return false; }
bool VaelWalker::SetGravityBoots(bool on) { return false; }
int VaelWalker::JetpackBoosts() const { return 0; }
bool VaelWalker::Thrusting() const { return false; }
void VaelWalker::ToggleLamp() {}
void VaelWalker::Teleport(DVec3 position, bool refreshDetails) {}
void VaelWalker::Place(DVec3 position, Vec3 facing, float newPitch) {}
void VaelWalker::Face(Vec3 facing, float newPitch) {}
bool VaelWalker::StandAtStation(const VaelStationSites::Site& site) { return false; }
void VaelWalker::ReturnToDepot() {}
void VaelWalker::SetFlying(bool on, bool throughWalls) {}
void VaelWalker::CycleView() {}
void VaelWalker::CycleMapView() {}
void VaelWalker::SwitchMapView() {}
void VaelWalker::CloseMapView() {}
void VaelWalker::BeginCloseUp(Vec3 facing) {}
void VaelWalker::EndCloseUp() {}
void VaelWalker::PhysicsStep() {}
void VaelWalker::Update() {}
void VaelWalker::LateUpdate() {}
void VaelWalker::OnCreated() {}
void VaelWalker::OnStart() {}
void VaelWalker::OnDisabled() {}
void VaelWalker::OnDestroyed() {}
