#pragma once

/// What one level of an upgrade does, for the rules of the game and for the texts that promise it. Shares are
/// of the value without any upgrade.
namespace upgrade {

constexpr double Capacity = 0.15;
constexpr float Width = 0.08f, Depth = 0.12f, Reach = 0.75f; // reach in metres
constexpr float SurgeHead = 0.1f, SurgeReach = 0.5f;
constexpr float Stride = 0.07f, Jump = 0.2f;
constexpr float ExoSpeed = 1.08f, ExoJump = 1.15f; // factors
constexpr float Transfer = 0.75f, Express = 0.5f;  // factors of the time
constexpr float Tether = 1.5f;                     // metres
constexpr float Throw = 0.25f;
constexpr int PayoutPercent = 6, ExchangePercent = 10, DiscountPercent = 5;
constexpr int BountyDollars = 15;

} // namespace upgrade
