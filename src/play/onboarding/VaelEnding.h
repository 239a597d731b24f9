#pragma once
#include "Game.h"
#include "engine/audio/AudioSource.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/tasks/Task.h"
#include "engine/ui/Image.h"
#include "play/onboarding/VaelEndingFlight.h"
#include "ui/screen/Screen.h"

namespace engine {
class Camera;
class Material;
} // namespace engine
class VaelWalker;
class VaelWorld;

/// The film that plays when the last section is clean: the camera leaves the player, the moon shines, its
/// beam burns the Earth away, the world is saved, and the menu follows. From then on this world's sky has no
/// Earth. In a crew it begins when the host's does. On an object of its own beside the player.
class VaelEnding final : public Screen {
    COMPONENT(VaelEnding, Screen);
    VaelEnding();

public:
    /// Whether the film is playing. Meanwhile the display hides, players can't travel, and no menu opens.
    static bool Playing();
    /// How far the radio has faded out for the film, 0 to 1.
    static float Hush();
    /// Starts the film as soon as it can, even if there is dust left. For developers, and for tests.
    static void Play();
    /// Whether nothing is left to clean.
    static bool Finished(const VaelWorld& world);

    Ref<VaelWalker> walker; ///< set by the scene

    void LateUpdate();

protected:
    void OnStart() override;
    void OnDisabled() override;
    void Build() override;
    bool Back() override { return true; } ///< the player can't leave the film early

private:
    struct Began;

    void Watch();
    void Begin();
    void Sharpen() const;
    void ShowMoon(const Camera& camera) const;
    void ShowEarth(const Camera& camera) const;
    void ShowGlint(const Camera& camera);
    void ShowVeil();
    void PlayScore();
    void Save();
    void Leave();

    // Before the film
    bool arrived = false;    ///< whether the world has been checked since the player arrived
    bool seenBefore = false; ///< whether the world was clean at that check, and shouldn't start the film
    bool due = false;
    double nextCheck = 0; ///< unscaled time

    // While the film plays
    std::optional<VaelEndingFlight> flight;
    float seconds = 0;
    bool dark = false; ///< whether the film begins above a roof, and fades in
    bool saved = false, leaving = false;
    Task<void> saving;
    Task<std::shared_ptr<AudioClip>> score;
    Ref<AudioSource> music;
    std::shared_ptr<Material> shine, earth;
    Task<std::shared_ptr<Texture>> star;
    Ref<Image> glint, veil;
    Environment::Bloom usualBloom;
    GraphicsSettings usualPicture;
};
