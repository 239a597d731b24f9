#pragma once
#include "rules/records/VaelRadioState.h"
#include "screens/audio/RadioKit.h"

#include <array>

class VaelRadioMenu;
struct VaelRadioTrack;

/// The part of the radio's window with all tracks, the two moods, and the crew's mixes.
class RadioLibrary {
public:
    void Build(VaelRadioMenu& menu, RadioKit& kit, UiParent card);
    void Show(const VaelRadioState& radio);

private:
    struct Slot {
        Ref<engine::Text> name, detail;
        Ref<engine::Button> load;
    };

    void MakeRow(RadioKit& kit, Element& list, const VaelRadioTrack& track, int number);
    void MakeSlot(RadioKit& kit, UiParent card, int number);

    VaelRadioMenu* menu = nullptr;
    Ref<engine::Button> chill, upbeat;
    std::array<Slot, VaelRadioState::MaxMixes> slots;
};
