#pragma once
#include "Game.h"
#include "engine/scene/Component.h"
#include "rules/settings/VaelSettings.h"
#include "services/crew/VaelCrew.h"

#include <memory>

struct VaelLooseDustSnapshot;
#define TOPIC(Type, name) class Type;
#include "world/Topics.inc"

/// The one world of the game scene. It owns all world state, with a class for each topic. Everything that
/// changes the world calls a topic's operations, on the main thread. The constructor makes no ground:
/// `ground.Start()` does.
class VaelWorld final : public Component {
    COMPONENT(VaelWorld);

    explicit VaelWorld(VaelSettings settings = {});
    ~VaelWorld() override;

    /// The values that shape and tune this world. They don't change while it exists.
    const VaelSettings settings;

private:
    struct Topics;
    std::unique_ptr<Topics> topics;

public:
    // The topics, as `world.money`. Each has its own header; include only those you use.
#define TOPIC(Type, name) Type& name;
#include "world/Topics.inc"

    /// Restores all topics from a save or, for a guest, from the copy of the world that the host sent, and
    /// then calls their `SetUp`. For a new world, `saved` is empty. Called when the ground starts.
    void Restore(const VaelLooseDustSnapshot& saved);
    /// Fills `saved` from all topics, and reuses its memory. The dust on the ground and the regions' states
    /// are saved separately.
    void Snapshot(VaelLooseDustSnapshot& saved);

    /// Steps all topics by one frame. `Update` does so once the ground is ready.
    void Step();
    void Update();

protected:
    void OnStart() override;
    void OnDestroyed() override;
};
