#pragma once
#include "Game.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

/// The tables of all vehicles, and of the equipment that players can try out. The vehicles matter most:
/// messages and saves refer to them by their row, so no row may ever move.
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
        float width = 0;      ///< metres; width of a tool's or trial vehicle's stroke, or size of a station
        float depth = 0;      ///< metres that a tool or vehicle cleans along its path at once
        float reach = 0;      ///< metres from the eyes up to which a tool works
        float speed = 0;      ///< a vehicle's top speed without boost or upgrades, in m/s
        float turn = 0;       ///< roughly how fast a vehicle turns at full steering, in degrees per second
        int capacity = 0;     ///< capsules that it carries; for worn items, extra kilograms of dust
        double storageKg = 0; ///< capacity of a vehicle's hopper
        float heft = 1;       ///< how quickly a vehicle responds: 1 is usual, less is slower
    };

    // Rows of the vehicles that garages sell
    static constexpr int PushSweeper = 0, RideOnSweeper = 1, CrewTransport = 4, LunarSweeper = 20,
                         MegaVacuumRover = 21;

    static std::span<const Item> Tools();
    static std::span<const Item> Vehicles();
    static std::span<const Item> Inventory(); ///< worn on the suit
    static std::span<const Item> Base();      ///< stations; row 0 is empty

    /// Returns the item in a row of a category: 0 tools, 1 vehicles, 2 worn items, 3 stations. Null if there
    /// is none.
    static const Item* Get(int category, int row);
    static const Item* Vehicle(int row) { return Get(1, row); }
    static std::string VehicleName(int row); ///< in the player's language
    /// Path of the model of a vehicle that garages sell; empty for others, whose path is `TrialModel`.
    static std::string_view AuthoredPrefab(int vehicle);
    /// Path of the model of an item that players only try out. `category` and `row` are as in `Get`.
    static std::string TrialModel(int category, int row);
};
