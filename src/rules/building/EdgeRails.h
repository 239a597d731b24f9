#pragma once
#include "rules/building/VaelFoundationModule.h"

#include <optional>

/// Where railings run along the edges of decks. Lengths in metres, all in the deck's frame, or the rail's:
/// from its start on the deck, +z towards its end.
class EdgeRails {
public:
    static constexpr float Inset = 0.24f;       ///< from the deck's edge
    static constexpr float PostSpacing = 2.02f; ///< about

    struct Ends {
        Vec3 start, end;
    };
    /// From where the rail along an edge meets that of the edge before to where it meets the next. None for
    /// an edge that can't have one.
    static std::optional<Ends> EndsOf(const VaelFoundationModule& deck, int edge);

    /// A railing's own geometry, by its length along the ground and how far it rises.
    static VaelFoundationModule Fit(const VaelFoundationModule& railing, float length, float rise);
    static int Bays(float length);
    static std::vector<Vec3> SolidSamples(float length, float rise);
};
