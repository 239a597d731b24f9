#pragma once
#include "services/crew/Machine.h"
#include "services/crew/PlayerId.h"
#include "world/VaelWorld.h"

#include <deque>
#include <functional>
#include <random>
#include <vector>

/// A host and two guests in one program, each with a world without ground. What is done at `crew.guest->`
/// happens at the guest's machine; what they tell each other waits until `Deliver`.
///
///     crew.guest->money.PayTrick(crew.guest.id, 5);
///     crew.Deliver();
class TestCrew {
public:
    explicit TestCrew(const VaelSettings& settings = {});
    ~TestCrew();

    struct Member {
        PlayerId id;
        Machine machine;
        /// Says whose turn it is: don't keep what it gives while another acts.
        VaelWorld* operator->() const;
        VaelWorld& operator*() const { return *operator->(); }

    private:
        friend TestCrew;
        int turn = 0;
        VaelWorld* world = nullptr;
    };
    Member host, guest, other;

    struct Message {
        Machine from, to;
        std::vector<uint8_t> bytes;
        bool mayBeLost = false;
    };
    std::deque<Message> waiting;                   ///< lose, repeat or hold back what you like
    std::function<void(const Message&)> overhears; ///< all that is said from now on

    /// Brings everything that waits, also what is said meanwhile.
    void Deliver();
    /// The same in any order that real lines allow: between two machines messages keep theirs, but for those
    /// that may be lost; a quarter of these is.
    void DeliverMixed(std::mt19937& random);
    /// Brings one message of that order.
    void DeliverOne(std::mt19937& random);
    /// Brings only what one member has said; the answers wait.
    void DeliverFrom(const Member& member);
    /// Spoils one byte of one message that waits.
    void Damage(std::mt19937& random);
    /// Steps all worlds, thirty frames a second, and brings what they say.
    void Play(double seconds);

    /// Ends the line between two machines: what is on its way is lost. `Connect` makes it again.
    void Break(Member& one, Member& other);
    void Connect(Member& one, Member& other);

private:
    std::vector<Member*> All() { return {&host, &guest, &other}; }
    void Bring(size_t message);
};
