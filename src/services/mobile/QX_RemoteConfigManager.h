#pragma once
#include "Game.h"
#include "engine/core/Event.h"

#include <map>
#include <string>
#include <string_view>

/// Settings that the mobile edition's operators change from afar. Whoever asks names what holds without them;
/// between both stand those of the last start, and the variant's own. On a desktop there are none.
class QX_RemoteConfigManager {
public:
    using Values = std::map<std::string, std::string, std::less<>>;

    /// All that will come has come: fresh settings, or the last ones.
    static bool DataLoaded();
    static bool ServerVerified();     ///< they are this start's
    static std::string_view Status(); ///< for the splash; English
    static Event<>& OnRemoteConfigReady();

    static bool GetBool(std::string_view key, bool fallback);
    static int GetInt(std::string_view key, int fallback);
    static std::string GetString(std::string_view key, std::string_view fallback);
    /// Whether one place for adverts is on; none is before the settings have come.
    static bool IsAdEnabled(std::string_view key, bool rewarded);

    /// Asks the online service for fresh ones. Without one, or in a house whose host is the service, the last
    /// ones hold at once: nobody is to switch things in other people's games.
    static void Fetch();
    /// They have come. After the fallback they wait for the next start.
    static void Take(Values fresh);
    static void MarkDataLoadedFallback();

    static void ResetState();
    static void Boot(); ///< reads those of the last start
};
