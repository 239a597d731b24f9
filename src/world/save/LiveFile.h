#pragma once
#include "Game.h"
#include "engine/tasks/Task.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class VaelProgressStore;
class VaelWorld;

/// "live.vael", a small file beside a world's save: where its players and vehicles are, and how long it has
/// been played. They move all the time, so it is written far more often than the world. Owned by the world's
/// progress; main thread only.
class LiveFile {
public:
    explicit LiveFile(VaelWorld& world) : world(world) {}

    /// Loads what the folder's file holds into the world, if it belongs to this world.
    void Read(const VaelProgressStore& store, const std::string& worldIdentity);
    void Step();
    /// Writes the file. Without `now`, only if something has moved, or after a longer time.
    void Write(bool now = true);
    /// Writes the file a last time, but doesn't wait long for a slow disk.
    void Finish();

private:
    std::vector<uint8_t> Places() const;

    VaelWorld& world;
    std::string path, identity; ///< nothing is written while `path` is empty
    std::shared_ptr<const void> folder;
    std::vector<uint8_t> written;
    Task<void> write = DoneTask();
    double nextLook = 0, nextWrite = 0; ///< unscaled time
};
