#pragma once
#include "services/crew/Machine.h"
#include "services/crew/PlayerId.h"
#include "world/VaelWorld.h"

#include <deque>
#include <functional>
#include <random>
#include <vector>

/// A host and two guests in one program, each with a world without ground. What is called through
/// `crew.guest->` happens on the guest's computer. The messages that it causes wait until they are delivered.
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
        /// Also makes this member's services the current ones, so don't keep the result while another member
        /// acts.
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
    std::deque<Message> waiting; ///< messages under way, which tests may remove, repeat or delay
    std::function<void(const Message&)> overhears; ///< is called with every message that is sent

    /// Delivers everything that is waiting, and whatever is sent in the meantime.
    void Deliver();
    /// Like `Deliver`, but in a random order that real connections allow. Between two computers, messages
    /// keep their order, except those that may be lost. A quarter of these is lost.
    void DeliverMixed(std::mt19937& random);
    /// Delivers or loses a single message, chosen as by `DeliverMixed`.
    void DeliverOne(std::mt19937& random);
    /// Delivers only what one member has sent; the answers wait.
    void DeliverFrom(const Member& member);
    /// Changes one byte of a waiting message.
    void Damage(std::mt19937& random);
    /// Steps all worlds at 30 frames per second, and delivers their messages.
    void Play(double seconds);

    /// Cuts the connection between two computers: whatever is under way between them is lost. `Connect`
    /// restores it.
    void Break(Member& one, Member& other);
    void Connect(Member& one, Member& other);

private:
    std::vector<Member*> All() { return {&host, &guest, &other}; }
    void Bring(size_t message);
};
