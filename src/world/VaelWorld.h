#pragma once
#include "Game.h"
#include "engine/scene/Component.h"
#include "world/settings/VaelSettings.h"

#include <memory>

class WorldGround;
class WorldSections;
class WorldStrokes;
class WorldDust;
class WorldDustView;
class WorldProgress;
class WorldMoney;
class WorldUpgrades;
class WorldInventories;
class WorldScores;
class WorldStations;
class WorldLandmarks;
class WorldCrew;

/// The one world of the game scene. It owns all world state, one topic to a class; everything that changes
/// the world goes through their operations, on the main thread. Making it makes no ground: `ground.Start()`
/// does.
class VaelWorld final : public Component {
    COMPONENT(VaelWorld);

    /// The id of the host's own player, and of a player without a crew.
    static constexpr std::string_view LocalPlayer = "local";

    explicit VaelWorld(VaelSettings settings = {});
    ~VaelWorld() override;

    /// Everything that was tuned; never changes while the world lives.
    const VaelSettings settings;

private:
    struct Topics;
    std::unique_ptr<Topics> topics;

public:
    // Each topic is declared in its own folder; include only those you use.
    WorldGround& ground;     // world/ground/     terrain sampler, chunks, near and far detail, observers
    WorldSections& sections; // dust/sections/    the regions' states and what completes them
    WorldStrokes& strokes;   // dust/strokes/     waiting cleaning strokes and what they collect
    WorldDust& dust;         // dust/masks/       clean masks: how much dust is left where
    WorldDustView& dustView; // dust/view/        dust banks, sheet, clumps, prints
    WorldProgress& progress; // save/             saving, autosave, live places
    WorldMoney& money;       // economy/          the crew's one balance and what pays into it
    WorldUpgrades& upgrades; // economy/          prices, levels and effects
    WorldInventories& inventories; // tools/inventory/  loadouts, containers, who carries how much
    WorldScores& scores;           // player/scores/    what each player cleaned, walked, completed
    WorldStations& stations;       // capsules/stations/ the collector and its copies
    WorldLandmarks& landmarks;     // map/              raised flags and sites
    WorldCrew& crew; // crew/records/     what differs from the host, records to and from crewmates

    void Update();

protected:
    void OnStart() override;
    void OnDestroyed() override;
};
