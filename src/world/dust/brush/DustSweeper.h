#pragma once
#include "Game.h"

#include "rules/tools/VaelToolFootprint.h"
#include "world/dust/masks/MoonDust.h"
#include "world/dust/masks/VaelCleanMask.h"
#include "world/dust/masks/VaelDustPolish.h"
#include "world/dust/strokes/GroundDust.h"
#include <functional>
#include <vector>

class FinishedCells;

/// Cleans the ground along a tool's way: takes the dust out of the masks of all chunks that the way touches,
/// weighs it, stops where no more can be taken, and tidies the edges. Owned by the world; main thread only.
class DustSweeper {
public:
    struct Part {
        VaelToolFootprint footprint;
        float dose = 1; ///< the share of a cell's full dust that it removes, at least one level
    };
    struct Stroke {
        std::vector<Part> way;
        /// In place of a way: one page of a chunk, and the most dust that may remain on each of its cells.
        struct Page {
            int chunk = 0, key = 0;
            const uint8_t* dust = nullptr;
        } page;
        float edge = 0;         ///< width of the head's soft edge in metres
        float polishRadius = 0; ///< of the largest crumb that is taken with it
        double now = 0;         ///< game time
        bool collected = true;  ///< somebody gets the dust; otherwise it is pressed into the ground
        double room = 0;        ///< kilograms that can be collected
        /// Told where dust is collected, before the mask changes: what a run of cells shows, and what will
        /// remain.
        std::function<void(int chunk, VaelCleanMask::Run run, const uint8_t* visible,
                           const uint8_t* remaining)>
            removed;
    };
    struct Result {
        int cells = 0;
        double kilograms = 0;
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

    MoonDust dust;
    GroundDust& ground;
    float fadeSeconds;
    VaelDustPolish polish;
};
