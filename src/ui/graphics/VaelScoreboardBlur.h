#pragma once

/// The scene behind open screens, blurred, for frosted panes ("Vael/ScoreboardGlass"). It costs nothing while
/// no screen covers the view.
class VaelScoreboardBlur {
public:
    /// Follows the main picture from now on.
    static void Install();
};
