#include "engine/physics/Physics.h"
#include "engine/core/Time.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Frame.h"

namespace engine {
namespace {

void Show(float fraction) {
    PhysicsWorld::Get().Sync();
    PhysicsWorld::Get().ShowPoses(fraction);
}

} // namespace

void Physics::Start() {
    Frame::Hook(FrameStep::StepPoses, [] { Show(1); });
    Frame::Hook(FrameStep::Physics, [] { PhysicsWorld::Get().Step(Time::PhysicsDelta()); });
    Frame::Hook(FrameStep::Interpolate, [] { Show(Frame::PhysicsFraction()); });
}

} // namespace engine
