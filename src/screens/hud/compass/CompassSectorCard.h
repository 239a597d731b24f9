#pragma once
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "ui/key/VaelUiKey.h"

class VaelCompassSectionIcon;
class VaelHudProgressRing;
class VaelRegionScanner;

/// The part of the compass that shows the number of the sector under the player, and how much of it is clean.
class CompassSectorCard {
public:
    void Build(UiParent parent);
    void Show(const VaelRegionScanner& scanner);

private:
    void Write(bool complete);

    Ref<Canvas> canvas;
    Ref<VaelHudProgressRing> ring;
    Ref<VaelCompassSectionIcon> hexagon;
    Ref<Text> sector, percentage, status;

    int region = -1;
    /// The progress that is shown, 0 to 1, and its change per second.
    float progress = 0, speed = 0;
    double nextWords = 0; ///< when the texts are next updated, in unscaled time
};
