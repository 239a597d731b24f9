#pragma once
#include "Game.h"
#include "engine/graphics/ParticleEmitter.h"
#include "engine/scene/SceneObject.h"
#include "play/dust/DustPrintMap.h"
#include "world/dust/view/DustRandom.h"

#include <vector>

class VaelWorld;

/// The prints that boots and tyres leave in the dust round this computer's player, and the puffs of dust at
/// footfalls. Only for show: nothing is saved or sent. On the world's object.
class VaelDustPrints final : public Component {
    COMPONENT(VaelDustPrints);

public:
    /// The world's prints, made at the first call.
    static VaelDustPrints& For(VaelWorld& world);

    /// Whether enough dust lies at a point to take a print.
    bool Dusty(Vec3 point) const;
    /// Leaves the print of a boot. `toward` points from the heel to the toes; `strength` is 1 for an ordinary
    /// step.
    void Boot(Vec3 ankle, Vec3 toward, Vec3 up, float strength);
    /// Leaves a piece of a tyre's track. `travelled` is how far the wheel has rolled. The call adds to it, so
    /// that the tread continues without a seam.
    void Tread(Vec3 from, Vec3 to, float width, float strength, float& travelled);
    /// The dust that a footfall stirs up; `strength` from 0 to 1.
    void Puff(Vec3 point, Vec3 up, Vec3 motion, float strength);

    const DustPrintMap& Map() const { return map; }
    const std::vector<DustPrintMap::Stamp>& Waiting() const { return stamps; }
    const ParticleEmitter* Puffs() const { return puffs; }

    void LateUpdate();

protected:
    void OnCreated() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    Vec3 RandomInPlane(Vec3 up);

    Ref<VaelWorld> world;
    DustPrintMap map;
    std::vector<DustPrintMap::Stamp> stamps; ///< not drawn yet
    Ref<ParticleEmitter> puffs;
    DustRandom random{0x2545F491};
};
