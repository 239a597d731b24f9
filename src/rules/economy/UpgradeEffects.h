#pragma once

/// What one level of an upgrade adds, as a share of the value without upgrades if no unit is given. Used by
/// the rules, and by the texts of upgrades with several levels. In other texts, the numbers are written out.
namespace upgrade {

constexpr double Capacity = 0.15;
constexpr float Width = 0.08f, Depth = 0.12f, Reach = 0.75f; // `Reach` in metres
constexpr float SurgeHead = 0.1f, SurgeReach = 0.5f;         // `SurgeReach` in metres
constexpr float Stride = 0.07f, Jump = 0.2f;
constexpr float ExoSpeed = 1.08f, ExoJump = 1.15f; // factors
constexpr float Transfer = 0.75f, Express = 0.5f;  // factors of the time that a deposit takes
constexpr float Tether = 1.5f;                     // metres by which players reach farther for capsules
constexpr float Throw = 0.25f;
constexpr int PayoutPercent = 6, ExchangePercent = 10, DiscountPercent = 5;
constexpr int BountyDollars = 15;

} // namespace upgrade
