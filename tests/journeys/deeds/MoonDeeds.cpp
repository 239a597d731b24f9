// Sweeping, walking and travelling, and what is done by radio.
#include "journeys/deeds/Deeds.h"
#include "rules/map/VaelLandmarks.h"
#include "services/audio/VaelRadioCatalog.h"
#include "world/audio/WorldRadio.h"
#include "world/capsules/WorldStations.h"
#include "world/crew/WorldTalk.h"
#include "world/dust/masks/WorldDust.h"
#include "world/map/WorldLandmarks.h"
#include "world/map/WorldWaypoints.h"
#include "world/player/WorldPlaces.h"
#include "world/robots/WorldRobots.h"
#include "world/tools/WorldInventories.h"

namespace {

/// Sweeps with the broom, where there is dust.
bool Sweep(DeedPlayer& player) {
    player.EmptyHands();
    Vec3 place = player.AnyGround(80);
    for (int tries = 0; tries < 20 && player.World().dust.RemainingAt(Normalize(place)) < 0.5f; tries++)
        place = player.AnyGround(80);
    player.Go(place, 0);
    if (!player.Hold("extra_wide_broom")) return false;
    double before = player.World().inventories.Kilograms(player.id);
    player.Turn(40, 40);
    Input::SetMouseButton(MouseButton::Left, true);
    player.game.Hold(Key::W, player.Within(1, 8));
    Input::SetMouseButton(MouseButton::Left, false);
    player.game.Frames(2);
    for (float away = 0; away < 20; away += 2)
        player.swept.push_back(Normalize(player.Here() - player.Walker().Heading() * away));
    return player.World().inventories.Kilograms(player.id) > before;
}

/// Runs about and jumps, also again as soon as the player lands.
bool Run(DeedPlayer& player) {
    player.eyes.GetFree();
    player.GoToSite();
    player.Turn(-10, 30);
    player.game.Hold(Key::W);
    for (int jumps = player.Any(6); jumps > 0; jumps--) {
        player.game.Press(Key::Space);
        if (player.Maybe(0.5f))
            player.game.Until([&] { return player.Walker().Grounded(); }, 8);
        else
            player.game.Seconds(player.Within(0.3f, 1.5f));
    }
    player.game.Seconds(player.Within(0, 2));
    player.game.LetGo(Key::W);
    return true;
}

/// Sweeps at another station.
bool Travel(DeedPlayer& player) {
    WorldStations& stations = player.World().stations;
    int station = player.Any(stations.All().size());
    player.eyes.GetFree();
    stations.Find(station);
    if (!stations.PayTeleport(player.id)) return false;
    player.Walker().StandAtStation(stations.All()[size_t(station)].site);
    player.game.Seconds(3);
    player.Hold("extra_wide_broom");
    player.Turn(40, 40);
    Input::SetMouseButton(MouseButton::Left, true);
    player.game.Hold(Key::W, player.Within(1, 8));
    Input::SetMouseButton(MouseButton::Left, false);
    return true;
}

/// Raises a flag, or surveys a site, anywhere on the moon.
bool Raise(DeedPlayer& player) {
    WorldLandmarks& landmarks = player.World().landmarks;
    int landmark = player.Any(VaelLandmarks::All().size());
    if (!landmarks.IsThere(landmark) || !player.Go(landmarks.Place(landmark), 2)) return false;
    return bool(landmarks.TryRaise(player.id, landmark));
}

/// Does something that needs no hands: sets a waypoint, works the radio, chats, switches a robot, or signs
/// the contract again.
bool Call(DeedPlayer& player) {
    VaelWorld& world = player.World();
    WorldWaypoints& waypoints = world.waypoints;
    switch (player.Any(5)) {
    case 0:
        if (!waypoints.Waypoints().empty() && player.Any(2))
            return waypoints.RemoveWaypoint(player.AnyOf(waypoints.Waypoints()).id);
        return waypoints.AddWaypoint(Vec3(player.Within(-1, 1), player.Within(-1, 1), 0.5f));
    case 1: {
        auto tracks = VaelRadioCatalog::Tracks();
        return world.radio.Command({VaelRadioOp(player.Any(VaelRadioState::OpCount)), player.Any(12),
                                    player.Any(6), player.Within(0, 200),
                                    tracks.empty() ? "" : player.AnyOf(tracks).id});
    }
    case 2:
        world.talk.Say("who took my broom");
        return true;
    case 3: {
        auto docks = world.robots.RobotDocksOf(player.id);
        return !docks.empty() && world.robots.SetRobotOn(player.id, player.AnyOf(docks), player.Any(2));
    }
    default:
        world.places.RecordContract(
            player.id,
            {638'000'000'000'000'000 + player.Any(1000), player.Any(2) == 0, {1, uint16_t(player.Any(9))}});
        return true;
    }
}

} // namespace

std::span<const Deed> MoonDeeds() {
    static constexpr Deed Deeds[] = {
        {"sweep", Sweep, 6}, {"run", Run, 4}, {"travel", Travel, 1}, {"raise", Raise, 1}, {"call", Call, 3},
    };
    return Deeds;
}
