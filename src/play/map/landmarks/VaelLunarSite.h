#pragma once
#include "play/map/landmarks/IVaelLandmarkView.h"

/// One survey site: an old lander, rover or wreck, and beside it a stake that comes out of the ground while
/// the player surveys the site, and then stays.
class VaelLunarSite final : public IVaelLandmarkView {
    COMPONENT(VaelLunarSite, IVaelLandmarkView);

public:
    void SetUp(VaelWorld& world, int landmark) override;
    void Raise() override { raised = true; }
    void Lower() override { raised = false; }
    DVec3 Head() const override;
    float StakeRisen() const { return risen; } ///< how far the stake has come out of the ground, 0 to 1

    void Update();

private:
    void ShowStake();
    void MakeSolid(bool on);
    bool SomebodyInside() const;

    Ref<VaelWorld> world;
    Ref<SceneObject> stake;
    DVec3 stakeFoot{0};
    Vec3 stakeUp{0};
    bool raised = false, solid = true;
    float risen = 0;
};
