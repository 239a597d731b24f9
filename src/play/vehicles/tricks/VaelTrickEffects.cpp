#include "play/vehicles/tricks/VaelTrickEffects.h"
#include "engine/core/Unicode.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "engine/text/TextLayout.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/prompts/Prompts.h"
#include "play/vehicles/tricks/VaelConfetti.h"
#include "rules/places/MoonPlace.h"
#include "rules/vehicles/VaelTrick.h"
#include "services/audio/VaelOneShot.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"

namespace {

// By how many semitones the sound is raised at the first turn in the air, at the second, and so on.
constexpr int Steps[] = {0, 2, 4, 5, 7, 9, 11, 12, 14, 16, 17, 19};
// Crewmates' tricks are shown within `SeenWithin` metres of the camera. Confetti bursts `Above` metres above
// the vehicle or the crewmate.
constexpr float SeenWithin = 120, Above = 1.2f;
constexpr size_t LongestName = 120;

void Play(std::shared_ptr<AudioClip> VaelAudioLibrary::*clip, std::optional<DVec3> at, float volume,
          float pitch = 1, float distance = 30) {
    if (auto library = VaelOneShot::Library())
        VaelOneShot::Play((*library).*clip, at, volume, pitch, distance);
}

std::string Earned(const Decimal& pay) {
    return pay > 0 ? "+" + WorldMoney::FormatMoney(pay) : std::string();
}

} // namespace

/// The message that announces a player's trick to the crew.
struct VaelTrickEffects::Told {
    static constexpr CrewKind Kind{CrewMessage::Trick, Way::Crew};
    bool wipeout = false;
    std::string name;
    Decimal pay;
    template <class V> void Visit(V& v) {
        v(wipeout, name, pay);
        v.Check(Utf16Length(name) <= LongestName && pay >= 0 && pay <= VaelTrick::MostDollars, "Trick");
    }
};

void VaelTrickEffects::Listen(VaelWorld& of) {
    world = of;
    world->crew.On<Told>().Add(this, &VaelTrickEffects::Hear);
}

void VaelTrickEffects::Hear(const Told& told, const CrewSender& from) {
    ForEachRunning<VaelRemotePlayer>([&](VaelRemotePlayer& crewmate) {
        if (Machine{crewmate.NetId()} == from.machine) Crewmate(crewmate.Object().ExactPosition(), told);
    });
}

void VaelTrickEffects::Turned(int turns, std::string_view name) {
    int step = Steps[Clamp(turns - 1, 0, int(std::size(Steps)) - 1)];
    Play(&VaelAudioLibrary::trickDing, {}, 0.5f, std::pow(2.0f, float(step) / 12));
    if (!name.empty()) Announced({.words = VaelTrick::Shown(name)});
}

void VaelTrickEffects::Landed(DVec3 at, std::string_view name, const Decimal& pay) {
    Play(&VaelAudioLibrary::trickLanded, {}, 0.6f);
    Announced({.words = VaelLoc::F("{0}!", VaelTrick::Shown(name)), .money = Earned(pay), .landed = true});
    Vec3 up = MoonPlace::UpAt(at);
    VaelConfetti::Burst(at + DVec3(up * Above), up, 90);
    world->crew.Send(Told{.name = std::string(name), .pay = pay});
}

void VaelTrickEffects::Wipeout(DVec3) {
    Play(&VaelAudioLibrary::trickWipeout, {}, 0.55f);
    Announced({.words = std::string(VaelLoc::T("WIPEOUT!")), .landed = true, .wiped = true});
    world->crew.Send(Told{.wipeout = true, .name = "WIPEOUT!"});
}

void VaelTrickEffects::Crewmate(DVec3 at, const Told& told) {
    const Camera* camera = Camera::Main();
    if (!camera || Distance(camera->Object().ExactPosition(), at) > double(SeenWithin)) return;
    Vec3 up = MoonPlace::UpAt(at);
    at += DVec3(up * Above);
    auto& gained = Object().Get<Prompts>()->Gained;
    std::string name = VaelTrick::Shown(EscapeTags(told.name));
    if (told.wipeout) {
        Play(&VaelAudioLibrary::trickWipeout, at, 0.7f, 1, 45);
        return gained(at + DVec3(up * 0.6f), name, false);
    }
    Play(&VaelAudioLibrary::trickLanded, at, 0.75f, 1, 50);
    VaelConfetti::Burst(at, up, 70);
    gained(at + DVec3(up * 0.9f), VaelLoc::F("{0}!", name), false);
    if (told.pay > 0) gained(at + DVec3(up * 0.3f), Earned(told.pay), true);
}
