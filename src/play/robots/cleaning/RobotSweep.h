#pragma once
#include "Game.h"
#include "world/dust/strokes/CrewStroke.h"

#include <memory>

class RobotDrive;
class VaelRobotVacuum;
class VaelWorld;
struct RobotHome;

/// A robot's cleaning strokes: each joins the last one, and the dust goes into its bin.
class RobotSweep {
public:
    RobotSweep(VaelWorld& world, VaelRobotVacuum& body, const RobotHome& home)
        : world(world), body(body), home(home) {}

    /// Call this in each step in which the robot cleans.
    void Clean(const RobotDrive& drive) { Stroke(drive, false); }
    /// Cleans one strip, which has its ends, directions and size set. Strips of the same `chain` that
    /// continue each other are joined. Returns false if the world refuses it.
    bool Lay(CrewStroke strip, int chain);
    /// Ends the cleaning: a last stroke reaches to where the robot is.
    void Stop(const RobotDrive& drive);
    /// Call this when the robot was put elsewhere: the next stroke doesn't join the last.
    void Break() { begun = false; }
    /// How many strokes the world hasn't applied yet. The ground below them may still look dusty.
    int Waiting() const { return *waiting; }

private:
    void Stroke(const RobotDrive& drive, bool last);

    VaelWorld& world;
    VaelRobotVacuum& body;
    const RobotHome& home;
    std::shared_ptr<int> waiting = std::make_shared<int>(0);
    double next = 0; ///< game time of the next stroke
    bool begun = false;
    Vec3 at{0}, right{0}; ///< where the last stroke ended, and the direction to its right there
};
