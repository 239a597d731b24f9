#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Colour.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>

/// How an astronaut looks: his eyes and the colour of his suit. The player's own look is kept in the preferences, and his
/// crewmates get it as a short text.
struct VaelAstronautLook {
    static constexpr int EyeStyles = 16;
    static constexpr Colour SuitSource{0.769f, 0.459f, 0.075f}; ///< in which suits are made
    static constexpr Colour DefaultEyeColor{0.55f, 0.93f, 1};
    static const std::array<const char*, EyeStyles> EyeNames; ///< English; translated where they are shown
    static const std::array<Colour, 10> EyePresets, SuitPresets;

    int eyes = 0; ///< a style, 0 to 15
    Colour eyeColor = DefaultEyeColor, suitColor = SuitSource;

    /// Equal as far as anybody can see.
    bool Same(const VaelAstronautLook& other) const;
    /// Puts right what can't be shown.
    void Validate();

    /// "0;8CEDFF;C47513", and back; none when the text isn't a look.
    std::string Encode() const;
    static std::optional<VaelAstronautLook> TryDecode(std::string_view text);

    /// That of the player at this machine.
    static const VaelAstronautLook& Local();
    /// Everybody who shows it follows. Saving also tells the crew.
    static void SetLocal(VaelAstronautLook look, bool save);
    static Event<>& LocalChanged();

    static void ResetState();
};
