#include "play/audio/radio/VaelRadioStation.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "play/audio/radio/RadioDisplay.h"
#include "play/audio/radio/VaelRadioPlayer.h"
#include "rules/audio/RadioTimeline.h"
#include "world/VaelWorld.h"
#include "world/audio/WorldRadio.h"

#include <algorithm>

namespace {

constexpr float NearDistance = 40;   // metres from the camera; beyond, nothing moves and the display is off
constexpr float ConeTravel = 0.012f; // metres that the loudest bass moves a speaker's cone
constexpr float NeedleSwing = 60;    // degrees to either side
constexpr Colour LampColour{0.2f, 0.8f, 1, 1}, BeaconColour{1, 0.45f, 0.1f, 1};

} // namespace

VaelRadioStation::VaelRadioStation() = default;
VaelRadioStation::~VaelRadioStation() = default;

void VaelRadioStation::OnCreated() {
    speaker = Object().FindDeep("Radio | speaker");
    anchor = Object().FindDeep("Radio | screen anchor");
    if (!speaker) speaker = anchor;
    needle = Object().FindDeep("Radio | dial needle");
    if (needle) needleRest = needle->LocalRotation();
    body = Object().Get<MeshRenderer>();
    for (MeshRenderer* renderer : Object().AllInChildren<MeshRenderer>()) {
        SceneObject& part = renderer->Object();
        if (part.Name().starts_with("Radio | cone")) cones.push_back({part, Vec3(part.LocalPosition())});
        if (part.Name().starts_with("Radio | level LED")) lamps.push_back(renderer);
        if (part.Name() == "Radio | beacon") beacon = renderer;
    }
    std::ranges::sort(lamps, {}, [](const Ref<MeshRenderer>& lamp) { return lamp->Object().Name(); });
}

void VaelRadioStation::LateUpdate() {
    if (!world) world = Object().InParents<VaelWorld>();
    const Camera* camera = Camera::Main();
    if (!world || !camera || Distance(camera->Object().Position(), Object().Position()) > NearDistance) {
        if (display) display->Hide();
        return;
    }
    if (body && !body->Seen()) return; // behind a wall, or behind the player's back
    const VaelRadioPlayer* player = VaelRadioPlayer::Local();
    const VaelRadioState& radio = world->radio.State();
    VaelRadioState::Moment moment = player ? player->Moment() : world->radio.Now();
    Animate(radio, moment);
    if (!anchor) return;
    if (!display) display = std::make_unique<RadioDisplay>(*anchor);
    display->Show(radio, moment, player);
}

void VaelRadioStation::Glow(MeshRenderer* lamp, const Colour& colour, float strength) {
    if (lamp) lamp->values.Set("_EmissionColor", Vec4(Vec3(colour.r, colour.g, colour.b) * strength, 1));
}

void VaelRadioStation::Animate(const VaelRadioState& radio, const VaelRadioState::Moment& moment) {
    const VaelRadioPlayer* player = VaelRadioPlayer::Local();
    bool live = player && player->Playing();
    float bass = player ? player->Bass() : 0, level = player ? player->Level() : 0;

    for (const Cone& cone : cones) {
        if (!cone.part) continue;
        Quat toParent = Inverse(cone.part->Parent()->Rotation()) * Object().Rotation();
        cone.part->SetLocalPosition(DVec3(cone.rest + toParent * Forward * (bass * ConeTravel)));
    }
    float all = float(lamps.size());
    for (size_t i = 0; i < lamps.size(); i++) {
        bool lit = live && float(i) < all * level * 1.15f, top = float(i) >= 0.8f * all;
        Glow(lamps[i], top ? BeaconColour : LampColour, lit ? 3.2f : 0.08f);
    }
    Glow(beacon, BeaconColour, live ? bass * 6 + 0.6f : 0.25f);

    if (!needle) return;
    float way = 0; // how much of the queue has played, 0 to 1
    if (const VaelRadioState::Entry* entry = radio::EntryAt(radio, moment.index))
        way = (Clamp01(moment.position / radio::Length(entry->track)) + float(moment.index)) /
              float(radio.queue.size());
    // For somebody in front of it, the needle goes from left to right.
    Quat wanted = AxisTurn(Forward, 2 * NeedleSwing * Clamp01(way) - NeedleSwing) * needleRest;
    needle->SetLocalRotation(Slerp(needle->LocalRotation(), wanted, Ease(6, Time::UnscaledDelta())));
}
