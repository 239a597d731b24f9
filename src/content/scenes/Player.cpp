#include "content/scenes/Player.h"
#include "content/astronaut/Astronaut.h"
#include "engine/audio/AudioListener.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Body.h"
#include "engine/physics/CapsuleCollider.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/capsules/stations/VaelStationFinder.h"
#include "play/conveyors/machines/VaelPowerLinks.h"
#include "play/dust/VaelDustPrints.h"
#include "play/leisure/bunks/VaelBunkInteraction.h"
#include "play/leisure/kitchen/VaelCoffee.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "play/onboarding/VaelAchievements.h"
#include "play/onboarding/VaelCinematicHud.h"
#include "play/onboarding/VaelEnding.h"
#include "play/player/body/VaelHelmetLamp.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "play/tools/hand/CrewmateBrush.h"
#include "play/tools/hand/VaelBrush.h"
#include "play/vehicles/VaelVehicleRunOver.h"
#include "play/vehicles/tricks/VaelTrickEffects.h"
#include "rules/numbers/Layers.h"
#include "screens/building/BuildMenu.h"
#include "screens/economy/window/VaelUpgradeShop.h"
#include "screens/hud/belt/ShortcutHints.h"
#include "screens/hud/belt/VaelToolbeltHud.h"
#include "screens/hud/capsules/CapsuleHud.h"
#include "screens/hud/compass/VaelServiceCompass.h"
#include "screens/hud/prompt/PromptCards.h"
#include "screens/hud/save/VaelSaveIndicator.h"
#include "screens/hud/scanner/VaelMapPresentation.h"
#include "screens/hud/scanner/VaelRegionScanner.h"
#include "screens/hud/scoreboard/VaelScoreboard.h"
#include "screens/hud/tricks/VaelTrickBanner.h"
#include "screens/leisure/VaelChessScreen.h"
#include "screens/leisure/VaelHockeyScreen.h"
#include "screens/menus/FrameRateDisplay.h"
#include "screens/menus/VaelPauseMenu.h"
#include "screens/onboarding/VaelFirstShift.h"
#include "screens/onboarding/manual/VaelHowToPlay.h"
#include "services/settings/VaelUserSettings.h"
#include "world/VaelWorld.h"

namespace {

constexpr float Height = 2, Radius = 0.4f; // of the player's collider, in metres
constexpr float Mass = 110;                // kilograms, with the suit

Camera& AddEyes() {
    SceneObject& eyes = SceneObject::Create("Player camera");
    eyes.Add<AudioListener>();
    Camera& camera = eyes.Add<Camera>();
    camera.main = true;
    camera.fieldOfView = VaelUserSettings::Current().fieldOfView;
    return camera;
}

} // namespace

void AddPlayer(VaelWorld& world) {
    SceneObject& player = SceneObject::Create("Player");
    player.SetLayer(layer::NeverHit); // so that players can't aim at themselves
    player.SetPosition(DVec3(0, double(world.settings.radius), 0));

    // The body has no friction, because `VaelWalker` makes it stop and turn.
    PhysicsMaterial smooth{.dynamicFriction = 0,
                           .staticFriction = 0,
                           .frictionCombine = Combine::Minimum,
                           .bounceCombine = Combine::Minimum};
    player.Add<CapsuleCollider>(Vec3(0), Radius, Height).SetMaterial(smooth);
    player.Add<Body>().SetMass(Mass);

    VaelWalker& walker = player.Add<VaelWalker>();
    walker.world = world;
    walker.viewCamera = AddEyes();
    player.Add<Prompts>();
    player.Add<VaelLoungePlayer>();
    player.Add<VaelBunkInteraction>();
    player.Add<VaelStationFinder>();
    player.Add<VaelDustInventory>();
    player.Add<VaelDustCanisterInteraction>();
    player.Add<VaelCoffee>();
    player.Add<VaelBrush>();
    player.Add<VaelToolbelt>();
    player.Add<VaelDepotBuilder>();
    player.Add<VaelPowerLinks>();
    player.Add<BuildMenu>();
    AddAstronaut(player).walker = walker;
    player.Add<VaelHelmetLamp>();
    player.Add<VaelPlayerAudio>().musicVolume = 0.4f; // the radio plays at −27 LUFS at default settings
    player.Add<VaelPlayerStats>();
    player.Add<VaelHowToPlay>();
    player.Add<VaelFirstShift>();
    player.Add<VaelCinematicHud>();
    player.Add<VaelAchievements>();
    player.Add<VaelPauseMenu>();
    player.Add<FrameRateDisplay>();
    player.Add<VaelToolbeltHud>();
    player.Add<CapsuleHud>();
    player.Add<PromptCards>();
    player.Add<ShortcutHints>();
    player.Add<VaelSaveIndicator>();
    player.Add<VaelRegionScanner>();
    player.Add<VaelServiceCompass>();
    player.Add<VaelScoreboard>();
    player.Add<VaelMapPresentation>();
    player.Add<VaelUpgradeShop>();
    player.Add<VaelChessScreen>();
    player.Add<VaelHockeyScreen>();
    VaelDustPrints::For(world); // so that they are ready before the player's first step
    VaelVehicleRunOver::Listen(world);
    CrewmateBrush::Listen(world);
    player.Add<VaelTrickEffects>().Listen(world);
    player.Add<VaelTrickBanner>();
    SceneObject::Create("Ending").Add<VaelEnding>().walker = walker;
}

Routine GoOutdoors(VaelWalker& player) {
    while (!player.Grounded()) co_await NextFrame{};
    player.ReturnToStation();
    while (!player.Grounded()) co_await NextFrame{};
}
