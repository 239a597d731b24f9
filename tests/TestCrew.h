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
        /// Also says whose turn it is, so don't keep the result while another member acts.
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
    std::function<void(const Message&)> overhears; ///< every message sent from now on

    /// Delivers everything that is waiting, and whatever is sent in the meantime.
    void Deliver();
    /// The same in any order that real connections allow: between two machines messages keep their order,
    /// except those that may be lost; a quarter of these is.
    void DeliverMixed(std::mt19937& random);
    /// Delivers a single message in that order.
    void DeliverOne(std::mt19937& random);
    /// Delivers only what one member has sent; the answers wait.
    void DeliverFrom(const Member& member);
    /// Spoils one byte of a waiting message.
    void Damage(std::mt19937& random);
    /// Steps all worlds at thirty frames a second, and delivers their messages.
    void Play(double seconds);

    /// Cuts the connection between two machines: whatever is on its way is lost. `Connect` restores it.
    void Break(Member& one, Member& other);
    void Connect(Member& one, Member& other);

private:
    std::vector<Member*> All() { return {&host, &guest, &other}; }
    void Bring(size_t message);
};
