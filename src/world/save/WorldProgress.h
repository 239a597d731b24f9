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

/// Decides when the world is saved, and what is written. A world without a store, such as a guest's, isn't
/// saved. Owned by the world; main thread only.
class WorldProgress : public Topic {
public:
    explicit WorldProgress(VaelWorld& world);
    ~WorldProgress();

    /// Something changed that the next autosave must write.
    void MarkDirty() { dirty = true; }
    bool Dirty() const { return dirty; }
    /// Makes sure that the world is saved within this many seconds.
    void SaveWithin(double seconds);
    /// Saves the world in this or the next frame, or within a few seconds if it has only just been saved.
    /// However often this is called meanwhile, only one save follows.
    void Save();
    /// Saves the world now, and shows that to the player. With `completeStrokes`, all cleaning strokes that
    /// still wait are carried out first. The task ends when the save is on the disk.
    Task<void> Save(bool completeStrokes);
    /// The save that is being written, or the last one.
    const Task<void>& PendingSave() const { return pendingSave; }
    /// False from a failed save until the next one begins. Meanwhile, most of what players want to buy,
    /// build, remove or hand in is refused: then say "Save unavailable", and what has to wait.
    bool MayChange() const { return !pendingSave.Failed(); }
    /// Whether a save has been waiting for the disk for long.
    bool Late() const;
    /// Saves the world with all its dust back on the ground, and keeps a copy of the save before that. Unless
    /// this fails, the world isn't saved any more afterwards, since that would bring back the cleaned ground.
    /// It must be loaded anew.
    Task<void> SaveUntouched();
    bool Resting() const { return resting; } ///< whether `SaveUntouched` has stopped all saving
    Event<const Task<void>&> SaveShown;      ///< a save that the player should see

    double PlaySeconds() const { return playSeconds; }
    void RaisePlaySeconds(double seconds);
    /// Whether the film that ends the game was seen in this world. Always true for worlds that the menu
    /// doesn't list.
    bool FilmSeen() const { return filmSeen; }
    void MarkFilmSeen() { filmSeen = true; } ///< the next save keeps it
    /// Whether the world is saved, and had no save when it started.
    bool FreshSave() const { return fresh; }

    // The save on the disk
    /// Opens this world's save. The result is null if the world isn't saved.
    Task<std::shared_ptr<VaelProgressStore>> Open(std::shared_ptr<const VaelRegions> regions) const;
    /// Fills the world from the opened save or, for a guest, from the copy of the host's world. `regions` is
    /// the grid for which the save was opened. If the save can't be played, the error that this throws tells
    /// the player why.
    void Begin(const Task<std::shared_ptr<VaelProgressStore>>& opening,
               std::shared_ptr<const VaelRegions> regions);
    /// Shows the saved dust of all chunks as it looks from afar. To be called once the chunks exist.
    void ShowSavedChunks();
    /// Null if the world isn't saved.
    const std::shared_ptr<VaelProgressStore>& Store() const { return store; }

    void Step() override;
    /// Takes a save if one is due. Called after the last topic's step.
    void TakeWantedSave();
    /// Takes the last save and closes the store. Called when the world ends.
    void Release();

private:
    void TakeOver(std::shared_ptr<const VaelRegions> regions);
    void Take();
    void Show();
    void SaveLast();
    std::function<void()> NoteForMenu() const; ///< returns what writes the menu's summary after a save
    std::shared_ptr<VaelLooseDustSnapshot> FreeRecord();
    void WarmRecords();

    VaelWorld& world;
    std::shared_ptr<VaelProgressStore> store;
    Task<void> pendingSave = DoneTask();
    Task<void> watched = DoneTask(); ///< the save whose duration `Late` checks
    double watchedSince = 0;         ///< since when it has been checked, in unscaled time
    LiveFile live;
    bool restored = false; ///< the save was loaded completely, so it may be replaced
    bool dirty = false, wanted = false, showNext = false, fresh = false, reported = false;
    bool resting = false, filmSeen = true;
    int slot = 0; ///< the menu's slot for this world; 0 if it has none
    double playSeconds = 0;
    /// Unscaled times: when the next autosave is due, when `Save` may save again, and when an autosave may be
    /// shown again.
    double nextSave = 0, nextWanted = 0, nextShown = 0;
    /// Used again for later saves, since allocating new memory takes long.
    std::vector<std::shared_ptr<VaelLooseDustSnapshot>> records;
};
