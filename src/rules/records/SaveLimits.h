#pragma once

/// The most rows that a save keeps of each of these lists.
namespace limit {
constexpr int Capsules = 100'000, Structures = 10'000, Belts = 20'000, Storages = 100'000, Vehicles = 4'096,
              Players = 10'000, Mugs = 10'000, Waypoints = 12;
}
