#pragma once
#include "Game.h"
#include "engine/scene/Component.h"
#include "rules/settings/VaelSettings.h"
#include "services/crew/VaelCrew.h"

#include <memory>

struct VaelLooseDustSnapshot;
#define TOPIC(Type, name) class Type;
#include "world/Topics.inc"

/// The one world of the game scene. It owns all world state, one topic to a class; everything that changes
/// the world goes through their operations, on the main thread. Making it makes no ground: `ground.Start()`
/// does.
class VaelWorld final : public Component {
    COMPONENT(VaelWorld);

    explicit VaelWorld(VaelSettings settings = {});
    ~VaelWorld() override;

    /// Everything that was tuned; never changes while the world lives.
    const VaelSettings settings;

private:
    struct Topics;
    std::unique_ptr<Topics> topics;

public:
    // The topics, as `world.money`. Each is declared in its own folder; include only those you use.
#define TOPIC(Type, name) Type& name;
#include "world/Topics.inc"

    /// Gives all topics their part of a save, or of an empty one, and lets them set up what stands in every
    /// world. Called once, by the ground's start.
    void Restore(const VaelLooseDustSnapshot& saved);
    /// Writes what is saved of all topics but the dust, and reuses the record's memory.
    void Snapshot(VaelLooseDustSnapshot& saved);

    /// One frame of all topics, with or without ground.
    void Step();
    void Update();

protected:
    void OnStart() override;
    void OnDestroyed() override;
};
