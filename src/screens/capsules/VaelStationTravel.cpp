#include "screens/capsules/VaelStationTravel.h"
#include "engine/core/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/maths/Scalar.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/onboarding/VaelEnding.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/map/WayText.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/menus/CalmFrames.h"
#include "screens/onboarding/VaelFirstShift.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/VaelSimpleKit.h"
#include "ui/graphics/VaelNightSky.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldStations.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"

namespace {

// Seconds. After the player was moved, the night sky stays for at least `ShortestDark` and at most
// `GiveUpAfter`. Before that, the journey waits up to `LongestAnswer` for the host to handle the payment.
constexpr double FadeIn = 0.35, FadeOut = 0.5, ShortestDark = 0.8, GiveUpAfter = 15, LongestAnswer = 10;
constexpr int CalmInARow = 10;      // frames in a row without a hitch after which the game is shown again
constexpr float MoonHeight = 0.32f; // share of the window's height
constexpr float UnderRing = 44; // canvas units from the ring round the moon down to the middle of the caption

} // namespace

VaelStationTravel::VaelStationTravel() {
    closedBy = nullptr;
    shade = 0;
}

void VaelStationTravel::OnStart() {
    Object().Get<VaelWalker>()->world->crew.Refused.Add(this, &VaelStationTravel::Refuse);
}

Answer VaelStationTravel::CanGo(VaelWalker& player) {
    const auto* travel = player.Object().Get<VaelStationTravel>();
    if (travel && travel->going) return Answer::No(VaelLoc::T("Already teleporting"));
    if (player.Mounted()) return Answer::No(VaelLoc::T("Get out of the vehicle first"));
    if (!player.world || player.Knocked() || player.Building() || VaelEnding::Playing())
        return Answer::No(VaelLoc::T("Not now"));
    // The lessons keep new players in their first station.
    const auto* lesson = player.Object().Get<VaelFirstShift>();
    if (lesson && lesson->Now() != VaelFirstShift::Step::Done) return Answer::No(VaelLoc::T("Not now"));
    return Answer::Yes();
}

Answer VaelStationTravel::Go(VaelWalker& player, int station) {
    if (Answer may = CanGo(player); !may) return may;
    WorldStations& stations = player.world->stations;
    if (!stations.IsFound(station)) return Answer::No(VaelLoc::T("Not found yet"));
    if (Answer paid = stations.PayTeleport(player.UpgradePlayer()); !paid) return paid;
    auto& travel = player.Object().GetOrAdd<VaelStationTravel>();
    travel.going = true;
    travel.refused = false;
    travel.payment = player.world->crew.LastAction();
    travel.Run(travel.Travel(station));
    return Answer::Yes();
}

// What the screen shows

void VaelStationTravel::Build() {
    VaelSimpleKit kit;
    canvas = UiKit::Canvas(Object(), "Teleport screen", canvasOrder::Loading);
    Element& all = VaelUiKey::Child<Element>(canvas, "All");
    all.Stretch();
    cover = all.Object().GetOrAdd<Group>();
    cover->SetAlpha(opacity);
    sky = all.Object().GetOrAdd<VaelNightSky>();
    sky->Place(Vec2(0.5f), MoonHeight);
    caption = kit.Text(all, line, 0, 0, 1400, 32, 19, VaelSimpleKit::Soft(), nullptr, AlignX::Centre,
                       AlignY::Midline);
    caption->GetElement().SetPlace({.size = {1400, 32}});
}

void VaelStationTravel::Animate() {
    if (!cover) return;
    sky->Progress(progress);
    caption->SetText(line);
    caption->GetElement().SetPosition(
        {0, -(canvas->Size().y * MoonHeight / 2 * VaelNightSky::RingOverVael + UnderRing)});
}

// The journey

void VaelStationTravel::SetOpacity(float value) {
    opacity = value;
    if (!cover) return;
    cover->SetAlpha(opacity);
    canvas->Object().SetActive(opacity > 0);
}

Routine VaelStationTravel::Fade(float to, double seconds) {
    float from = opacity;
    for (double start = Time::Unscaled(); opacity != to; co_await NextFrame{}) {
        float share = Clamp01(float((Time::Unscaled() - start) / seconds));
        SetOpacity(share < 1 ? Lerp(from, to, Smoothstep(share)) : to);
    }
}

Routine VaelStationTravel::Travel(int station) {
    VaelWalker& player = *Object().Get<VaelWalker>();
    VaelWorld& world = *player.world;
    std::string name = way_text::StationName(world.stations.All()[size_t(station)].site.name);
    if (auto* audio = Object().Get<VaelPlayerAudio>()) audio->PlayEffect(VaelSound::Purchase, 0.8f);
    line = VaelLoc::F("Teleporting to {0}", name);
    progress = 0;
    Open();
    co_await Fade(1, FadeIn);
    co_await HearAnswer();

    std::string notice =
        VaelLoc::F("Teleported to {0}  ·  -{1}", name, WorldMoney::FormatMoney(WorldStations::TeleportPrice));
    if (refused) {
        notice = VaelLoc::F("A teleport costs {0}.", WorldMoney::FormatMoney(WorldStations::TeleportPrice));
    } else if (player.TravelTo(world.stations.All()[size_t(station)].site)) {
        co_await Arrive();
        player.EndTravel();
    } else { // the player was knocked over meanwhile, or all places to arrive at are taken
        world.stations.RefundTeleport(player.UpgradePlayer());
        notice = VaelLoc::T("Not now");
    }
    progress = 1;
    Close();
    co_await Fade(0, FadeOut);
    if (auto* prompts = Object().Get<Prompts>()) prompts->Notice(notice);
    going = false;
}

// Waits up to `LongestAnswer` for the host to handle the payment, because a crewmate may have spent the money
// at the same moment. A player who travelled without paying would be somewhere else than the host believes.
Routine VaelStationTravel::HearAnswer() {
    const WorldCrew& crew = Object().Get<VaelWalker>()->world->crew;
    for (double since = Time::Unscaled(); Time::Unscaled() < since + LongestAnswer; co_await NextFrame{}) {
        if (crew.IsHost() || crew.Counted(payment)) co_return;
    }
}

void VaelStationTravel::Refuse(uint32_t action) { refused |= action == payment; }

// Waits until frames are short again. The ground under the player exists at once, but preparing everything on
// it may still cause long frames.
Routine VaelStationTravel::Arrive() {
    double since = Time::Unscaled();
    for (CalmFrames calm; Time::Unscaled() < since + GiveUpAfter; co_await NextFrame{}) {
        calm.Add(Graphics::Software() ? 0 : Time::UnscaledDelta());
        progress = std::max(progress, std::min(float(calm.InARow()) / CalmInARow, 1.0f));
        if (calm.InARow() >= CalmInARow && Time::Unscaled() >= since + ShortestDark) co_return;
    }
}
