#include "content/scenes/DisplayScene.h"
#include "content/scenes/GameScene.h"
#include "content/scenes/Player.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "engine/scene/Scenes.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/tricks/VaelTrickEffects.h"
#include "rules/building/StructureKinds.h"
#include "screens/hud/notice/VaelHudNotice.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/ground/WorldGround.h"
#include "world/map/WorldWaypoints.h"
#include "world/tools/WorldInventories.h"

namespace {

/// Shows several kinds of prompt cards at once, wherever the player looks.
class AllCards final : public Interaction {
    COMPONENT(AllCards, Interaction);

    void Offer(Prompts& prompts) override {
        prompts.Pressed(VaelInput::Interact, VaelLoc::T("Take a seat"));
        prompts.Held(VaelInput::Flip, VaelLoc::T("Hold to flip it back onto its wheels"), 0.6f);
        prompts.Say(VaelLoc::T("SECTION COMPLETE"), true);
    }
};

class DisplayGallery final : public Component {
    COMPONENT(DisplayGallery);

    void OnStart() override { Run(Show()); }

    Routine Show() {
        player = FindFirst<VaelWalker>();
        co_await GoOutdoors(*player);
        MoonPlace here = player->Where();
        here.Turn(180); // away from the station, towards the dust
        player->Face(here.ahead, 8);
        FillDisplay(here);
        for (;;) {
            ShowOnFoot();
            do co_await NextFrame{};
            while (!Next());
            ShowBuilding();
            do co_await NextFrame{};
            while (!Next());
            ShowDriving(here);
            do co_await NextFrame{};
            while (!Next());
        }
    }
    static bool Next() {
        const Keyboard* keys = VaelInput::PlayKeyboard();
        return keys && keys->Pressed(Key::Right);
    }

    void FillDisplay(const MoonPlace& here) const {
        VaelWorld& world = *player->world;
        world.money.SetTeamDollars(Decimal("1234567.89"));
        world.upgrades.SetTreeLevels("local", {{"gear.belt", 4}, {"gear.jetpack", 3}, {"gear.boots", 1}});
        player->SetGravityBoots(true);
        int slot = 0;
        for (const char* tool : {"household_broom", "hand_brush", "building_tool"}) {
            world.inventories.GiveTool("local", tool);
            std::ignore = world.inventories.TryAssignTool("local", tool, slot++);
        }
        world.waypoints.AddWaypoint(Vec3(here.Offset({400, 0, 900})));
        uint64_t friendId = 77;
        for (Vec3 at : {Vec3(-30, 0, 60), Vec3(50, 0, 90)}) {
            CrewPose pose;
            pose.sections = 0;
            pose.position = Vec3(here.Offset(at));
            VaelRemotePlayer::Spawn(world, friendId++).Receive(pose, 0);
        }
    }

    void ShowOnFoot() {
        if (vehicle) {
            vehicle->PrepareRemoval();
            vehicle->Object().Destroy();
        }
        player->Object().Get<VaelToolbelt>()->SelectSlot(0);
        player->world->inventories.Add("local", 1000);
        player->Object().GetOrAdd<AllCards>().SetEnabled(true);
        VaelHudNotice::For(*player)->Show({.text = std::string(VaelLoc::T("Dust container")),
                                           .label = std::string(VaelLoc::T("FULL")),
                                           .key = VaelInput::Capsule.Label(),
                                           .keyLabel = std::string(VaelLoc::T("Pack capsule")),
                                           .isWarning = true},
                                          1e6f);
        player->Object().Get<Prompts>()->Gained(player->Where().Offset({-1, 1, 4}), "+$12.50", true);
    }

    void ShowBuilding() const {
        VaelHudNotice::For(*player)->Hide();
        player->Object().Get<AllCards>()->SetEnabled(false);
        player->Object().Get<VaelToolbelt>()->SelectSlot(2);
        player->Object().Get<VaelDepotBuilder>()->LayBelts();
    }

    void ShowDriving(const MoonPlace& here) {
        int row = VaelPrototypeCatalog::RideOnSweeper;
        MoonPlace place = here.MovedTo(here.Offset({0, 0, 4}));
        place.position = DVec3(place.up) * double(player->world->ground.MeshGround(place.up) + 0.3f);
        SceneObject& object = Resources::Load<Template>(VaelPrototypeCatalog::AuthoredPrefab(row))->Create();
        object.SetPose(place.position, place.Rotation());
        vehicle = object.Add<VaelPrototypeVehicle>();
        vehicle->Initialize(*player->world, row, StorageId("display"));
        vehicle->factors.cruise = true;
        vehicle->factors.suction = 2;
        player->Teleport(place.Offset({1.5f, 1, 0}));
        std::ignore = vehicle->Enter(*player);
        player->Object().Get<VaelTrickEffects>()->Announced(
            {.words = std::string(VaelLoc::T("SECTOR COMPLETE")), .money = "+$25", .landed = true});
    }

    Ref<VaelWalker> player;
    Ref<VaelPrototypeVehicle> vehicle;
};

Routine Build(SceneLoad&) {
    VaelWorld& world = AddMoon();
    AddPlayer(world);
    world.Object().Add<DisplayGallery>();
    co_return;
}

} // namespace

void RegisterDisplayScene() { Scenes::Register("Gallery/Display", Build); }
