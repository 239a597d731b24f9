#pragma once
#include "rules/building/VaelFoundationModule.h"

#include <optional>

/// Works out where railings run along the edges of decks. In metres. A railing's frame has its origin where
/// the railing starts, on the deck; as seen from above, +z points to the railing's end.
class EdgeRails {
public:
    static constexpr float Inset = 0.24f;       ///< from the deck's edge
    static constexpr float PostSpacing = 2.02f; ///< between posts, about; they are spread evenly

    struct Ends {
        Vec3 start, end;
    };
    /// Where the rail along an edge meets the rails of the edges before and after it, in the deck's frame.
    /// None for an edge that can't have a rail.
    static std::optional<Ends> EndsOf(const VaelFoundationModule& deck, int edge);

    /// The geometry of a railing of this horizontal length, whose end lies `rise` metres higher than its
    /// start.
    static VaelFoundationModule Fit(const VaelFoundationModule& railing, float length, float rise);
    static int Bays(float length);
    static std::vector<Vec3> SolidSamples(float length, float rise);
};
