#pragma once
#include "engine/ui/Text.h"
#include "ui/key/VaelUiKey.h"

#include <array>

class VaelPrototypeVehicle;

/// What is switched on in the vehicle that a player drives, in a row of short words. One that comes slides
/// in, one that turns on pops, and its neighbours make room.
class VehicleChips {
public:
    void Build(UiParent row);
    /// Each frame.
    void Show(const VaelPrototypeVehicle& vehicle);
    void Clear();

private:
    enum Kind {
        Work,
        Autopilot,
        Drive,
        Cruise,
        Suction,
        Cargo,
        Lights,
        Kinds
    }; // as they stand beside each other
    struct Chip {
        Ref<Text> label;
        std::string text;
        Colour colour;
        bool on = false, breathes = false;
        double appearedAt = -10, poppedAt = -10; ///< unscaled times
        float x = 0, width = 0;
    };
    struct Word {
        std::string text; ///< empty: none now
        Colour colour;
        bool on = false, breathes = false;
    };
    static std::array<Word, Kinds> WordsFor(const VaelPrototypeVehicle& vehicle);
    void Set(Chip& chip, const Word& word);
    void Arrange();
    static void Animate(Chip& chip, float target);

    std::array<Chip, Kinds> chips;
};
