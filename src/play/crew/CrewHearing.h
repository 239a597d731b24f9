#pragma once
#include "Game.h"
#include "engine/network/PeerNetwork.h"

#include <deque>
#include <functional>
#include <map>

/// Keeps crewmates' messages until this computer's world handles them. Each crewmate gets a share of the time
/// in turn, so that many or slow messages from one don't hold up the others.
class CrewHearing {
public:
    using Word = PeerNetwork::Message;

    /// False if too many bytes are waiting from this sender: then all their messages are dropped.
    bool Add(Word word);
    /// Drops all waiting messages of the same kind and sender as `than`. Call it before `Add`, for kinds of
    /// which only the newest message counts.
    void DropOlder(const Word& than);
    void Clear() { said.clear(); }

    /// Passes waiting messages to `hears`, some from each crewmate in turn. Begins no new round once the time
    /// is over.
    void Hear(double milliseconds, const std::function<void(const Word&)>& hears);

private:
    struct Waiting {
        std::deque<Word> words;
        size_t bytes = 0;
    };
    std::map<uint64_t, Waiting> said; ///< by the crewmate's network id
};
