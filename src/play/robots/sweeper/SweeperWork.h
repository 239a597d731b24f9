#pragma once
#include "play/robots/cleaning/RobotWork.h"

#include <map>

class VaelOrveltRig;

/// What the big sweeper does differently from small robots: it goes wherever the nearest dust lies, sweeps
/// with its pads, and shoots what it has collected to a catcher instead of storing it in its dock.
class SweeperWork final : public RobotWork {
public:
    SweeperWork(VaelWorld& world, VaelRobotVacuum& body, const RobotHome& home, const VaelOrveltRig& rig);

private:
    void Decide() override;
    void Unload(float seconds) override;
    void Launch() override;
    bool Clean() override;
    void BinFull() override;
    void NextWork() override;
    void FinishHex() override;
    int ChooseHex(bool& taken) override;
    bool Stands(Vec2 at) const override;
    bool Go(Vec3 to, float speed, float seconds) override;
    float SweepSpeed() const override;

    bool StartLaunch();
    std::vector<int> NearestOpen() const;
    bool HasDust(int hex);
    void LookAt(int hex, int rings);
    void PlanLeg(Vec3 to);
    void LayStrokes(bool down);
    double Load() const;

    const VaelOrveltRig& rig;
    /// The hexes that it has finished or found clean, and until which game time it skips them.
    std::map<int, double> passed;

    bool fromHome = false; ///< whether it shoots from its dock
    double doorsShut = 0;  ///< game time at which the launcher's doors are shut again

    // A trip over ground that its map doesn't cover
    std::vector<Vec3> leg;
    double newLeg = 0;

    struct Pad {
        bool down = false;
        Vec3 at{0}, right{0}; ///< where its next stroke begins, and its right axis there
        double strokeAt = 0;
    };
    std::vector<Pad> pads;
};
