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

/// One saved world on the disk: a folder with the manifest "session.vael", the manifest before it as ".bak",
/// and a file for each chunk whose dust was touched. The manifest holds the world's records and names the
/// chunk files. Even if the computer stops suddenly, the last save that was reported as done is kept. Opened
/// on a worker; used from the main thread; writes and reads in the background.
class VaelProgressStore {
public:
    using States = std::vector<VaelRegionState>;
    using Saved = std::shared_ptr<const VaelLooseDustSnapshot>;

    /// The world that the folder must hold.
    struct World {
        std::string identity; ///< hash of the settings that made it
        std::string settingsJson;
        int32_t seed = 0;
        int regions = 0;
    };
    /// Shrinks a chunk's state before it is written. Called on workers.
    using Compact = std::function<void(VaelChunkSnapshot&, const States&)>;

    /// Opens a world's folder, or creates it. Only call this after `LastSaves` has ended. Throws
    /// `FolderInUse` if another game is playing the world, `NewerSave`, `InvalidData` if the save is
    /// unreadable, and `FileError` if the disk fails. The files then stay as they are.
    VaelProgressStore(const std::string& folder, World world, Compact compact = {});
    ~VaelProgressStore();

    /// Ends when all closed stores have written their last save. Wait for it before a folder is opened again
    /// or deleted, and before the program ends.
    static Task<void> LastSaves();
    static void FinishAll() { LastSaves().Wait(); }

    /// What the store found when it opened; never changes.
    const States& FoundStates() const;
    const Saved& Found() const;
    bool IsNew() const;                   ///< there was no save
    const std::string& Recovered() const; ///< why `Found` isn't the whole last save; normally empty

    /// The chunks of the last save, and the manifest that names them. As long as somebody holds a table, its
    /// files aren't deleted, however often the world is saved meanwhile.
    struct Table {
        struct Chunk {
            std::string file;
            std::shared_ptr<const CoarseDust> coarse; ///< how it looks from afar
        };
        std::map<int, Chunk> chunks;
        std::vector<uint8_t> manifest; ///< the file's bytes; empty in a new world
    };
    std::shared_ptr<const Table> Current() const;
    /// A path to the folder that stays right even if the folder is moved. It is valid as long as the caller
    /// holds `Keep`, which also prevents other games from opening the folder.
    std::string Path() const;
    std::shared_ptr<const void> Keep() const { return folder; }

    /// Reads what was cleaned of a chunk, as of the last call of `Save` that doesn't fail; null if the chunk
    /// was never saved.
    Task<std::shared_ptr<VaelChunkSnapshot>> ReadChunk(int chunk) const;

    /// Writes the world. Calls that wait for the disk are joined into one save. The store may compact the
    /// chunks, so nobody else may use them until the task has ended. `then` runs on the worker after the
    /// save; of joined calls, only the last `then` does.
    Task<void> Save(std::shared_ptr<const States> states,
                    std::vector<std::shared_ptr<VaelChunkSnapshot>> chunks,
                    std::shared_ptr<VaelLooseDustSnapshot> world, std::function<void()> then = nullptr);
    /// Copies the present save, with its ground, into a sub-folder of this name, unless that exists. Call
    /// this before a change that players may want to undo.
    void BackUp(const std::string& name) const;
    /// The task of the last call of `Save`.
    const Task<void>& Pending() const { return pending; }

private:
    struct Folder;
    std::shared_ptr<Folder> folder; ///< also held by writes, so it outlives the store until they have ended
    Task<void> pending = DoneTask();
};
