#pragma once
#include "engine/ui/Text.h"
#include "ui/key/VaelUiKey.h"

#include <array>

class VaelPrototypeVehicle;

/// A row of short words for the state of the player's vehicle. A new word slides in while its neighbours make
/// room, and a word that lights up grows for a moment.
class VehicleChips {
public:
    void Build(UiParent row);
    /// Call this every frame.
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
    }; // in the order in which they are displayed
    struct Chip {
        Ref<Text> label;
        std::string text;
        Colour colour;
        bool on = false, breathes = false;
        double appearedAt = -10, poppedAt = -10; ///< unscaled times
        float x = 0, width = 0;
    };
    struct Word {
        std::string text; ///< empty while it is hidden
        Colour colour;
        bool on = false, breathes = false;
    };
    static std::array<Word, Kinds> WordsFor(const VaelPrototypeVehicle& vehicle);
    void Set(Chip& chip, const Word& word);
    void Arrange();
    static void Animate(Chip& chip, float target);

    std::array<Chip, Kinds> chips;
};
