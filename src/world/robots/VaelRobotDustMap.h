#pragma once
#include "Game.h"
#include "rules/robots/GroundPlane.h"
#include "world/robots/RobotSite.h"

#include <map>
#include <span>
#include <unordered_map>
#include <vector>

class VaelRegions;
class VaelWorld;

/// A robot's picture of the dust in its area: a grid on the ground that is surveyed once and then kept true
/// by reading again what is still dusty. Main thread only.
class VaelRobotDustMap {
public:
    static constexpr float DirtyThreshold = 0.004f; ///< of full dust: thinner isn't worth a lane
    static constexpr int PassesBeforeIgnoring = 5;
    static constexpr double IgnoreSeconds = 240, RestSeconds = 600;

    /// `origin` is the dock, or the middle of another area; `spacing` lies between two cells, `height`,
    /// `radius` and `dock` are the robot's.
    VaelRobotDustMap(VaelWorld& world, const MoonPlace& origin, std::vector<int> hexes, float spacing,
                     float height, float radius = 1.2f, StructureId dock = {});
    /// Begins anew elsewhere. All points on the old plane are void.
    void Cover(const MoonPlace& origin, std::vector<int> hexes);

    bool Ready() const { return surveyed == cells.size(); }
    float SurveyProgress() const { return float(surveyed) / float(cells.size()); }
    /// Surveys for this many milliseconds.
    void Survey(double milliseconds);
    void SurveyNow();
    /// Once a frame: reads each dusty cell again about every `cycleSeconds`.
    void Step(float seconds, float cycleSeconds);
    /// How often all dusty cells have been read again.
    int Cycle() const { return cycle; }
    /// Something was built or removed here: looks again at what stands where.
    void Built();

    const GroundPlane& Plane() const { return plane; }
    RobotSite& Site() { return site; }
    const std::vector<int>& Hexes() const { return hexes; }
    /// A hex's corners on the plane.
    std::span<const Vec2> Outline(int hex) const;
    float Spacing() const { return spacing; }

    // Points on the plane
    bool IsDirty(Vec2 at) const { return IsDirty(Index(at)); }
    bool Obstructed(Vec2 at) const { return Index(at) >= 0 && cells[size_t(Index(at))].blocked; }
    bool Contains(Vec2 at) const { return Index(at) >= 0 && cells[size_t(Index(at))].hex >= 0; }

    /// The share of the area in which nothing is left to clean.
    float CleanFraction() const;
    /// Cells of a hex that wait to be cleaned.
    int DirtyIn(int hex) const;
    /// The clean share of each hex of the area.
    void CleanByCell(std::map<int, float>& into) const;

    /// The robot has swept a strip.
    void Swept(Vec2 from, Vec2 to, float width);
    /// What lies round a point doesn't count for a while.
    void Ignore(Vec2 at, float reach, double seconds);
    /// The robot gives a hex up: all of it rests for a while, each time four times as long. Returns how many
    /// cells were dirty.
    int IgnoreDirtIn(int hex);

private:
    enum class Kind : uint8_t { Unsurveyed, Outside, Inside, Dusty };
    struct Cell {
        Kind kind = Kind::Unsurveyed;
        bool blocked = false;
        uint8_t passes = 0; ///< over it since its dust last went down
        int hex = -1;
        float base = 0, dust = 0, read = 0; ///< untouched, now, and when it was last read: 1 is full dust
        double ignoreUntil = 0;             ///< game time
    };
    int Index(Vec2 at) const;
    Vec2 PlaceOf(size_t cell) const;
    bool IsDirty(int cell) const;
    void SurveyCell(size_t cell);
    void Read(size_t cell);
    template <class F> void Along(Vec2 from, Vec2 to, float reach, F&& found);

    VaelWorld& world;
    GroundPlane plane;
    std::vector<int> hexes;
    std::vector<std::vector<Vec2>> outlines;
    Vec2 low{0}; ///< of the first cell
    float spacing;
    int width = 0, height = 0;
    RobotSite site;
    std::vector<Cell> cells;
    size_t surveyed = 0;
    std::vector<uint32_t> live; ///< cells in which dust was left
    size_t refreshAt = 0;
    float refreshDue = 0, idle = 0;
    int cycle = 0, hint = -1;
    std::unordered_map<int, int> dusty;    ///< by hex: how many cells had dust once
    std::unordered_map<int, double> rests; ///< by hex: for how long it rested last
};
