#pragma once
#include "Game.h"

#include "rules/tools/VaelToolFootprint.h"
#include "world/dust/masks/MoonDust.h"
#include "world/dust/masks/VaelCleanMask.h"
#include "world/dust/masks/VaelDustPolish.h"
#include "world/dust/strokes/CrewStroke.h"
#include "world/dust/strokes/GroundDust.h"
#include <functional>
#include <vector>

class FinishedCells;

/// Cleans the ground along a tool's path: removes the dust from the masks of all chunks that the path
/// touches, weighs it, stops when the container is full, and tidies the edges. Owned by `WorldStrokes`; main
/// thread only.
class DustSweeper {
public:
    struct Part {
        VaelToolFootprint footprint;
        float dose = 1; ///< the most that a cell may lose, as a share of full dust; counts as at least 1/255
    };
    struct Stroke {
        std::vector<Part> way;
        /// Instead of a path: one page of a chunk, and the most dust that may remain on each of its cells.
        struct Page {
            int chunk = 0, key = 0;
            const uint8_t* dust = nullptr;
        } page;
        float edge = 0;         ///< width of the head's soft edge in metres
        float polishRadius = 0; ///< metres; removes crumbs up to this radius as well
        double now = 0;         ///< game time
        bool collected = true;  ///< the dust is weighed and goes into a container; otherwise it vanishes
        double room = 0;        ///< kilograms that can be collected
        StrokeEnd end;          ///< where a crewmate's container got full
        /// Called for each run of cells from which dust is collected, before the mask changes, with the
        /// cells' visible dust and the most that may remain of it.
        std::function<void(int chunk, VaelCleanMask::Run run, const uint8_t* visible,
                           const uint8_t* remaining)>
            removed;
    };
    struct Result {
        int cells = 0;
        double kilograms = 0;
        StrokeEnd end;           ///< where the container got full
        std::vector<int> chunks; ///< those whose visible dust changed
    };

    DustSweeper(MoonDust dust, GroundDust& ground, float fadeSeconds)
        : dust(dust), ground(ground), fadeSeconds(fadeSeconds) {}

    Result Sweep(const Stroke& stroke, const FinishedCells& finished);

private:
    struct Work;
    using Cells = std::vector<CellRect>;

    int Paint(Work& work, int chunkId, const Part& part);
    int PaintPage(Work& work);
    int Polish(Work& work, int chunkId, Cells& parts);
    void ReadGround(const Work& work, int chunkId, const ChunkCells& cells, CellRect image);
    int ShareBorders(Work& work, int chunkId, const Cells& parts);
    int Apply(Work& work, int chunkId, VaelCleanMask::Brush& brush, bool processed);
    void Admit(Work& work, int chunkId, const ChunkCells& cells, VaelCleanMask::Run run,
               const uint8_t* visible, uint8_t* remaining);
    void Weigh(Work& work, const GroundDust::Tile& tile, VaelCleanMask::Run run, const uint8_t* visible,
               uint8_t* remaining) const;
    static void SpareAfterEnd(const Work& work, VaelCleanMask::Run run, uint8_t* remaining);

    MoonDust dust;
    GroundDust& ground;
    float fadeSeconds;
    VaelDustPolish polish;
};
