#pragma once
#include "services/mobile/Vendors.h"

/// Our own stand-ins for the vendors, for engineers: adverts for the game's own brooms, a question about
/// consent, and events written to "events.log" beside the folder of the saves. With them, everything can be
/// tried without an account anywhere.
std::unique_ptr<Vendors> HouseVendors();
