#include "rules/capsules/VaelStationSites.h"
#include "services/text/VaelLoc.h"

constinit const VaelStationSites::Site VaelStationSites::North{"north", VaelLoc::N("North"),
                                                               Quat(1, 0, 0, 0)};

constinit const std::array<VaelStationSites::Site, 3> VaelStationSites::Others{{
    {"south", VaelLoc::N("South"), Quat(0, 0, 0, 1)},
    {"east", VaelLoc::N("East"), Quat(0.5f, -0.5f, -0.5f, -0.5f)},
    {"west", VaelLoc::N("West"), Quat(0.5f, 0.5f, -0.5f, 0.5f)},
}};
