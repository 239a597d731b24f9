#pragma once
#include "Game.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

/// The table of all equipment besides the regular tools: vehicles above all, which messages and saves name by
/// their row. It never changes.
class VaelPrototypeCatalog {
public:
    /// What an item does.
    enum class Work : int32_t {
        Clean,
        Scan,
        Grab,
        Transport,
        Lift,
        Service,
        Power,
        Auto,
        Capacity,
        QuickSwap,
        Pack,
        Label,
        Sort,
        Store,
        Light,
        Solar,
        Platform,
        Barrier,
        Shop
    };

    struct Item {
        const char* name = nullptr; ///< English; translated where it is shown
        const char* hint = nullptr; ///< how it is used, in one line
        Work work = Work::Clean;
        float width = 0;      ///< metres: of a stroke; a station's size
        float depth = 0;      ///< of a stroke
        float reach = 0;      ///< metres from the eyes
        float speed = 0;      ///< of a vehicle, at most, m/s
        float turn = 0;       ///< of a vehicle with its wheel turned fully, degrees a second
        int capacity = 0;     ///< capsules that it carries; what is worn: kilograms more of dust
        double storageKg = 0; ///< that a vehicle's storage holds
        float heft = 1;       ///< how heavily a vehicle handles
    };

    // Rows of vehicles
    static constexpr int PushSweeper = 0, RideOnSweeper = 1, CrewTransport = 4, LunarSweeper = 20,
                         MegaVacuumRover = 21;

    static std::span<const Item> Tools();
    static std::span<const Item> Vehicles();
    static std::span<const Item> Inventory(); ///< worn on the suit
    static std::span<const Item> Base();      ///< stations; row 0 is empty

    /// By the shop's categories: 0 tools, 1 vehicles, 2 what is worn, 3 stations. None for any other.
    static const Item* Get(int category, int row);
    static const Item* Vehicle(int row) { return Get(1, row); }
    static std::string VehicleName(int row); ///< in the player's language
    /// Path of a vehicle's model; empty: it has none of its own.
    static std::string_view AuthoredPrefab(int vehicle);
    /// Path of the model of what is only tried, by category and row as in `Get`.
    static std::string TrialModel(int category, int row);
};
