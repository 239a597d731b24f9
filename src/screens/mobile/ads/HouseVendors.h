#pragma once
#include "services/mobile/Vendors.h"

/// Vendors of our own, for engineers: adverts for the game's own brooms, a question about consent, and events
/// written to "events.log" beside the saves. So all of it can be tried without an account anywhere.
std::unique_ptr<Vendors> HouseVendors();
