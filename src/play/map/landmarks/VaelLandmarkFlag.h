#pragma once
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/BoxCollider.h"
#include "play/map/landmarks/IVaelLandmarkView.h"
#include "play/map/landmarks/VaelFlagCloth.h"

#include <optional>

/// One country's flag. It hangs tangled round its pole, loosens and trembles while a player holds the key,
/// and unfurls once it is raised; then its lamp is lit.
class VaelLandmarkFlag final : public IVaelLandmarkView {
    COMPONENT(VaelLandmarkFlag, IVaelLandmarkView);

public:
    // Parts of its model
    Ref<SceneObject> plate, mast;
    Ref<MeshRenderer> cloth, lamp;
    Ref<BoxCollider> aim; ///< what the player looks at; as wide as the cloth is now
    float plateRadius = 0.225f;

    void SetUp(VaelWorld& world, int landmark) override;
    void Raise() override;
    void Lower() override;
    DVec3 Head() const override;
    float Tangle() const { return tangle; } ///< 1: wound up, 0: free

    void Update();

private:
    struct Shake {
        float pitch = 0, roll = 0; ///< degrees
    };
    void Stand(Vec3 direction, float turn);
    bool Loosen();
    Shake Move(VaelFlagCloth::Motion& motion, float change);
    bool Flourish(VaelFlagCloth::Motion& motion, Shake& shake) const;
    void Draw(const VaelFlagCloth::Motion& motion, bool near);
    void FitAim();
    void Light();

    Ref<VaelWorld> world;
    int index = -1;
    bool raised = false;
    float width = 1, tangle = 1;
    float phase = 0;             ///< seconds by which it waves ahead of others
    float held = 0, heldFor = 0; ///< how much it trembles, 0 to 1; seconds
    double letGo = -1;           ///< game time at which it was raised here; −1: before
    float letGoFrom = 0;         ///< its tangle then
    std::optional<VaelFlagCloth> sheet;
    bool drawn = false; ///< as it hangs now
};
