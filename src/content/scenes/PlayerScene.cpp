#include "content/scenes/PlayerScene.h"
#include "content/scenes/GameScene.h"
#include "content/scenes/Player.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "engine/scene/Scenes.h"
#include "play/player/look/VaelAstronautEditor.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/Ride.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelRunOver.h"
#include "play/vehicles/VehicleInteraction.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "rules/vehicles/VaelVehicleSeats.h"
#include "screens/onboarding/VaelFirstShift.h"
#include "screens/onboarding/manual/VaelHowToPlay.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

/// A vehicle that drives in a circle once the player is in it, or a deck: a square platform, which may swing
/// to and fro.
class GalleryMover final : public Ride {
    COMPONENT(GalleryMover, Ride);

    MoonPlace start;
    Vec3 swing{0};               ///< how far a deck swings from its start, in metres along each axis
    float radius = 0, speed = 0; ///< the vehicle's circle in metres, and its speed in m/s; a deck has neither
    float height = 0;            ///< metres from the ground to the vehicle's origin
    Ref<VaelWorld> world;
    bool moves = false;

    int row = 0;

    int Row() const override { return row; }
    Answer Enter(VaelWalker& player) override {
        player.MountVehicle(*Object().Get<VaelAuthoredVehicleView>()->driverAnchor);
        moves = true;
        return Answer::Yes();
    }
    Answer Board(VaelWalker& player) override {
        const VaelVehicleSeats::Seat& place = VaelVehicleSeats::Layout(row)[1];
        SceneObject& seat = SceneObject::Create("Passenger seat", &Object());
        Quat turn = AxisTurn(Up, place.turn);
        seat.SetLocalPose(DVec3(place.foot + turn * VaelVehicleSeats::Place), turn);
        player.MountPassenger(seat, Object());
        moves = true;
        return Answer::Yes();
    }
    Vec3 Velocity() const override { return Object().Get<Body>()->Velocity(); }
    DVec3 CameraPivot() const override { return Object().ExactPosition() + DVec3(Object().UpAxis()); }

    void PhysicsStep() {
        if (moves) seconds += Time::PhysicsDelta();
        MoonPlace place = start;
        if (radius > 0) {
            float angle = speed / radius * seconds;
            place =
                place.MovedTo(start.Offset({radius * (1 - std::cos(angle)), 0, radius * std::sin(angle)}));
            place.Turn(angle * RadiansToDegrees);
        } else {
            place = place.MovedTo(start.Offset(swing * std::sin(seconds * 0.8f)));
        }
        DVec3 at = place.position;
        if (radius > 0) at = DVec3(place.up) * double(world->ground.MeshGround(place.up) + height);
        Object().Get<Body>()->MoveTo(at, place.Rotation());
    }
    float seconds = 0;
};

/// On each vehicle: lets the player try what it is like to be run over.
class TryFall final : public Interaction {
    COMPONENT(TryFall, Interaction);

    void Offer(Prompts& prompts) override {
        if (!prompts.Pressed(VaelInput::Capsule, "Fall over")) return;
        VaelWalker& player = prompts.Player();
        MoonPlace place = player.Where();
        VaelRunOver::Of(player.Object())
            .Knock("your own car", VaelRunOver::Launch(place.up, place.ahead * -6.0f,
                                                       Object().ExactPosition(), place.position));
    }
};

/// On the deck that stands still: lets the player lie down on it.
class TryRest final : public Interaction {
    COMPONENT(TryRest, Interaction);

    void Offer(Prompts& prompts) override {
        if (!prompts.Pressed(VaelInput::Interact, "Lie down")) return;
        constexpr float Back = 0.4f; // metres from the deck's middle to that of the player's body
        VaelWalker& player = prompts.Player();
        player.Rest(Object().ExactPosition() + DVec3(Object().UpAxis() * Back),
                    Look(Object().UpAxis(), Object().ForwardAxis()), -Object().ForwardAxis());
    }
};

/// On the player: lets them get out of the vehicle again.
class GetOut final : public Interaction {
    COMPONENT(GetOut, Interaction);

    void Offer(Prompts& prompts) override {
        VaelWalker& player = prompts.Player();
        if (!player.Mounted() || !prompts.Pressed(VaelInput::Drive, "Get out")) return;
        // Vehicles stop, but decks move on.
        for (GalleryMover* mover : FindAll<GalleryMover>()) mover->moves &= mover->radius == 0;
        player.LeaveVehicle(
            MoonPlace(player.Object().ExactPosition(), player.Heading()).Offset({2.5f, 0.5f, 0}));
    }
};

class PlayerGallery final : public Component {
    COMPONENT(PlayerGallery);

    Ref<VaelWorld> world;

private:
    void OnStart() override { Run(Arrive()); }

    Routine Arrive() {
        auto* player = FindFirst<VaelWalker>();
        while (!player->Grounded()) co_await NextFrame{};
        VaelFirstShift::Skip(*player);
        co_await GoOutdoors(*player);
        player->Object().Add<GetOut>();
        MoonPlace here = player->Where();
        here.Turn(180); // away from the station, towards the dust
        player->Face(here.ahead, 0);
        AddVehicle(here, VaelPrototypeCatalog::CrewTransport, {0, 0, 7});
        AddVehicle(here, VaelPrototypeCatalog::PushSweeper, {-5, 0, 5});
        AddVehicle(here, VaelPrototypeCatalog::RideOnSweeper, {5, 0, 6});
        AddDeck(here, {-3, 0, -4}, {2.5f, 0, 0});
        AddDeck(here, {3, 0, -4}, {0, 1.2f, 0});
        AddDeck(here, {7, 0, -1}, Vec3(0));
    }

    MoonPlace Ground(const MoonPlace& from, Vec3 offset, float height) const {
        MoonPlace place = from.MovedTo(from.Offset(offset));
        place.position = DVec3(place.up) * double(world->ground.MeshGround(place.up) + height);
        return place;
    }

    GalleryMover& AddMover(SceneObject& object, const MoonPlace& start) const {
        object.SetPose(start.position, start.Rotation());
        object.GetOrAdd<Body>().SetKinematic(true);
        auto& mover = object.Add<GalleryMover>();
        mover.world = world;
        mover.start = start;
        return mover;
    }

    void AddVehicle(const MoonPlace& here, int row, Vec3 offset) const {
        SceneObject& object = Resources::Load<Template>(VaelPrototypeCatalog::AuthoredPrefab(row))->Create();
        GalleryMover& mover = AddMover(object, Ground(here, offset, 0));
        mover.radius = 12;
        mover.speed = row == VaelPrototypeCatalog::PushSweeper ? 1.5f : 4;
        mover.row = row;
        object.Add<VehicleInteraction>();
        object.Add<TryFall>();
    }

    void AddDeck(const MoonPlace& here, Vec3 offset, Vec3 swing) const {
        SceneObject& object = SceneObject::Create("Moving deck");
        object.Add<BoxCollider>(Vec3(0), Vec3(3, 0.3f, 3));
        SceneObject& shown = SceneObject::Create("Deck", &object);
        shown.SetLocalScale({3, 0.3f, 3});
        shown.Add<MeshRenderer>(Mesh::Cube(), Resources::Load<Material>("Vael/Materials/Deck"));
        GalleryMover& mover = AddMover(object, Ground(here, offset, swing.y));
        if (swing == Vec3(0)) object.Add<TryRest>();
        mover.swing = swing;
        mover.moves = true;
    }
};

/// Shows only the editor in which players choose how they look.
class LookGallery final : public Screen {
    COMPONENT(LookGallery, Screen);

    LookGallery() { closedBy = nullptr; }

private:
    void OnStart() override { Open(); }
    void Build() override {
        VaelWorkshopKit kit;
        constexpr float Width = VaelAstronautEditor::Width, Height = VaelAstronautEditor::Height;
        editor.Build(kit, kit.Plate(Stage(), "Look", (UiKit::FrameW - Width) / 2,
                                    (UiKit::FrameH - Height) / 2, Width, Height));
        editor.Open();
    }
    void Animate() override { editor.Update(); }
    void OnClosed() override { editor.Flush(); }
    bool Back() override { return true; }

    VaelAstronautEditor editor;
};

Routine BuildLook(SceneLoad&) {
    SceneObject::Create("look").Add<LookGallery>();
    co_return;
}

Routine BuildManual(SceneLoad&) {
    SceneObject::Create("manual").Add<VaelHowToPlay>().Open();
    co_return;
}

Routine Build(SceneLoad&) {
    VaelWorld& world = AddMoon();
    AddPlayer(world);
    world.Object().Add<PlayerGallery>().world = world;
    co_return;
}

} // namespace

void RegisterPlayerScene() {
    Scenes::Register("Gallery/Player", Build);
    Scenes::Register("Gallery/Look", BuildLook);
    Scenes::Register("Gallery/FieldManual", BuildManual);
}
