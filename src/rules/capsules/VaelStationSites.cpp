#include "rules/capsules/VaelStationSites.h"

constinit const VaelStationSites::Site VaelStationSites::North{"north", "North", Quat(1, 0, 0, 0)};

constinit const std::array<VaelStationSites::Site, 3> VaelStationSites::Others{{
    {"south", "South", Quat(0, 0, 0, 1)},
    {"east", "East", Quat(0.5f, -0.5f, -0.5f, -0.5f)},
    {"west", "West", Quat(0.5f, 0.5f, -0.5f, 0.5f)},
}};
