#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/tasks/Task.h"
#include "world/Topic.h"
#include "world/save/LiveFile.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

class VaelProgressStore;
class VaelRegions;
class VaelWorld;
struct VaelLooseDustSnapshot;

/// Saving the world: what is written, and when. Without a store the world plays on and saves nothing. Owned
/// by the world; main thread only.
class WorldProgress : public Topic {
public:
    explicit WorldProgress(VaelWorld& world);
    ~WorldProgress();

    /// Something changed that the next autosave must write.
    void MarkDirty() { dirty = true; }
    bool Dirty() const { return dirty; }
    /// Has the world saved within this many seconds.
    void SaveWithin(double seconds);
    /// Has the world saved at the end of this frame, or a few seconds after the last save: many actions ask
    /// for it, and one save follows.
    void Save();
    /// Takes a save now, all strokes cleaned, and shows it to the player. The task ends when it is on disk.
    Task<void> Save(bool completeStrokes);
    /// The save that runs, or the last one.
    const Task<void>& PendingSave() const { return pendingSave; }
    /// False while the last save has failed: what is saved and worth money must stay as it is until one
    /// works. When a player is refused for that, say "Save unavailable" and what waits.
    bool MayChange() const { return !pendingSave.Failed(); }
    /// Whether a save has been waiting for the disk for long.
    bool Late() const;
    /// Saves the world with all its dust back on the ground, and keeps a copy of the save as it was. Nothing
    /// more is saved then, so that the old ground doesn't come back: it must be loaded anew.
    Task<void> SaveUntouched();
    bool Resting() const { return resting; } ///< after `SaveUntouched`
    Event<const Task<void>&> SaveShown;      ///< a save that the player should see

    double PlaySeconds() const { return playSeconds; }
    void RaisePlaySeconds(double seconds);
    /// Whether the film that ends the game was seen here. Only worlds that the menu lists remember it.
    bool FilmSeen() const { return filmSeen; }
    void MarkFilmSeen() { filmSeen = true; } ///< the next save keeps it
    /// Whether this world had no save when it started.
    bool FreshSave() const { return fresh; }

    // For the ground's start
    /// Opens what is saved of this world; none where nothing is saved.
    Task<std::shared_ptr<VaelProgressStore>> Open(std::shared_ptr<const VaelRegions> regions) const;
    /// Takes the opened save over into the world, with the region grid that it was opened for. What it throws
    /// tells the player why that can't be.
    void Begin(const Task<std::shared_ptr<VaelProgressStore>>& opening,
               std::shared_ptr<const VaelRegions> regions);
    /// Shows the saved dust of all chunks from afar, once they are there.
    void ShowSavedChunks();
    /// None where nothing is saved.
    const std::shared_ptr<VaelProgressStore>& Store() const { return store; }

    void Step() override;
    /// After the last topic's step: the save that somebody asked for.
    void TakeWantedSave();
    /// The last save, at the world's end.
    void Release();

private:
    void TakeOver(std::shared_ptr<const VaelRegions> regions);
    void Take();
    void Show();
    void SaveLast();
    std::function<void()> NoteForMenu() const; ///< what the menu says of a world, once its save is there
    std::shared_ptr<VaelLooseDustSnapshot> FreeRecord();
    void WarmRecords();

    VaelWorld& world;
    std::shared_ptr<VaelProgressStore> store;
    Task<void> pendingSave = DoneTask();
    Task<void> watched = DoneTask(); ///< the oldest save that isn't written, and since when
    double watchedSince = 0;         ///< unscaled time
    LiveFile live;
    bool restored = false; ///< all of the save is in the world: only then it may be written over
    bool dirty = false, wanted = false, showNext = false, fresh = false, reported = false;
    bool resting = false, filmSeen = true;
    int slot = 0; ///< whose menu entry tells of this world; 0: none does
    double playSeconds = 0;
    double nextSave = 0, nextWanted = 0, nextShown = 0;          ///< unscaled time
    std::vector<std::shared_ptr<VaelLooseDustSnapshot>> records; ///< used again: new memory is what costs
};
