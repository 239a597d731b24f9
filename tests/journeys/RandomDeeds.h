#pragma once
#include "journeys/deeds/DeedPlayer.h"

#include <deque>
#include <map>
#include <set>
#include <string>

/// Lets this program's player do all kinds of things, one after the other, and looks round after every few:
/// see `deeds/Deeds.h` and `Eyes`.
///
/// Each deed has random numbers of its own, so that a fault can be narrowed down: with
/// VAEL_PLAY_ONLY=12,15,40 only these deeds are done.
class RandomDeeds : public DeedPlayer {
public:
    RandomDeeds(TestGame& game, unsigned seed);

    /// Finishes the sections at the site, so that players can build there.
    void FinishSite();
    void Act(); ///< does one deed
    /// Builds and removes things from one frame to the next, when a world has only just been loaded.
    void Hurry();

    bool looks = true; ///< set to false where a broken game may spoil what can be seen
    const char* last = "nothing";
    /// The game's seed, and the last dozen deeds with their numbers.
    std::string Story() const;
    std::string Done() const; ///< how often each deed was done, and what there is now

private:
    const unsigned seed;
    std::set<int> only; ///< the numbers of the deeds to do; empty: all
    int number = 0;
    std::deque<std::string> story;
    std::map<std::string, int> done;
};
