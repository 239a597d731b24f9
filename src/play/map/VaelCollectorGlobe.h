#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/ui/Text.h"

class VaelWorld;

/// The small moon over a collector's desk, which shows how much of the large one is clean: sections that are
/// done shine on it, and a screen beside it counts them.
class VaelCollectorGlobe final : public Component {
    COMPONENT(VaelCollectorGlobe);

public:
    Ref<MeshRenderer> displayRenderer;
    Ref<Text> readout;                       ///< stands in the world, read from its −z side
    std::shared_ptr<Material> globeMaterial; ///< each globe shows a copy of its own
    float spinDegreesPerSecond = 2;

    void Update();

protected:
    void OnStart() override;

private:
    void Refresh();

    Ref<VaelWorld> world;
    std::shared_ptr<Texture> sections; ///< where it shines
    int shown = -1;                    ///< completed sections on it
    float angle = 0;
    double nextRefresh = 0;
};
