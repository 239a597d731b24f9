#pragma once
#include "Game.h"
#include "dust/strokes/CrewStroke.h"
#include "engine/core/Event.h"

#include <functional>
#include <string>

class VaelWorld;

/// A cleaning stroke as tools, vehicles and robots hand it in. Points are in the scene's world space.
struct ToolStroke {
    int source = 0;        ///< strokes of one source that continue each other are joined
    CrewStroke shape;      ///< with points in world space
    std::string inventory; ///< the player whose container takes the dust
    std::string storage;   ///< a vehicle's or robot's storage that takes it instead; may be empty
    std::string credit;    ///< the player who is credited with sections instead of the inventory's; may be empty
    std::function<void(int cells, double kilograms)> cleaned; ///< once it was worked off; may be none
};

/// The cleaning strokes that wait, and cleaning them: what they take from the ground goes into containers, to the gram.
/// Owned by the world; main thread only.
class WorldStrokes {
public:
    explicit WorldStrokes(VaelWorld& world);
    ~WorldStrokes();

    /// False when it is refused; then nothing is cleaned and `cleaned` is never called.
    bool Queue(const ToolStroke& stroke);
    /// Cleans waiting strokes within the frame's budget, or all of them.
    void Process(bool all);

    int Waiting() const;
    /// Kilograms that the last stroke collected.
    double LastCollected() const { return lastCollected; }

    /// A stroke of the local player was queued; points relative to the world's centre.
    Event<const CrewStroke&> LocalStroke;

private:
    VaelWorld& world;
    double lastCollected = 0;
};
