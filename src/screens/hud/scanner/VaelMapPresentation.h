#pragma once
#include "Game.h"
#include "engine/scene/Component.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"

/// The player's switch for the region scanner. Also shows a line of text that lists the camera's views while
/// players see themselves from outside, and the keys of the views from above. On the player's object.
class VaelMapPresentation final : public Component {
    COMPONENT(VaelMapPresentation);

public:
    void Update();

protected:
    void OnCreated() override;

private:
    bool ScanPressed() const;
    void ShowHint();
    void Relabel();
    void BuildMapKeys();

    Ref<Canvas> canvas, mapCanvas;
    Ref<Text> hint;
    int shownDevice = -1; ///< the `VaelInput::DeviceVersion` for which the hint was written
};
