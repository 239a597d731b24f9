#pragma once
#include "Game.h"
#include "engine/network/PeerNetwork.h"

#include <deque>
#include <functional>
#include <map>

/// What crewmates have said and this machine's world hasn't heard yet. It hears them in turn, each for a
/// share of the time: nobody's many or slow words hold up what the others say and do.
class CrewHearing {
public:
    using Word = PeerNetwork::Message;

    /// False when its sender has said more than anybody can hear; then nothing of them is left.
    bool Add(Word word);
    /// Only the newest of a kind counts: older ones go.
    void DropOlder(const Word& than);
    void Clear() { said.clear(); }

    /// Each crewmate is heard, then all once more until the time is over.
    void Hear(double milliseconds, const std::function<void(const Word&)>& hears);

private:
    struct Waiting {
        std::deque<Word> words;
        size_t bytes = 0;
    };
    std::map<uint64_t, Waiting> said; ///< by the crewmate's machine
};
