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

/// What the machines and panels of the power grid have in common: they show what the world's production does,
/// as long as somebody sees them, and hum near by. Each lamp, gauge and glass is a renderer of its own,
/// because each is given a value of its own.
class VaelProductionView : public Component {
    COMPONENT(VaelProductionView);

public:
    void Update();

    /// 0 before a, 1 after b, smooth between them.
    static float Ramp(float progress, float a, float b);
    /// Up from a to b, down from c to d.
    static float Pulse(float progress, float a, float b, float c, float d);

protected:
    void OnCreated() override;
    void OnStart() override;
    void OnDisabled() override;

    /// Poses all parts for a machine that does nothing. Called once the parts know where they rest.
    virtual void Rest() = 0;
    /// `seconds` is very long when it was out of sight: then all parts go to where they should be by now.
    virtual void Animate(const VaelProductionState& state, float seconds) = 0;
    virtual float HumLevel(const VaelProductionState&) const { return 0; }

    static void SetLevel(Renderer* lamps, float level); ///< 0 to 1
    static void SetGlow(Renderer* lamp, Vec3 colour);   ///< light
    /// Shows what is in a sight glass, between two heights of the model.
    void SetFill(Renderer* glass, float bottom, float top, float level) const;
    /// Whether a machine needs power and has none.
    static bool Starved(const VaelProductionState& state);
    /// Blinks once a second, so that starved machines can be seen from afar.
    static Vec3 Alarm();
    void OneShot(const std::shared_ptr<AudioClip>& clip, float volume) const;

private:
    bool InSight();
    void Hum(float level);

    Ref<VaelWorld> world;
    StructureId id;
    Ref<const Renderer> body; ///< its largest part: once that is seen, it is worth moving
    Ref<AudioSource> hum;
    bool seen = false;
};
