#pragma once

/// Blurs the scene behind open screens, for frosted panes ("Vael/ScoreboardGlass"). It costs nothing while no
/// screen covers the view.
class VaelScoreboardBlur {
public:
    /// Blurs the main picture from now on.
    static void Install();
};
