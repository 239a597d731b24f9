#include "services/settings/VaelGameSettings.h"
#include "engine/audio/AudioMixer.h"
#include "engine/core/Application.h"
#include "engine/core/Preferences.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/platform/Window.h"
#include "services/settings/VaelGraphicsQuality.h"
#include "services/settings/VaelUserSettings.h"

#include <algorithm>

namespace {

using Quality = VaelGraphicsQuality;

/// The value of `MeshLodThreshold` that equals 1 in the engine's settings.
constexpr float UsualLodThreshold = 3;

/// Without a graphics card the processor fills every pixel, so there must be few of them, and few triangles.
/// The player may choose less resolution and anti-aliasing, but not more. Slow cards get more triangles, and
/// more of both if the player wishes.
GraphicsSettings ForProcessor(const GraphicsSettings& wished) {
    constexpr int Pixels = 930'000; // a window of 1280 x 720 in full
    // The render scale of the preset `Low`, with which most such computers begin, counts as full here.
    constexpr float Low = Quality::Presets[Quality::Low].renderScale;
    GraphicsSettings plain = GraphicsSettings::Plain();
    plain.renderScale = std::min(wished.renderScale / Low, 1.0f);
    plain.mostPixels = Pixels;
    // The temporal upscaler also smooths edges, but only on a graphics card. Here anti-aliasing replaces it.
    bool steady = wished.upscaler == Upscaler::Temporal;
    plain.antiAliasing = steady ? AntiAliasing::Fast : std::min(wished.antiAliasing, AntiAliasing::Fast);
    plain.keepsPace = Graphics::Software();
    plain.frameLimit = wished.frameLimit;
    plain.verticalSync = wished.verticalSync;
    if (!Graphics::Software()) {
        if (wished.renderScale > Low + 0.005f) plain.leastScale = wished.renderScale; // in large windows, too
        plain.antiAliasing = wished.antiAliasing;
        plain.upscaler = wished.upscaler;
        plain.meshDetailThreshold = wished.meshDetailThreshold;
        plain.stillDistance = wished.stillDistance;
        plain.textureMipLimit = wished.textureMipLimit;
        plain.forceAnisotropy = wished.forceAnisotropy;
    }
    return plain;
}

/// Whether a slow graphics card should draw in the same way as the processor: it does until the player asks
/// for something that this way lacks. It takes less time, and has better shadows than their lowest level.
bool DrawsLikeProcessor(const GraphicsSettings& wished) {
    return !Application::Mobile() && Quality::Integrated(Application::Facts().graphicsName) &&
           wished.upscaler != Upscaler::Temporal && wished.antiAliasing != AntiAliasing::Temporal &&
           wished.shadowCascades == 1 && !wished.contactShade;
}

/// Phones have more pixels than they can fill, and get warm. So the render scale is limited, and so is the
/// frame rate unless the player has chosen one.
void FitPhone(GraphicsSettings& picture, bool low) {
    float shortSide = float(std::min(Window::Size().x, Window::Size().y)), rows = low ? 640 : 760;
    picture.renderScale =
        std::min(picture.renderScale, std::clamp(rows / std::max(shortSide, 1.0f), 0.5f, 1.0f));
    if (picture.frameLimit == 0) picture.frameLimit = low ? 30 : 60;
}

} // namespace

GraphicsSettings VaelGameSettings::PictureFor(const VaelUserSettings& s) {
    GraphicsSettings picture;
    picture.renderScale = s.renderScale;
    picture.upscaler = Upscaler(s.upscaler);
    // The temporal upscaler also smooths edges.
    picture.antiAliasing =
        s.upscaler == Quality::UpscaleTemporal ? AntiAliasing::Off : AntiAliasing(s.antiAliasing);
    picture.shadowDistance = Quality::ShadowDistance(s.shadowQuality);
    picture.shadowCascades = Quality::ShadowCascadeCount(s.shadowQuality);
    picture.shadowMapSize = Quality::ShadowResolution(s.shadowQuality);
    picture.lampShadowAtlas = Quality::LampShadowAtlas(s.shadowQuality);
    picture.softShadows = Quality::SoftShadows(s.shadowQuality);
    picture.fineBloom = s.effectsQuality == 2;
    picture.contactShade = s.effectsQuality > 0;
    picture.motionVectors = s.motionBlur && !Application::Mobile();
    picture.textureMipLimit = s.textureQuality;
    picture.forceAnisotropy = s.textureQuality == 0;
    picture.meshDetailThreshold = Quality::MeshLodThreshold(s.objectDetail) / UsualLodThreshold;
    picture.verticalSync = s.vSync;
    picture.frameLimit = s.frameLimit;
    if (Application::Mobile()) FitPhone(picture, s.graphicsPreset == Quality::Low);
    return picture;
}

Event<>& VaelGameSettings::Applied() {
    static Event<> event;
    return event;
}

void VaelGameSettings::ResetState() {
    Applied().Clear();
    TerrainDetailScale = CapsuleDistanceScale = BeltMotionPixels = 1;
    DetailCullRatio = DetailCullDistance = 0;
    LampShadows = true;
}

void VaelGameSettings::Boot() {
    Apply();
    const VaelUserSettings& s = VaelUserSettings::Current();
    if (s.displayWidth <= 0) return;
    WindowMode mode = WindowMode(s.windowMode);
    // KDE ignores full screen for a window that it hasn't shown yet. GNOME ignores a new size for a window
    // that it has already shown.
    if (mode != WindowMode::Windowed) {
        Window::SetVerticalSync(false); // otherwise the next frame waits until this one is seen
        Window::Present();
    }
    Window::SetDisplay({s.displayWidth, s.displayHeight, mode, Preferences::GetInt(MonitorKey, -1)});
}

// Applies the preset that suits this computer, but keeps a lower render scale, and shadows that are switched
// off.
void VaelGameSettings::ChooseFirstPreset() {
    VaelUserSettings& s = VaelUserSettings::Current();
    float scale = s.renderScale;
    int shadows = s.shadowQuality;
    Quality::ApplyPreset(s, Quality::Detect());
    if (scale < s.renderScale - 0.005f) s.renderScale = scale;
    if (shadows == 0) s.shadowQuality = 0;
    s.graphicsPreset = Quality::Matching(s);
    s.Save();
}

/// Chooses the lowest preset on phones. This is done only once, so that the player's later choice is kept.
void VaelGameSettings::BeginLowOnPhones() {
    constexpr const char* Done = "Vael.MobileLowDefault.v1";
    if (!Application::Mobile() || Preferences::GetInt(Done)) return;
    VaelUserSettings& s = VaelUserSettings::Current();
    Quality::ApplyPreset(s, Quality::Low);
    s.graphicsPreset = Quality::Low;
    s.Save();
    Preferences::SetInt(Done, 1);
    Preferences::Save();
}

void VaelGameSettings::Apply() {
    BeginLowOnPhones();
    VaelUserSettings& s = VaelUserSettings::Current();
    if (s.graphicsPreset < 0) ChooseFirstPreset();
    s.Validate();

    AudioMixer::SetVolume(s.masterVolume);
    GraphicsSettings picture = PictureFor(s);
    SetGraphicsSettings(Graphics::Software() || DrawsLikeProcessor(picture) ? ForProcessor(picture)
                                                                            : picture);

    LampShadows = Quality::LampShadows(s.shadowQuality);
    TerrainDetailScale = Quality::TerrainScale(s.terrainDetail);
    CapsuleDistanceScale = Quality::CapsuleDistanceScale(s.objectDetail);
    DetailCullRatio = Quality::DetailCullRatio(s.objectDetail);
    DetailCullDistance = Quality::DetailCullDistance(s.objectDetail);
    BeltMotionPixels = Quality::BeltMotionPixels(s.objectDetail);
    Applied()();
}
