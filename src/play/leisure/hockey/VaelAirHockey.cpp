#include "play/leisure/hockey/VaelAirHockey.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/input/Input.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "play/crew/VaelCrewSession.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/leisure/hockey/HockeyMessages.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/tools/pose/PoseMaths.h"
#include "play/vehicles/tricks/VaelConfetti.h"
#include "services/audio/VaelOneShot.h"
#include "services/input/VaelInput.h"
#include "services/input/VaelTouchPointer.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/screen/Screen.h"
#include "world/VaelWorld.h"

using Player = HockeyTable::Player;

namespace {

// The eyes of the player at +x, and the point at which they look: metres, on the table's own axes
constexpr Vec3 EyesAt{1.69f, 1.93f, 0}, EyesOn{0.75f, VaelAirHockey::Surface, 0};
constexpr float GoalDip = 0.06f; // metres by which a puck sinks in a goal
constexpr float SeenWithin = 40; // metres; crewmates farther away aren't sent the puck's and mallets' places
// Metres from a table's middle within which players stand at the table.
constexpr float EndReach = 3;

// How far the pointer moves at a sensitivity of 1, in heights of the picture: per count of the mouse, and per
// second with the stick fully pushed
constexpr float MouseGain = 0.4f / 1080, StickGain = 0.7f;
constexpr double SampleSeconds = 1 / 30.0, SoundSeconds = 0.05;

constexpr Colour ScoreColour{0.45f, 0.92f, 1, 1}, AimColour{0.3f, 0.9f, 1, 0.55f};
constexpr Vec2 ScoreSize(420, 75); // millimetres

Vec3 OnSurface(Vec2 at, float above = 0) { return {at.x, VaelAirHockey::Surface + above, at.y}; }

const std::shared_ptr<Mesh>& AimRing() {
    static const auto mesh = [] {
        constexpr uint32_t Corners = 40;
        constexpr float Inner = 1.05f * HockeyTable::MalletRadius, Outer = 1.3f * HockeyTable::MalletRadius;
        MeshData data;
        for (uint32_t i = 0; i < Corners; i++) {
            float angle = 2 * Pi * float(i) / Corners;
            Vec3 way(std::cos(angle), 0, std::sin(angle));
            data.positions.push_back(way * Inner);
            data.positions.push_back(way * Outer);
            uint32_t a = 2 * i, b = 2 * ((i + 1) % Corners);
            data.indices.insert(data.indices.end(), {a, b, a + 1, b, b + 1, a + 1});
        }
        data.normals.assign(data.positions.size(), Up);
        return std::make_shared<Mesh>("Air hockey aim ring", std::move(data));
    }();
    return mesh;
}

} // namespace

// Who plays

void VaelAirHockey::OnStart() {
    for (SceneObject* moving : {puck.Get(), malletLeft.Get(), malletRight.Get()}) {
        if (!moving) continue;
        // If moving parts cast shadows, the hall's lamps would need new shadow maps in each frame.
        for (MeshRenderer* part : moving->AllInChildren<MeshRenderer>())
            part->options.castShadows = CastShadows::Off;
    }
    scores[0] = AddScore(displayLeft);
    scores[1] = AddScore(displayRight);
    ShowScore();
    Place();
    VaelLoc::Changed().Add(this, &VaelAirHockey::ShowScore);
    table.Scored.Add([this](int scorer) { Celebrate(scorer); });
    table.Bounced.Add([this](HockeyTable::Hit what, float speed) { SoundHit(what, speed); });
    table.Decided.Add([this] { TellDecision(); });

    auto* lounge = Object().InParents<VaelGameLounge>();
    if (!lounge) return;
    for (int side : {0, 1}) {
        if (VaelLoungeSpot* spot = Spot(side))
            spot->eyes = [this, side] {
                View view = ViewOf(side);
                return VaelLoungeSpot::Eyes{PointOf(Object(), view.from), Object().Rotation() * view.turn};
            };
    }
    lounge->Changed.Add(this, &VaelAirHockey::SpotChanged);
    VaelWorld* world = lounge->World();
    if (!world) return;
    WorldCrew& crew = world->crew;
    auto listen = [&]<class M>(M) {
        crew.On<M>().Add(
            this, static_cast<void (VaelAirHockey::*)(const M&, const CrewSender&)>(&VaelAirHockey::Hear));
    };
    listen(HockeyMallet());
    listen(HockeyPuck());
    listen(HockeyServe());
    listen(HockeyGoal());
    listen(HockeyAsked());
    crew.Arrived.Add(this, &VaelAirHockey::Answer);
}

VaelLoungeSpot* VaelAirHockey::Spot(int side) const {
    const auto* lounge = Object().InParents<VaelGameLounge>();
    using Kind = VaelLoungeSpot::Kind;
    return lounge ? lounge->SpotOf(side ? Kind::HockeyRight : Kind::HockeyLeft) : nullptr;
}

Player VaelAirHockey::Plays(int side) const {
    const VaelLoungeSpot *spot = Spot(side), *other = Spot(1 - side);
    if (!spot) return Player::Nobody;
    if (spot->Mine()) return Player::Local;
    if (spot->Crewmate()) return Player::Crewmate;
    return other && other->Mine() ? Player::Computer : Player::Nobody;
}

void VaelAirHockey::SpotChanged(VaelLoungeSpot& spot) {
    if (&spot != Spot(0) && &spot != Spot(1)) return;
    int before = table.LocalSide();
    table.SetPlayers(Plays(0), Plays(1));
    int local = table.LocalSide();
    if (local == before) return;
    pointer.reset();
    if (local >= 0 && table.Plays(1 - local) == Player::Crewmate && Station() >= 0)
        spot.lounge->World()->crew.Send(HockeyAsked{uint8_t(Station())});
}

void VaelAirHockey::Offer(Prompts& prompts) {
    using Kind = VaelLoungeSpot::Kind;
    if (const auto* lounge = Object().InParents<VaelGameLounge>())
        lounge->OfferNearer(prompts, Kind::HockeyLeft, Kind::HockeyRight);
}

VaelAirHockey* VaelAirHockey::Nearest(DVec3 to, int& side) {
    VaelAirHockey* nearest = nullptr;
    double within = EndReach;
    for (VaelAirHockey* one : FindAll<VaelAirHockey>()) {
        double away = Distance(one->Object().ExactPosition(), to);
        if (away < within) {
            nearest = one;
            within = away;
        }
    }
    if (nearest) side = Dot(Way(nearest->Object().ExactPosition(), to), nearest->Object().RightAxis()) >= 0;
    return nearest;
}

void VaelAirHockey::Update() {
    if (int side = table.LocalSide(); side >= 0) Steer(side);
    if (table.Still()) return;
    table.Step(Time::Delta());
    Place();
    TellSamples();
}

// Steering the mallet

VaelAirHockey::View VaelAirHockey::ViewOf(int side) const {
    Vec3 sign(side ? 1 : -1, 1, 1);
    const Camera* eyes = Camera::Main();
    return {.from = EyesAt * sign,
            .turn = Look((EyesOn - EyesAt) * sign),
            .tangent = std::tan((eyes ? eyes->fieldOfView : 60) / 2 * DegreesToRadians),
            .aspect = eyes ? eyes->Aspect() : 16 / 9.0f};
}

std::optional<Vec2> VaelAirHockey::View::OnTable(Vec2 pointer) const {
    Vec3 way = turn * Vec3((2 * pointer.x - aspect) * tangent, (2 * pointer.y - 1) * tangent, 1);
    if (way.y > -1e-3f) return std::nullopt;
    Vec3 at = from + way * ((Surface - from.y) / way.y);
    return Vec2(at.x, at.z);
}

Vec2 VaelAirHockey::View::PointerAt(Vec2 place) const {
    Vec3 seen = glm::inverse(turn) * (OnSurface(place) - from);
    return (Vec2(seen.x, seen.y) / (seen.z * tangent) + Vec2(aspect, 1)) / 2.0f;
}

Vec2 VaelAirHockey::PointerMove(const View& view) const {
    if (VaelTouchPointer::Held())
        return VaelTouchPointer::Position() / std::max(Canvas::ScreenSize().y, 1.0f) - *pointer;
    const VaelUserSettings& settings = VaelUserSettings::Current();
    Vec2 stick = VaelInput::LeftStick(), move(0);
    if (const Mouse* mouse = VaelInput::PlayMouse())
        move += mouse->movement * (MouseGain * settings.mouseSensitivity);
    if (Dot(stick, stick) > 0.02f)
        move += stick * (StickGain * settings.controllerSensitivity * Time::Delta());
    return move;
}

/// Moves the mallet with the pointer. The pointer stays where the mallet can follow, so that each movement of
/// the hand has an effect.
void VaelAirHockey::Steer(int side) {
    if (Time::Scale() <= 0 || Screen::TakesAll()) return;
    View view = ViewOf(side);
    if (!pointer) {
        table.Steer(side, table.Mallet(side));
        pointer = view.PointerAt(table.Mallet(side));
    }
    Vec2 move = PointerMove(view);
    if (move == Vec2(0)) return;
    if (auto place = view.OnTable(glm::clamp(*pointer + move, Vec2(0), Vec2(view.aspect, 1))))
        table.Steer(side, *place);
    pointer = view.PointerAt(table.Target(side));
}

// What is seen and heard

DVec3 VaelAirHockey::MalletWorld(int side) const { return PointOf(Object(), OnSurface(table.Mallet(side))); }

void VaelAirHockey::Place() {
    Vec2 at = table.ShownPuck();
    float dip = Clamp01((std::abs(at.x) - HockeyTable::HalfLength) / 0.064f) * GoalDip;
    if (puck) puck->SetLocalPose(DVec3(OnSurface(at, -dip)), AxisTurn(Up, table.PuckTurn()));
    if (malletLeft) malletLeft->SetLocalPosition(DVec3(OnSurface(table.Mallet(0))));
    if (malletRight) malletRight->SetLocalPosition(DVec3(OnSurface(table.Mallet(1))));
    if (table.Goals() != shown) ShowScore();
    if (pointer) ShowAim();
}

void VaelAirHockey::ShowAim() const {
    static const auto light = std::make_shared<Material>("Vael/BuildMark");
    const SceneObject::WorldPose& pose = Object().World();
    DMat4 at(Compose(Vec3(0), pose.rotation, Vec3(1)));
    at[3] = DVec4(PointOf(Object(), OnSurface(table.Target(table.LocalSide()), 0.0015f)), 1);
    ShaderValues values;
    values.Set("_BaseColor", AimColour);
    DrawMesh(AimRing(), 0, light, at, {.castShadows = CastShadows::Off, .receiveShadows = false}, &values);
}

Ref<Text> VaelAirHockey::AddScore(SceneObject* display) const {
    if (!display) return nullptr;
    SceneObject& object = SceneObject::Create("Score", display);
    Canvas& canvas = object.Add<Canvas>();
    canvas.SetInWorld(true);
    canvas.SetTakesPointer(false);
    object.Get<Element>()->SetSize(ScoreSize);
    object.SetLocalPose(DVec3(0, 0, 0.002), Look(-Forward), Vec3(0.001f));
    Element& place = Element::Create("Goals", &object);
    place.Stretch();
    Text& text = place.Object().Add<Text>();
    text.SetFont(VaelFonts::Bold());
    text.SetAutoSize(30, 62);
    text.SetAlignment(AlignX::Centre, AlignY::Middle);
    text.SetWrap(false);
    text.SetColour(ScoreColour);
    return text;
}

std::string VaelAirHockey::Label(int viewer) const {
    const HockeyTable::Score& score = table.Goals();
    if (int winner = score.Winner(); winner >= 0)
        return std::string(winner == viewer ? VaelLoc::T("WIN") : VaelLoc::T("LOSE"));
    return std::to_string(score.goals[size_t(viewer)]) + " - " +
           std::to_string(score.goals[size_t(1 - viewer)]);
}

void VaelAirHockey::ShowScore() {
    shown = table.Goals();
    for (int side : {0, 1}) {
        if (scores[side]) scores[side]->SetText(Label(side));
    }
}

void VaelAirHockey::SoundHit(HockeyTable::Hit what, float speed) {
    constexpr float Faintest = 0.35f, Loudest = 2.2f; // m/s: slower hits are silent, faster ones no louder
    auto library = VaelOneShot::Library();
    if (speed < Faintest || Time::Now() < nextSound || !library) return;
    nextSound = Time::Now() + SoundSeconds;
    float hard = Clamp01(speed / Loudest);
    bool rail = what == HockeyTable::Hit::Rail;
    VaelOneShot::Play(rail ? library->hockeyWall : library->hockeyHit,
                      PointOf(Object(), OnSurface(table.ShownPuck())), Clamp01(hard + 0.25f) * 0.8f,
                      random::Range(0.94f, 1.06f) * (rail ? 0.9f + hard * 0.25f : 1), 14);
}

void VaelAirHockey::Celebrate(int scorer) {
    constexpr float AboveGoal = 0.2f, ConfettiAbove = 0.3f;
    bool won = table.Goals().Winner() >= 0;
    DVec3 goal = PointOf(Object(), OnSurface({scorer ? -1 : 1, 0}, AboveGoal));
    if (auto library = VaelOneShot::Library()) {
        VaelOneShot::Play(library->hockeyGoal, goal, 0.8f, 1, 18);
        if (won) VaelOneShot::Play(library->trickLanded, goal, 0.7f, 1, 18);
    }
    VaelConfetti::Burst(goal + DVec3(Object().UpAxis() * ConfettiAbove), Object().UpAxis(), won ? 120 : 40);
    if (table.Runs() && Station() >= 0)
        Object().InParents<VaelGameLounge>()->World()->crew.Send(
            HockeyGoal{uint8_t(Station()), uint8_t(scorer), table.Goals()});
}

// With the crew

int VaelAirHockey::Station() const {
    const auto* lounge = Object().InParents<VaelGameLounge>();
    return lounge ? lounge->Station() : -1;
}

void VaelAirHockey::TellDecision() {
    if (Station() >= 0)
        Object().InParents<VaelGameLounge>()->World()->crew.Send(
            HockeyServe{uint8_t(Station()), table.Now(), table.Goals()});
}

/// Sends the state of the game to a crewmate, if the player plays here.
void VaelAirHockey::Answer(Machine machine) {
    if (table.LocalSide() >= 0 && Station() >= 0)
        Object().InParents<VaelGameLounge>()->World()->crew.SendTo(
            machine, HockeyServe{uint8_t(Station()), table.Now(), table.Goals()});
}

void VaelAirHockey::TellSamples() {
    const VaelCrewSession* session = VaelCrewSession::Instance();
    int station = Station();
    if (table.LocalSide() < 0 || !session || station < 0 || Time::Unscaled() < nextSample) return;
    nextSample = Time::Unscaled() + SampleSeconds;
    WorldCrew& crew = Object().InParents<VaelGameLounge>()->World()->crew;
    for (auto& [id, crewmate] : session->Crewmates()) {
        if (!crewmate || Distance(crewmate->Object().ExactPosition(), Object().ExactPosition()) > SeenWithin)
            continue;
        for (int side : {0, 1}) {
            if (Plays(side) == Player::Local || Plays(side) == Player::Computer)
                crew.SendTo({id}, HockeyMallet{uint8_t(station), uint8_t(side), table.Mallet(side)});
        }
        if (table.TellsPuck()) crew.SendTo({id}, HockeyPuck{uint8_t(station), table.Now()});
    }
}

/// Whether a crewmate's message counts. While the player plays here, only the one opposite can change the
/// game.
bool VaelAirHockey::Counts(int station, const CrewSender& from) const {
    if (station != Station()) return false;
    int local = table.LocalSide();
    return local < 0 || Spot(1 - local)->Crewmate() == from.machine;
}

void VaelAirHockey::Hear(const HockeyMallet& told, const CrewSender& from) {
    if (Counts(told.station, from)) table.HearMallet(told.side, told.at);
}
void VaelAirHockey::Hear(const HockeyPuck& told, const CrewSender& from) {
    if (Counts(told.station, from)) table.HearPuck(told.puck);
}
void VaelAirHockey::Hear(const HockeyServe& told, const CrewSender& from) {
    if (Counts(told.station, from)) table.HearServe(told.puck, told.goals);
}
void VaelAirHockey::Hear(const HockeyGoal& told, const CrewSender& from) {
    if (Counts(told.station, from)) table.HearGoal(told.goals, told.scorer);
}
void VaelAirHockey::Hear(const HockeyAsked& told, const CrewSender& from) {
    if (told.station == Station()) Answer(from.machine);
}
