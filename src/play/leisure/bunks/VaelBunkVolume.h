#pragma once
#include "play/leisure/bunks/VaelBunks.h"

/// Tells which bed or ladder the trigger on its object covers.
class VaelBunkVolume final : public Component {
    COMPONENT(VaelBunkVolume);

public:
    Ref<VaelBunks> bunks;
    int bed = -1, ladder = -1; ///< places in its lists; −1 for none
};
