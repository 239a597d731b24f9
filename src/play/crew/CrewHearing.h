#pragma once
#include "Game.h"
#include "engine/network/PeerNetwork.h"

#include <deque>
#include <functional>
#include <map>

/// Messages from crewmates that this machine's world hasn't heard yet. It hears them in turn, each crewmate
/// for a share of the time, so that nobody's many or slow messages hold up the others.
class CrewHearing {
public:
    using Word = PeerNetwork::Message;

    /// False when the sender has sent more than anybody can hear; then all that waits from them is dropped.
    bool Add(Word word);
    /// Drops older messages of the same kind: only the newest counts.
    void DropOlder(const Word& than);
    void Clear() { said.clear(); }

    /// Hears each crewmate for a while, then all of them again, until the time is over.
    void Hear(double milliseconds, const std::function<void(const Word&)>& hears);

private:
    struct Waiting {
        std::deque<Word> words;
        size_t bytes = 0;
    };
    std::map<uint64_t, Waiting> said; ///< by the crewmate's machine
};
