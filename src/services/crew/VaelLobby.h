#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "services/crew/PlayerId.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

/// The crew outside of the running game: who belongs to it, who is ready, who may join. Friends join with its
/// code. The menus show the status line, which also reports refusals. Main thread only.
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
    /// A crew found by a search.
    struct Listing {
        uint64_t id = 0;
        std::string name, version;
        int members = 0, capacity = 0;
        bool isFriend = false, compatible = false, onShift = false;
    };

    // The crew that this player belongs to
    static bool InLobby();
    static const std::string& Code(); ///< empty without a crew
    static const std::string& CrewName();
    static bool IsHost();
    static bool ShiftStarted();
    static Privacy CurrentPrivacy();
    static std::span<const Member> Members(); ///< the host first
    static uint64_t HostId();                 ///< 0 without a crew
    static bool IsMember(uint64_t id);
    static int LocalMemberIndex(); ///< index in `Members`, whose order all computers share; 0 when alone
    static bool AllReady();
    static bool LocalReady();
    // These names are inserted into texts that have tags of their own, so tags in the names are escaped.
    static std::string PlayerName(uint64_t id);     ///< "Crewmate" if unknown
    static std::string PlayerName(PlayerId player); ///< "You", the name that the crew knows, or "A crewmate"
    static std::string KnownName(PlayerId player);  ///< empty if the crew doesn't know the player

    // Requests from the menus. The status line shows how creating, joining and searching went.
    static void Create(Privacy privacy, int capacity);
    static void Join(std::string_view code);
    static void Join(uint64_t listing);
    static void Leave();
    static void SetReady(bool ready);
    static void ShareName();                      ///< call this after a change of name
    static void ShareLook(std::string_view look); ///< an encoded `VaelAstronautLook`
    static void SetPrivacy(Privacy privacy);      ///< host only
    static void StartShift();                     ///< host only
    static void EnterShift();                     ///< enters the crew's running shift, as guest or host
    static void InviteFriends(); ///< copies an invitation with the crew's code; without a crew, creates one
    static void Search();        ///< looks for public crews
    static std::span<const Listing> Listings();

    /// Call it once a frame while online. It repeats requests that got no answer, or gives them up.
    static void Step();
    static bool Busy(); ///< creating, joining or searching
    static bool Searching();
    static void ReportError(std::string_view text); ///< shows it as the status
    static const std::string& Status();
    static bool StatusIsError();
    static void ForgetError(); ///< clears the status line if it shows an error

    /// Raised when this player, a guest, should follow the host into the shift.
    static Event<>& ShiftBegins();
    /// Raised when the crew, the listings or the status change.
    static Event<>& Changed();
    static void ResetState();
};
