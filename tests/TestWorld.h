#pragma once
#include "GameParts.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "world/VaelWorld.h"

/// A world without ground, made in microseconds and gone with the test.
class TestWorld {
public:
    explicit TestWorld(VaelSettings settings = {}) {
        Scenes::UnloadAll(); // another test's game would be in the way
        Frame::SetOrder(GameFrameOrder());
        world = &SceneObject::CreateInactive("world").Add<VaelWorld>(std::move(settings));
    }
    ~TestWorld() { Scenes::UnloadAll(); }

    VaelWorld* operator->() const { return world; }
    VaelWorld& operator*() const { return *world; }

private:
    VaelWorld* world;
};
