#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Colour.h"
#include "services/text/VaelLoc.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>

/// How an astronaut looks: their eyes and the colour of their suit. The player's own look is kept in the
/// preferences, and their crewmates get it as a short text.
struct VaelAstronautLook {
    static constexpr const char* PreferenceKey = "Halvane.AstronautLook.v1";
    static constexpr int EyeStyles = 16;
    /// The colour in which the suit's coloured parts are modelled; `suitColor` replaces it.
    static constexpr Colour SuitSource{0.769f, 0.459f, 0.075f};
    static constexpr Colour DefaultEyeColor{0.55f, 0.93f, 1};

    /// English; translated where they are shown.
    static constexpr std::array<const char*, EyeStyles> EyeNames = {
        VaelLoc::N("Classic"),    VaelLoc::N("Happy"),
        VaelLoc::N("Content"),    VaelLoc::N("Determined"),
        VaelLoc::N("Wide awake"), VaelLoc::N("Sleepy"),
        VaelLoc::N("Wink"),       VaelLoc::N("Wink (other eye)"),
        VaelLoc::N("Curious"),    VaelLoc::N("Starry-eyed"),
        VaelLoc::N("Smitten"),    VaelLoc::N("Unimpressed"),
        VaelLoc::N("Tiny"),       VaelLoc::N("Dazed"),
        VaelLoc::N("Cheeky"),     VaelLoc::N("Knocked out")};
    static constexpr int Dazed = 13, KnockedOut = 15;

    // Colours to choose from in the look editor. The first one of each list is the default.
    static constexpr std::array<Colour, 10> EyePresets = {{DefaultEyeColor,
                                                           {1, 1, 1},
                                                           {1, 0.83f, 0.3f},
                                                           {1, 0.52f, 0.2f},
                                                           {1, 0.36f, 0.45f},
                                                           {1, 0.45f, 0.85f},
                                                           {0.72f, 0.5f, 1},
                                                           {0.36f, 0.55f, 1},
                                                           {0.4f, 1, 0.62f},
                                                           {0.78f, 1, 0.3f}}};
    static constexpr std::array<Colour, 10> SuitPresets = {{SuitSource,
                                                            {0.86f, 0.22f, 0.16f},
                                                            {0.93f, 0.74f, 0.12f},
                                                            {0.36f, 0.7f, 0.2f},
                                                            {0.1f, 0.62f, 0.62f},
                                                            {0.18f, 0.42f, 0.86f},
                                                            {0.47f, 0.28f, 0.8f},
                                                            {0.9f, 0.36f, 0.62f},
                                                            {0.3f, 0.32f, 0.36f},
                                                            {0.93f, 0.93f, 0.95f}}};

    int eyes = 0; ///< a style, 0 to 15
    Colour eyeColor = DefaultEyeColor, suitColor = SuitSource;

    /// Whether both look the same to a player.
    bool Same(const VaelAstronautLook& other) const;
    /// Replaces values that can't be shown.
    void Validate();

    /// Writes the look as "0;8CEDFF;C47513", and reads it back; none when the text isn't a look.
    std::string Encode() const;
    static std::optional<VaelAstronautLook> TryDecode(std::string_view text);

    /// The look of the player at this computer.
    static const VaelAstronautLook& Local();
    /// Changes the look of the player at this computer and raises `LocalChanged`. If `save` is true, also
    /// stores the look and sends it to the crew.
    static void SetLocal(VaelAstronautLook look, bool save);
    static Event<>& LocalChanged();

    static void ResetState();
};
