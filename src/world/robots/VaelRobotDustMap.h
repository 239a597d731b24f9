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

/// A robot's map of the dust in its area: a grid that is surveyed once, after which only dusty cells are read
/// again. Main thread only.
class VaelRobotDustMap {
public:
    static constexpr float DirtyThreshold = 0.004f; ///< share of full dust; robots leave thinner dust alone
    /// After this many passes in vain, a cell is ignored for `IgnoreSeconds`.
    static constexpr int PassesBeforeIgnoring = 5;
    /// `RestSeconds` is how long a whole hex is ignored the first time.
    static constexpr double IgnoreSeconds = 240, RestSeconds = 600;

    /// `origin` is the dock, or the middle of another area. `spacing` is the distance between two cells in
    /// metres. `height`, `radius` and `dock` are as for `RobotSite`.
    VaelRobotDustMap(VaelWorld& world, const MoonPlace& origin, std::vector<int> hexes, float spacing,
                     float height, float radius = 1.2f, StructureId dock = {});
    /// Starts again with another area. Points on the old plane are no longer valid.
    void Cover(const MoonPlace& origin, std::vector<int> hexes);

    bool Ready() const { return surveyed == cells.size(); }
    float SurveyProgress() const { return float(surveyed) / float(cells.size()); }
    /// Surveys for this many milliseconds.
    void Survey(double milliseconds);
    void SurveyNow();
    /// Reads each dusty cell again about every `cycleSeconds`. `seconds` is the time since the last call.
    void Step(float seconds, float cycleSeconds);
    /// How many times all dusty cells have been read again.
    int Cycle() const { return cycle; }
    /// Updates the obstacles. Call it when something was built or removed in the area.
    void Built();

    const GroundPlane& Plane() const { return plane; }
    RobotSite& Site() { return site; }
    const std::vector<int>& Hexes() const { return hexes; }
    /// A hex's corners on the plane.
    std::span<const Vec2> Outline(int hex) const;
    float Spacing() const { return spacing; }

    // `at` is a point on the plane
    bool IsDirty(Vec2 at) const { return IsDirty(Index(at)); }
    bool Obstructed(Vec2 at) const { return Index(at) >= 0 && cells[size_t(Index(at))].blocked; }
    bool Contains(Vec2 at) const { return Index(at) >= 0 && cells[size_t(Index(at))].hex >= 0; }

    /// The share of the area's dusty ground on which nothing is left to clean.
    float CleanFraction() const;
    /// How many cells of a hex still have to be cleaned.
    int DirtyIn(int hex) const;
    /// The clean share of each hex of the area; empty until the survey is finished.
    void CleanByCell(std::map<int, float>& into) const;

    /// Notes that the robot has swept a strip of this width.
    void Swept(Vec2 from, Vec2 to, float width);
    /// Ignores the dust within `reach` metres of a point for a while.
    void Ignore(Vec2 at, float reach, double seconds);
    /// Ignores a whole hex for `RestSeconds`, and each further time for four times as long as the time
    /// before. Returns how many of its cells were dirty; if none were, it does nothing.
    int IgnoreDirtIn(int hex);

private:
    enum class Kind : uint8_t { Unsurveyed, Outside, Inside, Dusty };
    struct Cell {
        Kind kind = Kind::Unsurveyed;
        bool blocked = false;
        uint8_t passes = 0; ///< passes of the robot since its dust last decreased, or since it was ignored
        int hex = -1;
        float base = 0, dust = 0, read = 0; ///< before any cleaning, now, and when last read; 1 is full dust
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
    Vec2 low{0}; ///< the place of the first cell
    float spacing;
    int width = 0, height = 0;
    RobotSite site;
    std::vector<Cell> cells;
    size_t surveyed = 0;
    std::vector<uint32_t> live; ///< cells that were dusty when last read
    size_t refreshAt = 0;
    float refreshDue = 0, idle = 0;
    int cycle = 0, hint = -1;
    std::unordered_map<int, int> dusty;    ///< by hex: how many cells had dust before any cleaning
    std::unordered_map<int, double> rests; ///< by hex: seconds for which it was last ignored
};
