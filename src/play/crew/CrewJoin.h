#pragma once
#include "Game.h"
#include "engine/tasks/Task.h"
#include "services/session/IPrelude.h"
#include "world/save/CrewWorldCopy.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

/// Brings a guest into their host's world: requests a copy, collects its pieces behind the loading screen,
/// and gives up with a reason if nothing arrives. The cleaned ground follows later. Made and stepped by the
/// crew session.
class CrewJoin final : public IPrelude {
public:
    explicit CrewJoin(uint64_t host);

    float Progress() const override { return progress; }
    bool Ready() const override { return ready; }
    bool Failed() const override { return failed; }
    std::string Caption() const override;
    /// True while the player must first sign a contract in the menu, because the host's world has none of
    /// theirs.
    bool Aside() const override;
    void Cancel() override;

    /// Call it in each frame, once its loading screen shows.
    void Step(double now);
    /// Handles a message that the host has sent on the `Transfer` channel.
    void Hear(std::span<const uint8_t> message, double now);

    /// Call it once the previous scene has gone: from now on the player is a guest in the host's world.
    void Enter();

    const uint64_t host;
    /// Why it failed, translated; may be empty.
    const std::string& Reason() const { return reason; }

    /// The host's answer to a request once its world is ready. The pieces of the world follow it.
    struct Offer {
        bool hasSigned = false; ///< the host's world has a contract of this guest
        int32_t idBlock = 0, bytes = 0;
        template <class V> void Visit(V& v) { v(hasSigned, idBlock, bytes); }
    };
    /// The first byte of every message on the `Transfer` channel.
    enum class Word : uint8_t { Request = 20, Piece = 21, Unavailable = 22, Offer = 25, Ground = 58, Wanted };
    static constexpr size_t PieceBytes = 64 << 10;

private:
    void Fail(std::string why);
    void StartOver(double now);

    float progress = 0;
    bool ready = false, failed = false;
    std::string reason;
    uint64_t line = 0; ///< number of the connection to the host
    double startedAt = -1, heardAt = 0, unavailableSince = -1, nextRequest = 0;
    Offer offer;
    std::vector<uint8_t> world;
    Task<std::shared_ptr<const CrewWorldCopy>> unpacking;
};
