#pragma once
#include "Game.h"
#include "engine/ui/Text.h"

#include <vector>

/// Shows players without a compass how far it is to the stations round them. On the player's object.
class VaelStationLabels final : public Component {
    COMPONENT(VaelStationLabels);

public:
    void LateUpdate();

private:
    struct Label {
        Ref<Text> text;
        int metres = -1;
    };
    void Show(Label& label, DVec3 place, bool allowed);
    void OnDisabled() override;

    std::vector<Label> labels; ///< one for each station
};
