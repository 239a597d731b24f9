#pragma once
#include "engine/graphics/FrameGatherer.h"
#include "engine/graphics/Material.h"

#include <deque>

namespace engine {

/// Things that are drawn out of sight, so that the driver makes a group of similar shader programs before a
/// scene needs them. They are kept apart from the scene: any thread may draw them.
struct Rehearsal {
    /// One material on things without size, in every kind of light that may shine on it. They are drawn for
    /// the camera's view, for a light's and, if the material is ground, for that of the ground's map.
    struct Costume {
        Costume(const GatheredItem& wearer, std::span<const std::string> keywords,
                std::span<const int> choices, bool sunless);
        Costume(const Costume&) = delete;

        Material material;
        ShaderValues values;
        std::vector<GatheredItem> items;
        /// Drivers make a program again for other kinds of textures, or for another way of blending. This
        /// counts how many such variants of the same program come before this costume; -1: an earlier costume
        /// has the same variant.
        int round = 0;

    private:
        enum Lighting { WithLamps, Unlit, InRoom, Lightings };
        std::array<DrawRecord, Lightings> records; // of the items
        std::array<const DrawRecord*, Lightings> places{};
    };
    static constexpr size_t Views = 2; ///< the camera's and a light's, without that of the ground's map
    std::deque<Costume> costumes;
    bool sunless = false; ///< whether neither the sun nor the Earth shines on the costumes

    /// When a scene's programs are made: before play, during play, or last, for nights without light from the
    /// Earth. With a graphics card, there is only `Now`.
    enum class When { Now, Later, Night };
    /// Makes rehearsals for the materials of these things. Those that take longest come last.
    static std::vector<std::shared_ptr<const Rehearsal>> Of(std::span<const GatheredItem> scene, When when);
};

} // namespace engine
