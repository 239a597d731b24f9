#include "play/onboarding/VaelEnding.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/input/Cursor.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/culling/VaelInteriorLit.h"
#include "play/player/walker/VaelWalker.h"
#include "play/sky/VaelSolarSystem.h"
#include "rules/numbers/CanvasOrders.h"
#include "rules/onboarding/EndingScore.h"
#include "rules/onboarding/EndingTimes.h"
#include "rules/places/MoonPlace.h"
#include "rules/regions/VaelRegions.h"
#include "services/input/VaelInput.h"
#include "services/session/VaelSession.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelLoc.h"
#include "ui/kit/UiKit.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldGround.h"
#include "world/save/WorldProgress.h"

namespace {

using Times = EndingTimes;

// Seconds between checks whether the moon is clean, and before the film for a player who comes back to a
// clean world.
constexpr double CheckSeconds = 0.5, ReturnSeconds = 4;
constexpr double AwaySeconds = 120; // a player who has pressed nothing for so long counts as away
// Metres above the camera up to which there may be a roof, and metres above that roof where the film begins.
constexpr float HighestRoof = 40, AboveRoof = 2;
constexpr float DarkSeconds = 0.8; // in which a film that begins above a roof fades in
// Seconds that the film advances in one frame, at most: so a slow frame doesn't skip the take-off.
constexpr float LongestStep = 0.1f;
constexpr float HushSeconds = 2.5f;
// In which the last section's glints fade. Seen from the rising camera, they would flash many times a second.
constexpr float GlintSeconds = 0.4f;
constexpr float SaveSeconds = 20; // how long the menu waits for the save after the film's end
// Half the width of the moon's shine, in radii of the moon
constexpr float ShineWidth = 1.7f;
// Metres from the camera to the picture of the Earth, and half its width in radii of the Earth
constexpr float EarthAway = 45'000, EarthWidth = 11;
// The light that runs across the moon begins and ends this many radii from the moon's middle.
constexpr float SweepReach = 1.6f;
constexpr Environment::Bloom Glare{.threshold = 0.95f, .intensity = 1.1f, .scatter = 0.75f};

constinit struct {
    bool playing = false;
    float hush = 0;
} now;

float Rise(float t) { return Smoothstep(Times::ShineFrom, Times::ShineFull, t); }
float Fade(float t) { return Smoothstep((t - Times::BlastAt) / 4); }
float Heat(float t) { return Smoothstep(Times::HeatFrom, Times::HeatFull, t); }
float Charge(float t) { return t < Times::BlastAt ? Smoothstep(Times::ChargeFrom, Times::BlastAt, t) : 0; }
float Beam(float t) {
    return Smoothstep((t - Times::BeamAt) * 2) * (1 + 0.25f * Heat(t)) *
           (1 - Smoothstep((t - Times::ChargeFrom) / 0.35f));
}

/// The light of a flash at the time `moment`: 0 before it, 1 at first, then fading.
float After(float t, float moment, float rate) { return t < moment ? 0 : std::exp(-rate * (t - moment)); }

/// A star with four long rays, four faint ones between them, a core and a halo.
std::shared_ptr<Texture> MakeStar() {
    constexpr int Side = 256;
    auto rays = [](float x, float y, float thin, float thinner) {
        return std::exp(-std::abs(y) * (thinner * std::abs(x) + thin));
    };
    auto square = [](float x) { return x * x; };
    std::vector<uint8_t> texels;
    texels.reserve(Side * Side * 4);
    for (int i = 0; i < Side * Side; i++) {
        float x = (float(i % Side) + 0.5f) / Side * 2 - 1, y = (float(i / Side) + 0.5f) / Side * 2 - 1;
        float a = 0.7071f * (x - y), b = 0.7071f * (x + y), far = x * x + y * y;
        float light = square(1 - std::abs(x)) * rays(x, y, 60, 140) +
                      square(1 - std::abs(y)) * rays(y, x, 60, 140) +
                      0.6f * (rays(b, a, 90, 200) * square(Clamp01(1 - 1.8f * std::abs(b))) +
                              rays(a, b, 90, 200) * square(Clamp01(1 - 1.8f * std::abs(a)))) +
                      std::exp(-60 * far) + 0.3f * std::exp(-9 * far);
        texels.insert(texels.end(), {255, 250, 236, uint8_t(Clamp01(light) * 255)});
    }
    TextureInfo info{.width = Side, .height = Side, .format = TextureFormat::Colour};
    return std::make_shared<Texture>("Ending glint", info, std::as_bytes(std::span(texels)));
}

std::shared_ptr<AudioClip> MakeScore() {
    return AudioClip::FromSamples("The ending", EndingScore::Make(), 2, EndingScore::Rate);
}

/// Returns where the film begins: where the camera is or, if it is in a room, above the roof, so that it
/// doesn't fly through it.
DVec3 InTheOpen(DVec3 eyes) {
    Vec3 up = MoonPlace::UpAt(eyes);
    RayHit roof;
    bool covered = VaelInteriorLit::RoomAt(eyes) != VaelInteriorLit::Room::None &&
                   RayCast(eyes + DVec3(up) * double(HighestRoof), -up, HighestRoof, roof);
    return covered ? eyes + DVec3(up) * double(HighestRoof - roof.distance + AboveRoof) : eyes;
}

void DrawBefore(const Camera& camera, const std::shared_ptr<Material>& material, Vec3 way, float width) {
    DMat4 place(Compose(way, Look(way), Vec3(width, width, 1)));
    place[3] += DVec4(camera.Object().ExactPosition(), 0);
    DrawMesh(Mesh::Quad(), 0, material, place, {.castShadows = CastShadows::Off, .receiveShadows = false},
             nullptr, &camera);
}

} // namespace

/// Sent to guests while the host's film plays.
struct VaelEnding::Began {
    static constexpr CrewKind Kind{CrewMessage::Ending, Way::FromHost};
    template <class V> void Visit(V&) {}
};

VaelEnding::VaelEnding() {
    closedBy = nullptr;
    // This screen needs no shade behind it, because the film fades with a veil of its own.
    shade = 0;
    fadeSeconds = 0.001f;
    order = canvasOrder::Ending;
}

bool VaelEnding::Playing() { return now.playing; }
float VaelEnding::Hush() { return now.hush; }
void VaelEnding::Play() {
    if (auto* ending = FindFirst<VaelEnding>()) ending->due = true;
}

bool VaelEnding::Finished(const VaelWorld& world) {
    const WorldSections& sections = world.sections;
    int count = sections.Regions() ? sections.Regions()->Count() : 0;
    return count > 0 && sections.CompletedCount() + sections.EmptyCount() >= count;
}

// Before the film

void VaelEnding::OnStart() {
    if (!walker || !walker->world) return;
    WorldCrew& crew = walker->world->crew;
    crew.Repeats<Began>(0.25, 2, [] { return now.playing ? std::optional<Began>(Began()) : std::nullopt; });
    crew.On<Began>().Add([self = Ref<VaelEnding>(this)](auto&, auto&) {
        if (self) self->due = true;
    });
}

/// Begins the film once all sections are clean. The host's sections decide, because a guest's may differ by
/// one for a moment.
void VaelEnding::Watch() {
    const VaelWorld& world = *walker->world;
    if (!arrived) {
        // A player who left before the film began to fade out sees it at the next visit. Guests see it when
        // the host does.
        bool seen = Finished(world) && (world.progress.FilmSeen() || !world.crew.IsHost());
        VaelSolarSystem::EarthGone() = seen;
        if (VaelSession::Loading() || VaelSession::Covered() || !walker->Arrived() || !world.ground.Ready())
            return;
        arrived = true;
        seenBefore = seen;
        if (Finished(world)) nextCheck = Time::Unscaled() + ReturnSeconds;
    }
    if (Time::Unscaled() >= nextCheck) {
        nextCheck = Time::Unscaled() + CheckSeconds;
        // If a robot cleans the last section while the player is away, the film waits for them.
        bool away = VaelInput::IdleSeconds() >= AwaySeconds;
        due |= !seenBefore && !away && world.crew.IsHost() && Finished(world);
    }
    if (due && !walker->Travelling()) Begin();
}

void VaelEnding::Begin() {
    const Camera& camera = *walker->viewCamera;
    const VaelWorld& world = *walker->world;
    // Screens may be open, for example if a robot has cleaned the last section.
    while (Screen* top = Topmost()) top->Close();
    const auto* sky = FindFirst<VaelSolarSystem>();
    Vec3 toEarth = sky && LengthSquared(sky->earthDirection) > 0.001f ? sky->earthDirection : Forward;
    const SceneObject& eye = camera.Object();
    DVec3 from = InTheOpen(eye.ExactPosition());
    dark = from != eye.ExactPosition();
    flight.emplace(VaelEndingFlight::Eye{from, eye.Rotation(), camera.fieldOfView, camera.nearPlane},
                   world.Object().ExactPosition(), world.settings.radius, toEarth,
                   VaelSolarSystem::SunDirectionAt(sky ? sky->LunarTime() : 0));
    now.playing = true;
    seconds = 0;
    shine = std::make_shared<Material>("Vael/EndingShine");
    if (auto look = world.ground.SurfaceMaterial()->GetTexture("_MoonLook")) shine->Set("_MoonLook", look);
    earth = std::make_shared<Material>("Vael/EndingEarth");
    earth->Set("_Earth", flight->Earth());
    if (sky) earth->Set("_Size", std::sin(sky->earthAngularRadius * DegreesToRadians));
    usualBloom = Environment::Current().bloom;
    usualPicture = CurrentGraphicsSettings();
    GraphicsSettings still = usualPicture;
    still.motionVectors = false;
    SetGraphicsSettings(still);
    score = RunTask(MakeScore);
    star = RunTask(MakeStar);
    Open();
    LogInfo("The ending: {} sections finished, {} empty, of {}.", world.sections.CompletedCount(),
            world.sections.EmptyCount(), world.sections.States().size());
}

// While the film plays

void VaelEnding::Build() {
    UiKit kit;
    glint = kit.Image(Root(), "Glint", nullptr, Colour(1, 1, 1, 0));
    glint->SetTakesPointer(false);
    veil = kit.Image(Root(), "Veil", nullptr, Colour(0, 0, 0, 0));
    veil->GetElement().Stretch();
}

void VaelEnding::LateUpdate() {
    if (!walker || !walker->world || !walker->viewCamera) return;
    if (!flight) return Watch();
    bool cut = dark && seconds == 0;
    seconds += std::min(Time::UnscaledDelta(), LongestStep);
    if (Topmost() == this) Cursor::Set({CursorLock::None, false}); // else another screen needs the cursor

    if (cut) return ShowVeil(); // the veil only shows from the next frame on, so the camera doesn't move yet
    while (!walker->Overview()) walker->CycleMapView(); // in this view, the player's body is drawn
    Camera& camera = *walker->viewCamera;
    VaelEndingFlight::Eye eye = flight->At(seconds);
    camera.Object().SetPose(eye.position, eye.rotation);
    camera.fieldOfView = eye.fieldOfView;
    camera.nearPlane = eye.nearPlane;
    VaelSolarSystem::SunShown() = flight->SunAt(seconds);
    VaelSolarSystem::EarthGone() = Clamp01((seconds - Times::BlastAt) / Times::BlastSeconds);

    now.hush = Smoothstep(seconds / HushSeconds);
    GlobalValues().Set("_VaelGlintsGone", Smoothstep(seconds / GlintSeconds));
    if (seconds >= Times::ShineFrom) {
        Sharpen();
        ShowMoon(camera);
    }
    if (seconds >= Times::BeamAt && seconds < Times::BlastAt + Times::BlastSeconds) ShowEarth(camera);
    float glare =
        std::max(0.7f * Rise(seconds) * (1 - Fade(seconds)), 0.5f * After(seconds, Times::BlastAt, 3));
    Environment::Current().bloom = {Lerp(usualBloom.threshold, Glare.threshold, glare),
                                    Lerp(usualBloom.intensity, Glare.intensity, glare),
                                    Lerp(usualBloom.scatter, Glare.scatter, glare)};
    ShowGlint(camera);
    ShowVeil();
    PlayScore();
    if (seconds >= Times::FadeFrom && !std::exchange(saved, true)) Save();
    if (seconds >= Times::End && (!saving || saving.Done() || seconds >= Times::End + SaveSeconds)) Leave();
}

/// Switches to full resolution: from space there is so little to draw that every graphics card can afford it.
void VaelEnding::Sharpen() const {
    if (Graphics::Software()) return;
    GraphicsSettings sharp = CurrentGraphicsSettings();
    sharp.renderScale = 1;
    sharp.mostPixels = 0;
    SetGraphicsSettings(sharp);
}

void VaelEnding::ShowMoon(const Camera& camera) const {
    Vec3 middle(walker->world->Object().ExactPosition() - camera.Object().ExactPosition());
    float radius = walker->world->settings.radius, away = Length(middle);
    // At −10 radii from the moon's middle, the light that runs across the moon can't be seen.
    Vec4 sweep(camera.Object().Rotation() * Normalize(Vec3(1, -1, 0)) / radius, -10);
    for (auto [from, length] :
         {std::pair(Times::SweepAt, Times::SweepSeconds), {Times::TingAt - 0.15f, 0.8f}}) {
        float way = (seconds - from) / length;
        if (way > 0 && way < 1) sweep.w = SweepReach * (2 * Smoothstep(way) - 1);
    }
    float rise = Rise(seconds), fade = Fade(seconds);
    shine->Set("_Centre", middle);
    shine->Set("_Radius", radius);
    shine->Set("_Shine", rise * (1 - 0.75f * fade));
    shine->Set("_Glow", rise * rise * (1 - fade));
    shine->Set("_Sweep", sweep);
    shine->Set("_Wiped", SweepReach * (2 * Smoothstep((seconds - Times::SweepAt) / Times::SweepSeconds) - 1));
    shine->Set("_Sun", flight->SunAt(seconds));
    shine->Set("_Earth", flight->Earth());
    shine->Set("_Fate", Vec4(Beam(seconds), seconds < Times::BlastAt ? Heat(seconds) : 0, Charge(seconds),
                             After(seconds, Times::BlastAt, 0.6f)));
    DrawBefore(camera, shine, middle * ((away - radius) / away), 2 * ShineWidth * radius);
}

void VaelEnding::ShowEarth(const Camera& camera) const {
    Vec3 middle(walker->world->Object().ExactPosition() - camera.Object().ExactPosition());
    float away = Length(middle), moon = std::asin(Clamp01(walker->world->settings.radius / away));
    Vec3 limb = RotateTowards(middle / away, flight->Earth(), moon * RadiansToDegrees);
    float heat = Heat(seconds);
    bool there = seconds < Times::BlastAt;
    earth->Set("_From", limb);
    earth->Set("_Beam", Beam(seconds));
    earth->Set("_Reach", Clamp01((seconds - Times::BeamAt) / 0.35f));
    earth->Set("_Heat", there ? heat : 0);
    earth->Set("_Charge", Charge(seconds));
    earth->Set("_Blast", Clamp01((seconds - Times::BlastAt) / Times::BlastSeconds));
    DrawBefore(camera, earth, flight->Earth() * EarthAway,
               2 * EarthWidth * earth->GetFloat("_Size") * EarthAway);
}

/// Shows a star on the moon's rim: on the Earth's side while the beam gathers and shines, and on the sun's
/// side at the end.
void VaelEnding::ShowGlint(const Camera& camera) {
    if (!glint->GetTexture() && star.Done()) glint->SetTexture(star.Result());
    float t = seconds, since = t - Times::BeamAt, light = 0;
    if (t >= Times::GlintFrom && t <= Times::GlintTo) {
        float gathered = Clamp01((t - Times::GlintFrom) / (Times::BeamAt - Times::GlintFrom));
        light = 0.7f * gathered * gathered + 0.5f * After(t, Times::BeamAt, 4) + 0.1f * Smoothstep(2 * since);
        light *= (1 + 0.08f * std::sin(41 * t)) * (1 - Smoothstep((t - Times::ChargeFrom) / 0.3f));
    }
    float ting = Clamp01((t - Times::TingAt) / Times::TingSeconds);
    float sparkle = ting > 0 && ting < 1 ? std::pow(std::sin(ting * Pi), 0.7f) : 0;

    DVec3 centre = walker->world->Object().ExactPosition();
    Vec3 way(Normalize(centre - camera.Object().ExactPosition()));
    Vec3 towards = light > 0 ? ProjectOnPlane(flight->Earth(), way) : flight->LastSun() - way;
    float size = light > 0 ? 0.5f * light : 0.4f * sparkle; // share of the window's height
    Vec3 seen =
        camera.WorldToView(centre + DVec3(Normalize(towards)) * double(walker->world->settings.radius));
    glint->SetAlpha(seen.z > 0 ? Clamp01(4 * size) : 0);
    glint->GetElement().SetPlace({.lowAnchor = Vec2(seen),
                                  .highAnchor = Vec2(seen),
                                  .size = Vec2(size * Root().Size().y),
                                  .turn = light > 0 ? 12 * t : 100 * (t - Times::TingAt)});
}

void VaelEnding::ShowVeil() {
    float after = seconds - Times::BlastAt, left = Clamp01(1 - after / 0.35f);
    float flash = after >= 0 ? 0.55f * left * left : 0;
    float black = Smoothstep((seconds - Times::FadeFrom) / Times::FadeSeconds);
    if (dark) black = std::max(black, 1 - Smoothstep(seconds / DarkSeconds));
    veil->SetColour(black > flash ? Colour(0, 0, 0, black) : Colour(1, 0.97f, 0.9f, flash));
}

void VaelEnding::PlayScore() {
    if (!music && score.Done()) {
        if (score.Failed()) LogError("The ending plays without music: {}", score.Error());
        music = Object().GetOrAdd<AudioSource>();
        if (!score.Failed()) {
            music->SetClip(score.Result());
            music->SetTime(std::min(seconds, music->Clip()->Length() - 0.1f)); // in step with the pictures
            music->Play();
        }
    }
    if (music) music->volume = VaelUserSettings::Current().effectsVolume;
}

// The end

/// Saves the world, except on a guest's computer: that is up to the host.
void VaelEnding::Save() {
    VaelWorld& world = *walker->world;
    if (Finished(world)) world.progress.MarkFilmSeen();
    if (world.crew.IsHost() && world.settings.persistCleaning) saving = world.progress.Save(true);
}

void VaelEnding::Leave() {
    if (std::exchange(leaving, true)) return;
    bool safe = !saving || (saving.Done() && !saving.Failed());
    if (!safe) LogError("The finished world could not be saved: {}", saving.Error());
    VaelSession::ReturnToMenu(safe ? std::string()
                                   : std::string(VaelLoc::T("The Vael is clean, but saving it failed.")));
}

void VaelEnding::OnDisabled() {
    now = {};
    VaelSolarSystem::SunShown().reset();
    VaelSolarSystem::EarthGone() = 0;
    GlobalValues().Set("_VaelGlintsGone", 0.0f);
    if (flight) {
        Environment::Current().bloom = usualBloom;
        SetGraphicsSettings(usualPicture);
    }
    flight.reset();
}
