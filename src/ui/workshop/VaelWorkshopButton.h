#pragma once
#include "Game.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

/// The parts of a workshop button, and their layout on its face.
class VaelWorkshopButton final : public Component {
    COMPONENT(VaelWorkshopButton);

public:
    Ref<Image> body;
    Ref<Element> key; ///< the key cap beside the caption; null if there is none
    Ref<Text> label;
    bool primary = false; ///< orange instead of dark

    /// The height of the button's side, which is visible below its face.
    static constexpr float Lip(bool primary) { return primary ? 8 : 4; }
    /// Centres key cap and caption on the face.
    void Layout();
    void ShowState(bool enabled);
};
