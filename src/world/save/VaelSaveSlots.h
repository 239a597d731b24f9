#pragma once
#include "Game.h"

#include <cstdint>
#include <optional>
#include <string>

/// The five worlds that a player may keep: where they lie, which of them is played, and what the menu says of
/// each. Main thread only.
class VaelSaveSlots {
public:
    static constexpr int Count = 5; ///< numbered from 1

    /// What the last save left for the menu.
    struct Summary {
        int64_t lastPlayedTicks = 0; ///< UTC, in ticks of 100 ns since the start of year 1
        double dollars = 0;
        int regions = 0; ///< finished ones
        double playSeconds = 0;
        bool filmSeen = false; ///< the one that ends the game

        template <class V> void Visit(V& v) {
            v("lastPlayedTicks", lastPlayedTicks);
            v("dollars", dollars);
            v("regions", regions);
            v("playSeconds", playSeconds);
            v("filmSeen", filmSeen);
        }
        bool Sound() const;
    };

    static std::string Folder(); ///< of all saves
    static std::string SlotFolder(int slot);
    /// Where a world of the active slot keeps its files.
    static std::string Root(const std::string& worldIdentity);
    /// The next world is the one in this folder, whichever slot is active, and no menu learns of it; with an
    /// empty name the slots' again.
    static void PlayElsewhere(std::string worldFolder);
    static bool Elsewhere();

    static int Active();
    static void SetActive(int slot);
    static bool Used(int slot);
    static std::optional<Summary> Read(int slot); ///< none: there is none, or nobody can read it
    static std::optional<Summary> Find(int slot); ///< the same, but throws FileError when the disk refuses
    /// Notes a save of a slot, from any thread; time played is never lost. A failure is logged: the save
    /// itself is done.
    static void Record(int slot, Summary save);
    /// Waits for saves that are still being written. Throws `FileError`, also when another game plays one of
    /// its worlds: then nothing is deleted.
    static void Delete(int slot);

    static void ResetState();

private:
    static void Migrate();
};
