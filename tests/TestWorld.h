#pragma once
#include "GameParts.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "services/crew/PlayerId.h"
#include "world/VaelWorld.h"

struct VaelLooseDustSnapshot;

/// A world without ground, made in microseconds and destroyed with the test.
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

/// Writes a world's state as into a save file, and returns what is read back from it.
VaelLooseDustSnapshot SavedAndRead(VaelWorld& world);
/// Puts dust into the container of the tool that a player is holding.
void Fill(VaelWorld& world, PlayerId player, double kilograms);
