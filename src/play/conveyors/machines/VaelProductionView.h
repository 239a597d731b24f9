#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"
#include "rules/records/Ids.h"

namespace engine {
class AudioClip;
class AudioSource;
} // namespace engine
class VaelWorld;
struct VaelProductionState;

/// The base class of all views of machines and panels in the power grid. Moves their parts while they are in
/// sight, and lets them hum near the player. Each row of lamps, each glowing part and each sight glass needs
/// a renderer of its own, as it gets shader values of its own.
class VaelProductionView : public Component {
    COMPONENT(VaelProductionView);

public:
    void Update();

    /// 0 before a, 1 after b, smooth between them.
    static float Ramp(float progress, float a, float b);
    /// Rises from 0 to 1 between a and b, and falls back to 0 between c and d.
    static float Pulse(float progress, float a, float b, float c, float d);

protected:
    void OnCreated() override;
    void OnStart() override;
    void OnDisabled() override;

    /// Shows the machine as it is when it does nothing. Called once, when the model has set the view's parts.
    virtual void Rest() = 0;
    /// Moves the parts as far as they get in `seconds`. When the machine comes into sight, `seconds` is so
    /// large that they go straight to where they should be by now.
    virtual void Animate(const VaelProductionState& state, float seconds) = 0;
    virtual float HumLevel(const VaelProductionState&) const { return 0; }

    static void SetLevel(Renderer* lamps, float level); ///< share of the lamps that are lit, 0 to 1
    static void SetGlow(Renderer* lamp, Vec3 colour);   ///< linear colour
    /// Fills a sight glass up to `level`: 0 stands for `bottom`, 1 for `top`. Both are heights above the
    /// model's origin.
    void SetFill(Renderer* glass, float bottom, float top, float level) const;
    /// Whether a machine gets less than 8 % of the power that it needs (`StallPower`), and so stands still.
    static bool Starved(const VaelProductionState& state);
    /// The colour of a lamp that blinks once per second, so that starved machines can be seen from afar.
    static Vec3 Alarm();
    void OneShot(const std::shared_ptr<AudioClip>& clip, float volume) const;

private:
    bool InSight();
    float Hushed(float level);
    void Hum(float level);

    Ref<VaelWorld> world;
    StructureId id;
    Ref<const Renderer> body; ///< the model's largest part; `Animate` is only called while it is in sight
    Ref<AudioSource> hum;
    bool seen = false;
    float heard = 0;      ///< how much of its hum would reach the player if nothing turned it down, 0 to 1
    float hush = 1;       ///< what its volume is multiplied by because of the other machines
    double nextCount = 0; ///< game time at which `hush` is worked out again
};
