#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <string>

/// The dust in a selling kiosk's mouth: a heap as high as the station's tray is full, which is sucked away
/// when it is sold.
class VaelDepositIntakeDust final : public Component {
    COMPONENT(VaelDepositIntakeDust);

public:
    std::string heapData, animationData; ///< resource paths

    void Fill(float fill);              ///< of 100, while nothing runs
    void Suck(float frame, float from); ///< a frame of a run that began with so much in it
    void Clear();
};
