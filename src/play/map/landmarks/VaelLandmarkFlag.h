#pragma once
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/BoxCollider.h"
#include "play/map/landmarks/IVaelLandmarkView.h"
#include "play/map/landmarks/VaelFlagCloth.h"

#include <optional>

/// One country's flag. It hangs tangled round its pole, loosens and trembles while the player at this
/// computer untangles it, and unfurls once it is raised; then its lamp is lit.
class VaelLandmarkFlag final : public IVaelLandmarkView {
    COMPONENT(VaelLandmarkFlag, IVaelLandmarkView);

public:
    // Parts of its model
    Ref<SceneObject> plate, mast;
    Ref<MeshRenderer> cloth, lamp;
    Ref<BoxCollider> aim; ///< what the player aims at; it follows the cloth's shape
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
    float phase = 0;             ///< seconds by which its waves are ahead of the game's clock
    float held = 0, heldFor = 0; ///< how much the flag trembles, 0 to 1, and for how many seconds already
    /// Game time at which it was raised while it was shown; −1 if it was raised earlier, or not at all.
    double letGo = -1;
    float letGoFrom = 0; ///< its tangle at that time
    std::optional<VaelFlagCloth> sheet;
    bool drawn = false; ///< whether the mesh shows the cloth's current tangle
};
