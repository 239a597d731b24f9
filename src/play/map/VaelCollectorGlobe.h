#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/ui/Text.h"

/// The small moon over a collector's desk, which shows how much of the large one is clean.
class VaelCollectorGlobe final : public Component {
    COMPONENT(VaelCollectorGlobe);

public:
    Ref<MeshRenderer> displayRenderer; ///< its mesh is replaced
    Ref<Text> readout;                 ///< stands in the world, read from its −z side
    std::shared_ptr<Material> globeMaterial;
    float spinDegreesPerSecond = 2;
};
