#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "services/crew/PlayerId.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

/// The crew before and beside the shift: who belongs to it, who is ready, who may join. Its code brings
/// friends in. Every refusal becomes the status line, which the menus show. Main thread only.
class VaelLobby {
public:
    static constexpr int MaxCrew = 16;

    enum class Privacy : int32_t { CodeOnly = 0, Public = 1, Closed = 2 };

    struct Member {
        uint64_t id = 0;
        std::string name;
        std::string look; ///< an encoded `VaelAstronautLook`; may be empty
        bool ready = false, host = false, local = false;
    };
    /// A crew that a search found.
    struct Listing {
        uint64_t id = 0;
        std::string name, version;
        int members = 0, capacity = 0;
        bool isFriend = false, compatible = false, onShift = false;
    };

    // The crew that this player belongs to
    static bool InLobby();
    static const std::string& Code(); ///< empty outside of a crew
    static const std::string& CrewName();
    static bool IsHost();
    static bool ShiftStarted();
    static Privacy CurrentPrivacy();
    static std::span<const Member> Members(); ///< the host first
    static uint64_t HostId();                 ///< 0 outside of a crew
    static bool IsMember(uint64_t id);
    static int LocalMemberIndex(); ///< their place among the members, the same on all machines; 0 when alone
    static bool AllReady();
    static bool LocalReady();
    // Names stand within texts with tags; they have none of their own
    static std::string PlayerName(uint64_t id);     ///< "Crewmate" when nobody knows it
    static std::string PlayerName(PlayerId player); ///< "You", or as the crew knows them, or "A crewmate"
    static std::string KnownName(PlayerId player);  ///< empty when the crew doesn't know the player

    // What the menus ask for; `Changed` and the status line tell the outcome
    static void Create(Privacy privacy, int capacity);
    static void Join(std::string_view code);
    static void Join(uint64_t listing);
    static void Leave();
    static void SetReady(bool ready);
    static void ShareName();                      ///< after a change
    static void ShareLook(std::string_view look); ///< an encoded `VaelAstronautLook`
    static void SetPrivacy(Privacy privacy);      ///< by the host
    static void StartShift();                     ///< by the host
    static void EnterShift();                     ///< into the host's running one
    static void InviteFriends();                  ///< copies the crew's code
    static void Search();                         ///< for public crews
    static std::span<const Listing> Listings();

    static void Step(); ///< each frame, while online: gives up what gets no answer
    static bool Busy(); ///< creating, joining or searching
    static bool Searching();
    static void ReportError(std::string_view text); ///< as the status
    static const std::string& Status();
    static bool StatusIsError();
    static void ForgetError(); ///< once the player has read it, or plays on without the crew

    /// For a guest: the host plays, and they may follow.
    static Event<>& ShiftBegins();
    /// Raised when the crew, the listings or the status change.
    static Event<>& Changed();
    static void ResetState();
};
