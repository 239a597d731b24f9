#pragma once
#include "engine/graphics/FrameGatherer.h"
#include "engine/graphics/Material.h"

#include <deque>

namespace engine {

/// What some programs that have much in common may draw in a scene, so that they can be made before they are
/// needed. It is kept apart from the scene: any thread may draw it.
struct Rehearsal {
    /// A material as it may be worn, without size, in all lights that may shine on it. Seen by three views:
    /// the camera's, a light's, and the ground's map.
    struct Costume {
        Costume(const GatheredItem& wearer, std::span<const std::string> keywords,
                std::span<const int> choices, bool sunless);
        Costume(const Costume&) = delete;

        Material material;
        ShaderValues values;
        std::vector<GatheredItem> items;
        /// Drivers may make the same program again, for other kinds of textures or another way to mix
        /// results: how often they did before this one. -1: they have made it for just these.
        int round = 0;

    private:
        enum Lighting { WithLamps, Unlit, InRoom, Lightings };
        std::array<DrawRecord, Lightings> records; // of the items
        std::array<const DrawRecord*, Lightings> places{};
    };
    static constexpr size_t Views = 2; ///< besides the ground's map
    std::deque<Costume> costumes;
    bool sunless = false; ///< neither sun nor Earth shines on them

    /// Where the processor draws, some can wait until somebody plays, and those for nights without the Earth
    /// come last.
    enum class When { Now, Later, Night };
    /// Of all that a frame found in a scene; those that take longest come last.
    static std::vector<std::shared_ptr<const Rehearsal>> Of(std::span<const GatheredItem> scene, When when);
};

} // namespace engine
