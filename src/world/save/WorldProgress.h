#pragma once
#include "Game.h"
#include "engine/tasks/Task.h"

class VaelWorld;

/// Saving the world: what changed, when it is written, and where players stood. Without a store the world
/// plays on and saves nothing. Owned by the world; main thread only.
class WorldProgress {
public:
    explicit WorldProgress(VaelWorld& world);

    /// Something changed that the next autosave must write.
    void MarkDirty() { dirty = true; }
    bool Dirty() const { return dirty; }
    /// Writes the world in the background; the task ends when it is on disk.
    Task<void> Save(bool completeStrokes = false);
    /// Has the world saved within so many seconds.
    void SaveWithin(double seconds) { MarkDirty(); }
    /// The save that runs, or the last one.
    const Task<void>& PendingSave() const { return pendingSave; }
    /// The autosave when it is due, and the places of players.
    void Step();
    /// The last save, at the world's end.
    void Release();

    double PlaySeconds() const { return playSeconds; }

private:
    VaelWorld& world;
    Task<void> pendingSave = DoneTask();
    bool dirty = false;
    double playSeconds = 0;
};
