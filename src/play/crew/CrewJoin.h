#pragma once
#include "Game.h"
#include "engine/tasks/Task.h"
#include "services/session/IPrelude.h"
#include "world/save/CrewWorldCopy.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

/// A guest's way into their host's world: asks for it, gathers its pieces behind the loading screen, and
/// gives up with a reason when nothing comes. The cleaned ground follows later. Made and stepped by the crew
/// session.
class CrewJoin final : public IPrelude {
public:
    explicit CrewJoin(uint64_t host);

    float Progress() const override { return progress; }
    bool Ready() const override { return ready; }
    bool Failed() const override { return failed; }
    std::string Caption() const override;
    /// The host's world has no contract of this player, who hasn't signed one yet.
    bool Aside() const override;
    void Cancel() override;

    /// Call it in each frame, once its loading screen shows.
    void Step(double now);
    /// What the host sends on the transfer's channel.
    void Hear(std::span<const uint8_t> message, double now);

    /// Call it once the player's last scene has gone: from now on they are a guest in the host's world.
    void Enter();

    const uint64_t host;
    /// Why it failed, translated; may be empty.
    const std::string& Reason() const { return reason; }

    /// A host's answers.
    struct Offer {
        bool hasSigned = false; ///< the host's world has a contract of this guest
        int32_t idBlock = 0, bytes = 0;
        template <class V> void Visit(V& v) { v(hasSigned, idBlock, bytes); }
    };
    enum class Word : uint8_t { Request = 20, Piece = 21, Unavailable = 22, Offer = 25, Ground = 58, Wanted };
    static constexpr size_t PieceBytes = 64 << 10;

private:
    void Fail(std::string why);
    void StartOver(double now);

    float progress = 0;
    bool ready = false, failed = false;
    std::string reason;
    uint64_t line = 0; ///< the connection to the host by which the offer came
    double startedAt = -1, heardAt = 0, unavailableSince = -1, nextRequest = 0;
    Offer offer;
    std::vector<uint8_t> world;
    Task<std::shared_ptr<const CrewWorldCopy>> unpacking;
};
