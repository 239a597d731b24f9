#pragma once
#include "Game.h"
#include "engine/core/InvalidData.h"
#include "engine/tasks/Task.h"
#include "rules/records/VaelChunkSnapshot.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/regions/VaelRegionState.h"

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

/// A save that only a newer version of the game understands.
class NewerSave : public InvalidData {
public:
    using InvalidData::InvalidData;
};

/// One saved world on the disk: a folder with "session.vael", which names everything that belongs to the
/// save, the one before it as ".bak", and a file for each chunk whose dust was touched. Whenever the machine
/// stops, the last save that was reported done is there. Opened on a worker; used from the main thread;
/// writes and reads in the background.
class VaelProgressStore {
public:
    using States = std::vector<VaelRegionState>;
    using Saved = std::shared_ptr<const VaelLooseDustSnapshot>;

    /// The world that the folder must hold.
    struct World {
        std::string identity; ///< of the settings that made it
        std::string settingsJson;
        int32_t seed = 0;
        int regions = 0;
    };
    /// Shrinks a chunk's state before it is written. Called on workers.
    using Compact = std::function<void(VaelChunkSnapshot&, const States&)>;

    /// Opens a world's folder, or makes it, once `LastSaves` has ended. Throws `FolderInUse` when another
    /// game plays it, `NewerSave`, `InvalidData` when nobody can read the save, and `FileError` when the disk
    /// refuses: nothing is written over it.
    VaelProgressStore(const std::string& folder, World world, Compact compact = {});
    ~VaelProgressStore();

    /// Ends when all stores that were let go have written their last save: before folders are opened again or
    /// deleted, and before the program ends.
    static Task<void> LastSaves();
    static void FinishAll() { LastSaves().Wait(); }

    /// What the store found when it opened; never changes.
    const States& FoundStates() const;
    const Saved& Found() const;
    bool IsNew() const;                   ///< there was no save
    const std::string& Recovered() const; ///< why it isn't the last save, or not all of it; mostly empty

    /// The chunks of the last save, and the manifest that names them. Their files stay as long as somebody
    /// holds this, however often the world is saved meanwhile.
    struct Table {
        struct Chunk {
            std::string file;
            std::shared_ptr<const CoarseDust> coarse; ///< how it looks from afar
        };
        std::map<int, Chunk> chunks;
        std::vector<uint8_t> manifest; ///< the file's bytes; empty in a new world
    };
    std::shared_ptr<const Table> Current() const;
    /// The folder itself, wherever it is moved. Good as long as somebody holds `Keep`, which also keeps
    /// others from opening it.
    std::string Path() const;
    std::shared_ptr<const void> Keep() const { return folder; }

    /// Reads a chunk's clean state as of the last save asked for; none when it was never saved.
    Task<std::shared_ptr<VaelChunkSnapshot>> ReadChunk(int chunk) const;

    /// Writes the world. Saves that wait for the disk are joined into one. The chunks may be compacted: they
    /// belong to the store until the task has ended. `then` runs on the worker once the save is there; of
    /// joined ones the last one's does.
    Task<void> Save(std::shared_ptr<const States> states,
                    std::vector<std::shared_ptr<VaelChunkSnapshot>> chunks,
                    std::shared_ptr<VaelLooseDustSnapshot> world, std::function<void()> then = nullptr);
    /// Keeps the save as it lies there in a folder of this name beside it, its ground too, unless there is
    /// one already. Before something is changed that players may want back.
    void BackUp(const std::string& name) const;
    /// The last save asked for.
    const Task<void>& Pending() const { return pending; }

private:
    struct Folder;
    std::shared_ptr<Folder> folder; ///< writes own it, too: it outlives the store until they are done
    Task<void> pending = DoneTask();
};
