#pragma once
#include "Game.h"

#include <cstdint>
#include <optional>
#include <string>

/// The five slots in which players keep their worlds: their folders, which of them is played, and what the
/// menu shows about each. Main thread only, except for `Record`.
class VaelSaveSlots {
public:
    static constexpr int Count = 5; ///< numbered from 1

    /// What is noted about a world at its last save, mostly for the menu.
    struct Summary {
        int64_t lastPlayedTicks = 0; ///< UTC, in ticks of 100 ns since the start of year 1
        double dollars = 0;
        int regions = 0; ///< finished ones
        double playSeconds = 0;
        bool filmSeen = false; ///< whether the film that ends the game was seen

        template <class V> void Visit(V& v) {
            v("lastPlayedTicks", lastPlayedTicks);
            v("dollars", dollars);
            v("regions", regions);
            v("playSeconds", playSeconds);
            v("filmSeen", filmSeen);
        }
        bool Sound() const;
    };

    static std::string Folder(); ///< contains the slots' folders
    static std::string SlotFolder(int slot);
    /// Returns the folder for a world's files: in the active slot, or the one set by `PlayElsewhere`. The
    /// identity is a hash of the settings that made the world, so a slot can hold several worlds.
    static std::string Root(const std::string& worldIdentity);
    /// From now on, worlds start from this folder instead of the active slot, and without an entry in the
    /// menu. An empty name returns to the slots.
    static void PlayElsewhere(std::string worldFolder);
    static bool Elsewhere();

    static int Active();
    static void SetActive(int slot);
    static bool Used(int slot);
    static std::optional<Summary> Read(int slot); ///< none if there is no readable summary
    static std::optional<Summary> Find(int slot); ///< the same, but throws `FileError` if the disk fails
    /// Stores the summary of a slot that was saved. Any thread may call this. The time played never gets
    /// less. A failure is only logged, since the world itself is saved.
    static void Record(int slot, Summary save);
    /// Deletes a slot, after waiting for saves that are still being written. Throws `FileError` if that
    /// fails. If another game is playing one of the slot's worlds, nothing is deleted.
    static void Delete(int slot);

    static void ResetState();

private:
    static void Migrate();
};
