#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include <functional>
#include <optional>
#include <string>
#include <vector>

/// One straight piece of a stroke, between two aims of the tool. Points lie in the world, lengths are metres.
struct StrokeSegment {
    Vec3 from, to;           ///< of the centre line
    Vec3 fromRight, toRight; ///< towards the head's right edge, at both ends
    Vec3 push;               ///< where the tool pushes the dust
    float dose = 1;          ///< the share of a cell's full dust that it removes
};

/// A stroke that waits to be cleaned: the way of one head, with its width, depth and edge in metres.
struct QueuedStroke {
    int source = 0;                              ///< the tool, robot or crewmate it comes from
    std::string inventoryId;                     ///< the player whose container takes the dust
    std::optional<std::string> vehicleStorageId; ///< the storage that takes it instead
    std::optional<std::string> credit;           ///< who has cleaned the regions, if not that player
    float width = 0, depth = 0;
    float edge = 0; ///< negative: the world's usual one
    std::vector<StrokeSegment> path;
    std::function<void(int cells, double kilograms)> completed; ///< told once it is cleaned

    /// Whether both come from the same tool and go to the same place.
    bool SameTool(const QueuedStroke& other) const {
        return width == other.width && depth == other.depth && edge == other.edge &&
               inventoryId == other.inventoryId && vehicleStorageId == other.vehicleStorageId &&
               credit == other.credit;
    }
};
