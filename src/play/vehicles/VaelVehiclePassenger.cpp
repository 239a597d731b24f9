#include "play/vehicles/VaelVehiclePassenger.h"
#include "engine/core/Time.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelRunOver.h"
#include "play/vehicles/drive/VehicleStand.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "rules/vehicles/VaelVehicleSeats.h"
#include "services/crew/VaelOnline.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/vehicles/WorldVehicles.h"

namespace {

constexpr double Patience = 4;   // seconds for which the vehicle may be missing, as while it changes hands
constexpr double SameSeat = 0.3; // metres; whoever sits nearer to a seat than this has taken it
// Where the player gets out: so many metres to the side of the vehicle's middle, or behind or ahead of it
constexpr float Beside = 2.65f, BehindOrAhead = 4.1f;
// Metres above the seat at which the player gets out if the vehicle is gone
constexpr float Lift = 0.3f;

/// Returns the crewmate who sits at this place, or null.
const VaelRemotePlayer* SitterAt(DVec3 place) {
    const VaelRemotePlayer* sitter = nullptr;
    ForEachRunning<VaelRemotePlayer>([&](VaelRemotePlayer& crewmate) {
        auto* visual = crewmate.Object().Get<VaelPlayerVisual>();
        const SceneObject* seat = visual && visual->state.mounted ? visual->state.seat.Get() : nullptr;
        if (seat && Distance(seat->ExactPosition(), place) < SameSeat) sitter = &crewmate;
    });
    return sitter;
}

} // namespace

void VaelVehiclePassenger::OnCreated() { walker = Object().Get<VaelWalker>(); }
void VaelVehiclePassenger::OnDestroyed() {
    if (place) place->Destroy();
}

VaelVehiclePassenger::Place VaelVehiclePassenger::PlaceOf(const VaelAuthoredVehicleView& view, int seat) {
    const VaelVehicleSeats::Seat& where = VaelVehicleSeats::Layout(view.row)[size_t(seat)];
    const SceneObject& body = view.Body();
    Quat turn = AxisTurn(Up, where.turn);
    Vec3 anchor = where.foot + turn * VaelVehicleSeats::Place;
    return {body.ExactPosition() + DVec3(body.DirectionToWorld(anchor)), body.Rotation() * turn};
}

int VaelVehiclePassenger::FreeSeat(const VaelAuthoredVehicleView& view, DVec3 near, int but) {
    int best = 0;
    double nearest = 1e30;
    for (int seat = 1; seat < VaelVehicleSeats::Count(view.row); seat++) {
        DVec3 at = PlaceOf(view, seat).position;
        double distance = Distance(at, near);
        if (seat == but || distance >= nearest || SitterAt(at)) continue;
        nearest = distance;
        best = seat;
    }
    return best;
}

Answer VaelVehiclePassenger::Board(VaelWalker& player, Ride& ride) {
    auto* view = ride.Object().Get<VaelAuthoredVehicleView>();
    if (!view || !ride.Storage() || !VaelVehicleSeats::HasPassengers(ride.Row()) || player.Mounted() ||
        player.UIBlocked() || VaelRunOver::IsFlat(player.Object()))
        return Answer::No();
    if (VaelDustCanisterInteraction::Carries(player))
        return Answer::No(VaelLoc::T("Place the carried capsule first."));
    int seat = FreeSeat(*view, player.Object().ExactPosition(), 0);
    if (seat == 0) return Answer::No(VaelLoc::T("Every seat is taken."));
    player.Object().GetOrAdd<VaelVehiclePassenger>().Sit(ride, seat);
    return Answer::Yes();
}

void VaelVehiclePassenger::Sit(Ride& on, int where) {
    if (!place) place = SceneObject::Create("Passenger seat");
    ride = on;
    vehicle = on.Storage();
    row = on.Row();
    seat = where;
    missingSince = -1;
    Place at = PlaceOf(*on.Object().Get<VaelAuthoredVehicleView>(), seat);
    place->SetPose(at.position, at.rotation);
    walker->MountPassenger(*place, on.Object());
}

void VaelVehiclePassenger::Clear() {
    ride = nullptr;
    vehicle = {};
    seat = 0;
    missingSince = -1;
}

/// Finds the vehicle's object again. It is replaced when a crewmate takes the vehicle over or gives it back.
bool VaelVehiclePassenger::FindRide() {
    if (ride && ride->Running()) return true;
    for (Ride* other : FindAll<Ride>()) {
        if (other->Storage() != vehicle || seat >= VaelVehicleSeats::Count(other->Row())) continue;
        ride = other;
        walker->MountPassenger(*place, other->Object());
        return true;
    }
    return false;
}

void VaelVehiclePassenger::LateUpdate() {
    if (seat == 0) return;
    if (!walker->Passenger()) return Clear(); // the player left the seat without `GetOut`
    if (FindRide()) {
        missingSince = -1;
        Place at = PlaceOf(*ride->Object().Get<VaelAuthoredVehicleView>(), seat);
        place->SetPose(at.position, at.rotation);
        GiveWay();
    } else {
        ride = nullptr;
        if (missingSince < 0) missingSince = Time::Unscaled();
        const VaelOwnedVehicle* parked = walker->world ? walker->world->vehicles.Find(vehicle) : nullptr;
        bool gone = !parked || !parked->inWorld; // sold with its garage, or sent home
        if (gone || Time::Unscaled() - missingSince > Patience) return GetOut();
    }
    if (seat > 0 && walker->MayMove() && VaelInput::Drive.Pressed()) GetOut();
}

/// When two players have taken the same seat, the one with the higher net id moves to another, or gets out.
void VaelVehiclePassenger::GiveWay() {
    const VaelRemotePlayer* other = SitterAt(place->ExactPosition());
    if (!other || other->NetId() > VaelOnline::NetId()) return;
    int free = FreeSeat(*ride->Object().Get<VaelAuthoredVehicleView>(), place->ExactPosition(), seat);
    if (free > 0) return Sit(*ride, free);
    if (auto* prompts = Object().Get<Prompts>()) prompts->Notice(VaelLoc::T("Every seat is taken."), 4);
    GetOut();
}

DVec3 VaelVehiclePassenger::ExitSpot() const {
    DVec3 at = place->ExactPosition();
    if (!ride || !walker->world) return at + DVec3(MoonPlace::UpAt(at) * Lift);
    const SceneObject& root = ride->Object();
    MoonPlace here(root.ExactPosition(), root.ForwardAxis());
    Vec3 from(at - here.position);
    float along = Dot(from, here.ahead), side = Dot(from, here.Right()) >= 0 ? Beside : -Beside;
    for (Vec3 offset : {Vec3(side, 0, along), Vec3(-side, 0, along), Vec3(0, 0, -BehindOrAhead),
                        Vec3(0, 0, BehindOrAhead)}) {
        auto there = VehicleStand::Standing(VehicleStand::Soles(*walker->world, root, here.Offset(offset)));
        if (there && !VehicleStand::WallBetween(*there, root)) return *there;
    }
    return VehicleStand::Beside(*walker->world, root, Beside, here.Right() * side);
}

void VaelVehiclePassenger::GetOut() {
    if (seat == 0) return;
    DVec3 spot = ExitSpot();
    const auto* spec = VaelPrototypeCatalog::Vehicle(row);
    Clear();
    walker->LeaveVehicle(spot);
    if (auto* prompts = Object().Get<Prompts>())
        prompts->Notice(VaelLoc::F("Exited {0}", VaelLoc::Lower(VaelLoc::T(spec->name))), 4);
}
