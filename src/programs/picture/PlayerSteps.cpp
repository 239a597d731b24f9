// Steps that place the player, change what they hold, and act for them without keys.
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/trials/VaelPrototypeEquipment.h"
#include "programs/picture/Script.h"
#include "programs/picture/Steps.h"
#include "rules/map/LandmarkGround.h"
#include "screens/capsules/VaelStationTravel.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldDeposits.h"
#include "world/capsules/WorldStations.h"
#include "world/capsules/WorldTrays.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldPurchases.h"
#include "world/ground/WorldGround.h"
#include "world/map/WorldLandmarks.h"
#include "world/tools/WorldInventories.h"

namespace {

void Walk(Script& script) {
    Vec3 up = Normalize(Vec3{script.Number(), script.Number(), script.Number()});
    float yaw = script.Number();
    The<VaelWalker>().Place(DVec3(up) * double(The<VaelWorld>().ground.MeshGround(up) + 1),
                            AxisTurn(up, yaw) * ProjectOnPlane(Forward, up), -script.Number());
    script.Arrive();
}

void Visit(Script& script) {
    const VaelLandmark* landmark = VaelLandmarks::Find(script.Next());
    if (!landmark) throw std::runtime_error("There is no such landmark.");
    const VaelWorld& world = The<VaelWorld>();
    float metres = script.Number();
    Vec3 place = world.landmarks.Place(landmark->index);
    Vec3 way = landmark_ground::Heading(Normalize(place), script.Number());
    Vec3 up = Normalize(place + way * metres);
    The<VaelWalker>().Place(DVec3(up) * double(world.ground.MeshGround(up) + 1), -way, 0);
    script.Arrive();
}

void Stand(Script& script) {
    const SceneObject& collector = The<VaelCollector>().Object();
    // The player's middle is placed this many metres above the collector's origin, 1.1 m above its floor.
    constexpr float Eyes = 1.6f;
    Vec3 at{script.Number(), Eyes, script.Number()}, towards{script.Number(), Eyes, script.Number()};
    The<VaelWalker>().Place(DVec3(collector.PointToWorld(at)),
                            collector.PointToWorld(towards) - collector.PointToWorld(at), script.Number());
    script.Frames(60);
}

void Gaze(Script& script) {
    Vec3 place{script.Number(), script.Number(), script.Number()};
    The<VaelWalker>().LookAt(DVec3(The<VaelCollector>().Object().PointToWorld(place)));
    script.Frames(4);
}

void Travel(Script& script) {
    VaelWorld& world = The<VaelWorld>();
    int station = int(script.Number());
    world.stations.Find(station);
    world.money.SetTeamDollars(WorldStations::TeleportPrice);
    Answer may = VaelStationTravel::Go(The<VaelWalker>(), station);
    if (!may) throw std::runtime_error(may.Text());
}

void Deposit(Script& script) {
    VaelWorld& world = The<VaelWorld>();
    PlayerId player = VaelCrew::LocalPlayerId();
    double left = double(script.Number());
    while (left > 0) { // the player's container may have to be filled and emptied several times
        world.inventories.ChangeContainer(player, world.inventories.LoadedContainerId(player), left);
        double taken = world.deposits.DepositAtStation(player, 0, WorldDeposits::StoreKg);
        if (taken <= 0) throw std::runtime_error("The station takes no more.");
        left -= taken;
    }
}

void Take(Script& script) {
    WorldInventories& inventories = The<VaelWorld>().inventories;
    std::string tool = script.Next();
    bool away = tool == "nothing";
    if (!away) inventories.GiveTool(VaelCrew::LocalPlayerId(), tool);
    Answer taken = away ? inventories.TryClearEquipmentSlot(VaelCrew::LocalPlayerId(), 0)
                        : inventories.TryAssignTool(VaelCrew::LocalPlayerId(), tool, 0);
    if (!taken) throw std::runtime_error(taken.Text());
    script.Frames(2);
}

void Buy(Script& script) {
    Answer sold = The<VaelWorld>().purchases.TryPurchaseTool(VaelCrew::LocalPlayerId(), script.Coming());
    if (!sold) throw std::runtime_error(sold.Text());
    Take(script);
}

void PlacePiece(Script& script) {
    if (!The<VaelDepotBuilder>().Place(int(script.Number())))
        throw std::runtime_error("The player can't build it.");
    script.Frames(2);
}

void OpenTrials(Script& script) {
    auto& trials = The<VaelPrototypeEquipment>();
    trials.testing = true;
    trials.ShopAsked();
    script.Frames(2);
}

void Try(Script& script) {
    int kind = int(script.Number()), row = int(script.Number());
    Answer begun = The<VaelWalker>().Object().GetOrAdd<VaelPrototypeEquipment>().Begin(kind, row);
    if (!begun) throw std::runtime_error("That can't be tried now. " + begun.Text());
    script.Frames(2);
}

} // namespace

std::vector<Step> PlayerSteps() {
    return {
        {"walk X Y Z Y P",
         "puts the player on the ground in this direction from the moon's centre; the last two numbers are "
         "yaw and pitch, as for look",
         Walk},
        {"visit ID M H",
         "puts the player M metres from a flag or survey site, such as \"flag/ke\", and H degrees round it",
         Visit},
        {"stand X Z X Z P",
         "puts the player at the first place in the collector, looking towards the second and P degrees "
         "down; places are in metres from the building's origin",
         Stand},
        {"gaze X Y Z", "turns the player to a place there, Y metres above the ground", Gaze},
        {"travel STATION", "takes the player to station 0 to 3", Travel},
        {"money N", "sets the balance",
         [](Script& script) { The<VaelWorld>().money.SetTeamDollars(int(script.Number())); }},
        {"deposit KG", "puts dust into the tray of the kiosk at home", Deposit},
        {"sell", "presses its button", [](Script&) { The<VaelWorld>().trays.Press(0); }},
        {"take TOOL", "puts a tool into the player's hand; nothing: puts it away", Take},
        {"buy TOOL", "buys it as at a station, and puts it into the player's hand", Buy},
        {"place KIND", "puts a piece into the building tool, which the player holds", PlacePiece},
        {"trials", "switches test mode on and opens its shop", OpenTrials},
        {"try KIND ROW",
         "starts the trial of a row of the equipment table: 0 tools, 1 vehicles, 2 worn, 3 stations", Try},
    };
}
