#pragma once

/// Blurs the scene behind menus and screens, for frosted panes, which show the result with the shader
/// "Vael/ScoreboardGlass". It costs nothing at other times.
class VaelScoreboardBlur {
public:
    /// From now on, blurs the main camera's picture in the main menu, and while `Screen::TakesAll` is true.
    static void Install();
};
