#pragma once

/// How many rows a save holds at most. The world refuses more; the save leaves out what is too much.
namespace limit {
constexpr int Capsules = 100'000, Structures = 10'000, Belts = 20'000, Storages = 100'000, Vehicles = 4'096,
              Players = 10'000, Mugs = 10'000, Waypoints = 12;
}
