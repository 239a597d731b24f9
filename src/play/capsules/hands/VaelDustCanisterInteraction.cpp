#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/ModelMarks.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/resources/Resources.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/capsules/flight/VaelDustCanisterFlight.h"
#include "play/capsules/hands/CapsuleReceiver.h"
#include "play/capsules/view/VaelCanisterStreaming.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "play/player/LocalPlayer.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/hand/KeepBeforeWalls.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldDeposits.h"
#include "world/conveyors/BeltMark.h"
#include "world/conveyors/WorldBelts.h"
#include "world/dust/masks/WorldDust.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/tools/WorldInventories.h"

namespace {

constexpr QueryFilter Solid{.layers = 1};

// Seconds. A press shorter than `TapSeconds` only sets the capsule down. A throw is at its strongest after
// `FullCharge`.
constexpr double TapSeconds = 0.25, FullCharge = 1.2;
// Metres. A capsule is a little over half a metre high. On the ground it is set down `Ahead` in front of the
// player. If there is no room, places to both sides are tried: `Aside` away, then twice as far.
constexpr float Ahead = 1.35f, Aside = 0.46f;
constexpr float WayRadius = 0.21f, BodyRadius = 0.19f;
// A capsule needs free space within `BodyRadius` of a line between these heights above the ground.
constexpr float BodyLow = 0.22f, BodyHigh = 0.5f;
constexpr float Neighbours = 0.43f;
constexpr float ProbeUp = 1.5f, ProbeLength = 6;
constexpr float Steepest = 0.65f; // cosine of the steepest slope on which capsules can be put
constexpr float ReceiverReach = 4.5f;
constexpr float PopupAhead = 2.2f;

// Loudness of what the player does with a capsule
constexpr float GraspGain = 0.7f, SetDownGain = 0.35f, ThrowGain = 0.6f, PourGain = 0.4f;

// Where a carried capsule is held, from the camera: metres to the right, up and ahead; and its turn in
// degrees
constexpr Vec3 HeldAt{0.32f, -0.48f, 0.92f}, HeldTurn{0, 15, -8};

// Metres per second, without upgrades: ahead for the weakest and the strongest throw, and up for every throw
constexpr float SlowThrow = 3, FastThrow = 9, ThrowLift = 1.8f;

std::string_view NameOf(VaelCargo cargo, bool carried) {
    if (cargo == VaelCargo::Sand)
        return VaelLoc::T(carried ? "Carrying sand capsule" : VaelLoc::N("Sand capsule"));
    if (cargo == VaelCargo::Stone)
        return VaelLoc::T(carried ? "Carrying vael stone block" : VaelLoc::N("Vael stone block"));
    return VaelLoc::T(carried ? "Carrying dust capsule" : VaelLoc::N("Dust capsule"));
}

std::string Payload(const VaelDroppedCanister& capsule, bool carried) {
    return std::string(NameOf(capsule.cargo, carried)) + "  /  " +
           VaelDustCanisterInteraction::Mass(capsule.kilograms);
}

} // namespace

std::string_view VaelDustCanisterInteraction::CargoName(VaelCargo cargo) {
    if (cargo == VaelCargo::Sand) return VaelLoc::T("Vael sand");
    return cargo == VaelCargo::Stone ? VaelLoc::T("Vael stone") : VaelLoc::T("Vael dust");
}

void VaelDustCanisterInteraction::OnCreated() {
    walker = Object().Get<VaelWalker>();
    inventory = Object().Get<VaelDustInventory>();
}

void VaelDustCanisterInteraction::OnDisabled() {
    if (const VaelDroppedCanister* capsule = Carried())
        WorldOf(*this)->capsules.ReleaseCarriedCapsule(Player(), capsule->id);
    ShowCarried(nullptr);
}

PlayerId VaelDustCanisterInteraction::Player() const { return PlayerId(inventory->playerId); }
Vec3 VaelDustCanisterInteraction::Here() const { return Object().Position(); }

const VaelDroppedCanister* VaelDustCanisterInteraction::Carried() const {
    if (!walker || !walker->world || !inventory) return nullptr;
    return WorldOf(*this)->capsules.Find(WorldOf(*this)->capsules.InHand(Player()));
}

bool VaelDustCanisterInteraction::Carries(const VaelWalker& player) {
    const auto* hands = player.Object().Get<VaelDustCanisterInteraction>();
    return hands && hands->IsCarrying();
}

bool VaelDustCanisterInteraction::HoldsOther() const {
    return walker->handsFilledBy && walker->handsFilledBy != this;
}

float VaelDustCanisterInteraction::ThrowCharge() const {
    return windingUp ? float(Clamp01((Time::Now() - *windingUp) / FullCharge)) : 0;
}

bool VaelDustCanisterInteraction::HasTarget() const { return target && aimed == Time::Frame(); }

std::string VaelDustCanisterInteraction::Mass(double kilograms) {
    if (kilograms >= 1) return VaelLoc::F("{0:0.###} kg", kilograms);
    if (kilograms >= 0.001) return VaelLoc::F("{0:0.###} g", kilograms * 1000);
    return VaelLoc::F("{0:0.######} mg", kilograms * 1'000'000);
}

// Prompts, and what follows when the player uses one

void VaelDustCanisterInteraction::Offer(Prompts& prompts) {
    // Hands work only in first person: other cameras aren't where the player's hands are.
    if (!walker || !walker->world || !inventory || !walker->MayReach() || HoldsOther()) return;
    offered = Time::Frame();
    if (const VaelDroppedCanister* capsule = Carried())
        return OfferCarried(prompts, VaelDroppedCanister(*capsule));
    // No prompt is needed: the display shows this key already, above all when the container is full.
    if (!prompts.Free(VaelInput::Capsule) || !VaelInput::Capsule.Pressed()) return;
    Answer packed = TryPackToHands();
    if (packed) windingUp = Time::Now(); // the same press may go on into a throw
    prompts.Notice(packed.Text());
}

void VaelDustCanisterInteraction::OfferCarried(Prompts& prompts, const VaelDroppedCanister& capsule) {
    prompts.Say(Payload(capsule, true));
    auto* receiver = prompts.Before<CapsuleReceiver>(ReceiverReach);
    std::string wants = receiver ? receiver->Wants(capsule) : std::string();
    if (!wants.empty()) {
        if (prompts.Pressed(VaelInput::Interact, wants)) return HandOver(prompts, *receiver);
    } else if (OfferPour(prompts, capsule)) {
        return Collected(prompts, WorldOf(*this)->capsules.CollectCarriedCapsule(Player(), capsule.id));
    }

    bool stone = capsule.cargo == VaelCargo::Stone;
    if (prompts.Pressed(VaelInput::Action, VaelLoc::T(stone ? "Place block" : VaelLoc::N("Place capsule"))) &&
        !windingUp)
        return prompts.Notice(TryPlaceCarried().Text());

    bool held =
        prompts.Held(VaelInput::Capsule,
                     windingUp ? VaelLoc::T("Release to throw") : VaelLoc::T("Tap to drop / hold to throw"),
                     ThrowCharge());
    if (held && !windingUp) windingUp = Time::Now();
    if (held || !windingUp) return;
    float charge = ThrowCharge();
    // Asks the key how long it was held, as a frame may last longer than a tap.
    bool tapped = VaelInput::Capsule.HeldSeconds() < TapSeconds;
    windingUp.reset();
    prompts.Notice((tapped ? TryPlaceCarried() : TryThrowCarried(charge)).Text());
}

void VaelDustCanisterInteraction::OfferAimed(Prompts& prompts, VaelDustCanisterView& view) {
    const VaelDroppedCanister* there = WorldOf(*this)->capsules.Find(view.id);
    if (!there || IsCarrying() || HoldsOther()) return;
    bool flies = WorldOf(*this)->capsules.IsCapsuleFlying(view.id);
    if (WorldOf(*this)->capsules.IsCapsuleCarried(view.id) && !flies) return;
    VaelDroppedCanister capsule = *there;
    // The eyes may be nearer to it than the body, from which the world measures the player's reach.
    Vec3 place = flies ? view.Object().Position() : capsule.position;
    if (Distance(place, Here()) > WorldOf(*this)->capsules.CapsuleReach(Player())) return;
    target = view;
    aimed = Time::Frame();
    prompts.Say(Payload(capsule, false));
    // On a gamepad, the building tool takes the button that carries capsules. `Interact` carries them then,
    // so dust can't be collected.
    bool carries = VaelInput::UsingGamepad() && VaelInput::Action.PadTaken();
    if (!carries && OfferPour(prompts, capsule)) {
        WorldCapsules& capsules = WorldOf(*this)->capsules;
        return Collected(prompts, flies ? capsules.CollectFlyingCapsule(Player(), capsule.id,
                                                                        view.Object().Position(), Here())
                                        : capsules.CollectCapsule(Player(), capsule.id, Here()));
    }
    bool stone = capsule.cargo == VaelCargo::Stone;
    std::string_view title = flies ? VaelLoc::T(stone ? "Catch block" : VaelLoc::N("Catch capsule"))
                                   : VaelLoc::T(stone ? "Carry block" : VaelLoc::N("Carry capsule"));
    if (prompts.Pressed(VaelInput::Action, title)) prompts.Notice(TryCarry(view).Text());
}

/// Offers to pour a capsule into the container of the player's tool, or shows why that can't be done. Returns
/// whether the player does it.
bool VaelDustCanisterInteraction::OfferPour(Prompts& prompts, const VaelDroppedCanister& capsule) {
    if (!capsule.IsDust()) {
        prompts.Pressed(VaelInput::Interact,
                        VaelLoc::F("Sells for {0:0.#}x dust: take it to the Collector",
                                   WorldDeposits::CargoValue(*WorldOf(*this), capsule.cargo)),
                        false);
        return false;
    }
    if (!inventory->HasContainer())
        return prompts.Pressed(VaelInput::Interact, VaelLoc::T("Hold a cleaning tool"), false);
    if (inventory->IsFull()) {
        bool asks =
            prompts.Free(VaelInput::Interact) && VaelInput::Interact.Pressed() && !Screen::PressUsed();
        // The notice names the key that packs dust, but that key would drop a capsule in hand.
        if (asks && !IsCarrying()) prompts.Notice(inventory->FullMessage());
        return prompts.Pressed(VaelInput::Interact, VaelLoc::T("Container full"), false);
    }
    return prompts.Pressed(VaelInput::Interact, VaelLoc::T("Collect dust"));
}

void VaelDustCanisterInteraction::Collected(Prompts& prompts, double kilograms) {
    if (kilograms > 0) PlayEffect(VaelSound::VehicleDump, PourGain);
    prompts.Notice(kilograms > 0 ? VaelLoc::F("Collected {0} into the {1}", Mass(kilograms),
                                              VaelLoc::Lower(inventory->ContainerName()))
                                 : inventory->FullMessage());
}

void VaelDustCanisterInteraction::PlayEffect(VaelSound sound, float gain) {
    if (auto* sounds = Object().Get<VaelPlayerAudio>()) sounds->PlayEffect(sound, gain);
}

void VaelDustCanisterInteraction::HandOver(Prompts& prompts, CapsuleReceiver& receiver) {
    VaelDroppedCanister capsule = *Carried();
    Decimal before = WorldOf(*this)->money.Balance();
    Answer taken = receiver.Take(*walker, capsule);
    windingUp.reset();
    if (!taken) {
        PlayEffect(VaelSound::UiError, 0.5f);
        return prompts.Notice(taken.Text());
    }
    PlayEffect(VaelSound::VehicleDump, 0.6f);
    prompts.Notice(taken.Text().empty() ? VaelLoc::F("Delivered {0} of {1}", Mass(capsule.kilograms),
                                                     VaelLoc::Lower(CargoName(capsule.cargo)))
                                        : taken.Text());

    Decimal gained = WorldOf(*this)->money.Balance() - before;
    const SceneObject& eyes = walker->viewCamera->Object();
    DVec3 place = eyes.ExactPosition() + DVec3(eyes.ForwardAxis() * PopupAhead);
    if (gained > 0) {
        prompts.Gained(place, "+" + WorldMoney::FormatMoney(gained), true);
        PlayEffect(VaelSound::Purchase, 0.8f);
    } else {
        prompts.Delivered(place, capsule.kilograms);
    }
}

// What the player does

Answer VaelDustCanisterInteraction::TryCarry(VaelDustCanisterView& view) {
    WorldCapsules& capsules = WorldOf(*this)->capsules;
    Answer taken = capsules.IsCapsuleFlying(view.id)
                       ? capsules.CatchFlyingCapsule(Player(), view.id, view.Object().Position(), Here())
                       : capsules.CarryCapsule(Player(), view.id, Here());
    if (taken) PlayEffect(VaelSound::ToolSwap, GraspGain);
    return taken;
}

Answer VaelDustCanisterInteraction::TryPackToHands() {
    if (inventory->Kilograms() <= 0) return Answer::No(inventory->EmptyMessage());
    std::optional<GroundSpot> spot = FindDropPoint();
    if (!spot) return Answer::No(VaelLoc::T("Move to clear ground before packing a capsule."));
    CapsuleId made;
    if (Answer packed = WorldOf(*this)->capsules.PackCapsule(Player(), spot->point, spot->normal, made);
        !packed)
        return packed;
    Answer taken = WorldOf(*this)->capsules.CarryCapsule(Player(), made, Here());
    if (taken) PlayEffect(VaelSound::ToolSwap, GraspGain);
    return taken;
}

Answer VaelDustCanisterInteraction::TryPlaceCarried() {
    const VaelDroppedCanister* capsule = Carried();
    std::optional<GroundSpot> spot = FindDropPoint();
    if (!capsule || !spot) return Answer::No(VaelLoc::T("Move to clear ground to place the capsule."));
    Answer placed =
        WorldOf(*this)->capsules.PlaceCarriedCapsule(Player(), capsule->id, spot->point, spot->normal);
    if (!placed) return placed;
    PlayEffect(VaelSound::Land, SetDownGain);
    return Answer::Yes(VaelLoc::T("Capsule placed"));
}

Answer VaelDustCanisterInteraction::TryDrop() {
    if (IsCarrying()) return TryPlaceCarried();
    double amount = std::min(inventory->Kilograms(), WorldCapsules::CapacityKg);
    if (amount <= 0) return Answer::No(inventory->EmptyMessage());
    std::optional<GroundSpot> spot = FindDropPoint();
    if (!spot) return Answer::No(VaelLoc::T("Aim toward clear nearby ground to drop dust."));
    CapsuleId made;
    Answer packed = WorldOf(*this)->capsules.PackCapsule(Player(), spot->point, spot->normal, made);
    return packed ? Answer::Yes(VaelLoc::F("Dropped {0}", Mass(amount))) : packed;
}

Answer VaelDustCanisterInteraction::TryThrowCarried(float charge) {
    Answer refusal = Answer::No(VaelLoc::T("Move away from the obstruction to throw."));
    const VaelDroppedCanister* capsule = Carried();
    if (!capsule) return refusal;
    const SceneObject& eyes = walker->viewCamera->Object();
    DVec3 eye = eyes.ExactPosition();
    Vec3 up = Normalize(Here()), forward = eyes.ForwardAxis(), right = eyes.RightAxis();
    DVec3 start = eye + DVec3(forward * 0.7f + right * 0.22f - up * 0.28f);

    Vec3 way(start + DVec3(up * 0.3f) - eye);
    RayHit hit;
    if (ShapeCast(QueryShape::Sphere(eye, 0.2f), way, Length(way), hit, Solid) ||
        Overlaps(QueryShape::Capsule(start + DVec3(up * 0.19f), start + DVec3(up * 0.42f), BodyRadius),
                 Solid))
        return refusal;

    float speed = Lerp(SlowThrow, FastThrow, charge),
          strength = WorldOf(*this)->upgrades.ThrowMultiplier(Player());
    Vec3 velocity = (up * ThrowLift + forward * speed) * strength, spin = right * speed + forward * 2.0f;
    if (!VaelDustCanisterFlight::Throw(*WorldOf(*this), Player(), capsule->id, start, FromTo(Up, up),
                                       velocity, spin))
        return refusal;
    PlayEffect(VaelSound::Jump, ThrowGain);
    return Answer::Yes(VaelLoc::T("Capsule thrown"));
}

// Where capsules can be set down

/// The place on the belt that the player looks at, in the middle of its width; none without a belt, or
/// without room for a capsule.
std::optional<VaelDustCanisterInteraction::GroundSpot> VaelDustCanisterInteraction::OnBelt() const {
    const SceneObject& eyes = walker->viewCamera->Object();
    RayHit hit;
    float reach = WorldOf(*this)->capsules.CapsuleReach(Player());
    if (!RayCast(eyes.ExactPosition(), eyes.ForwardAxis(), reach, hit, Solid)) return {};
    const VaelConveyorPath* course =
        WorldOf(*this)->belts.Path(BeltWay(BeltMark::Of(hit.collider->Object())));
    if (!course) return {};
    VaelConveyorPath::Pose pose = course->Frame(course->Nearest(hit.point));
    std::vector<const VaelDroppedCanister*> nearby;
    WorldOf(*this)->capsules.NearbyCapsules(pose.position, Neighbours, nearby);
    if (!nearby.empty() || Dot(hit.normal, pose.up) < Steepest) return {};
    return GroundSpot{pose.position + pose.up * BeltRiding::RideHeight, pose.up};
}

std::optional<VaelDustCanisterInteraction::GroundSpot> VaelDustCanisterInteraction::FindDropPoint() const {
    if (auto spot = OnBelt()) return spot;
    MoonPlace here(Object().ExactPosition(), walker->Heading());
    for (float aside : {0.0f, Aside, -Aside, 2 * Aside, -2 * Aside}) {
        std::optional<GroundSpot> spot = GroundAt(here.Offset({aside, 0, Ahead}), here.up);
        if (!spot) continue;
        // Looks for obstacles on a line that rises with the ground, so that a slope isn't one.
        Vec3 way(DVec3(spot->point + spot->normal * BodyHigh) - here.position);
        RayHit hit;
        if (!ShapeCast(QueryShape::Sphere(here.position, WayRadius), way, Length(way), hit, Solid))
            return spot;
    }
    return {};
}

std::optional<VaelDustCanisterInteraction::GroundSpot> VaelDustCanisterInteraction::GroundAt(DVec3 place,
                                                                                             Vec3 up) const {
    RayHit hit;
    // A capsule that still flies would leave the one on top of it in the air.
    auto stays = [](const Collider& thing) { return !thing.Object().InParents<VaelDustCanisterFlight>(); };
    if (!RayCast(place + DVec3(up * ProbeUp), -up, ProbeLength, hit, Solid, stays)) return {};
    // Capsules can be put on the ground, on structures and in stations, which are all below the world's
    // object in the tree of objects. Vehicles aren't.
    if (hit.collider->Object().InParents<VaelWorld>() != WorldOf(*this) || Dot(hit.normal, up) < Steepest)
        return {};
    std::vector<const VaelDroppedCanister*> nearby;
    WorldOf(*this)->capsules.NearbyCapsules(hit.point, Neighbours, nearby);
    DVec3 ground(hit.point);
    if (!nearby.empty() || Overlaps(QueryShape::Capsule(ground + DVec3(hit.normal * BodyLow),
                                                        ground + DVec3(hit.normal * BodyHigh), BodyRadius),
                                    Solid))
        return {};
    if (auto* below = hit.collider->Object().InParents<VaelDustCanisterView>()) {
        const VaelDroppedCanister* capsule = WorldOf(*this)->capsules.Find(below->id);
        float along = 0; // a belt would carry it away from under this one
        if (!capsule || WorldOf(*this)->belts.WayUnder(capsule->position, along)) return {};
        // Capsules are shown on top of the dust. One below this one has been raised by it already.
        hit.point -= up * WorldOf(*this)->dust.VisibleHeight(hit.point);
    }
    return GroundSpot{hit.point, hit.normal};
}

// What is seen

void VaelDustCanisterInteraction::LateUpdate() {
    if (!walker || !walker->world || !walker->viewCamera) return;
    if (offered != Time::Frame()) windingUp.reset();
    const VaelDroppedCanister* capsule = Carried();
    if (capsule)
        walker->handsFilledBy = this;
    else if (walker->handsFilledBy == this)
        walker->handsFilledBy = nullptr;
    ShowCarried(capsule);
    if (HasTarget())
        DrawOver(target->Object(), Resources::Load<Material>("Vael/InteractionHighlight"),
                 walker->viewCamera);
}

void VaelDustCanisterInteraction::ShowCarried(const VaelDroppedCanister* capsule) {
    if (carried && (!capsule || carried->id != capsule->id)) {
        carried->Object().Destroy();
        carried = nullptr;
    }
    if (!capsule) return;
    if (!carried) {
        carried = VaelCanisterStreaming::NewView(*WorldOf(*this), capsule->id, "Carried dust capsule");
        if (!carried) return;
        carried->MakeLifeless();
        carriedParts.clear();
        for (Renderer* renderer : carried->Object().AllInChildren<Renderer>()) {
            renderer->options.castShadows = CastShadows::Off;
            carriedParts.push_back(renderer);
        }
        if (!hands) hands = SceneObject::Create("Hands", &walker->viewCamera->Object());
        carried->Object().SetParent(hands, Keep::LocalPose);
        carried->Object().SetLocalPose(DVec3(HeldAt), Euler(HeldTurn));
    }
    carried->Object().SetActive(walker->IsFirstPerson() && walker->MayReach());
    carried->ShowContents(*capsule);
    KeepBeforeWalls(*hands, carriedParts);
}
