#pragma once
#include "Game.h"
#include "engine/core/Event.h"

#include <map>
#include <string>
#include <string_view>

/// Settings that the mobile edition's operators change remotely. Where they set nothing, this variant's own
/// value applies, then the default that the caller passes. On a desktop there are none.
class QX_RemoteConfigManager {
public:
    using Values = std::map<std::string, std::string, std::less<>>;

    /// Whether loading has ended, with fresh settings or with those of the last start.
    static bool DataLoaded();
    static bool ServerVerified();     ///< whether they were fetched in this start
    static std::string_view Status(); ///< for the splash screen, in English
    static Event<>& OnRemoteConfigReady();

    static bool GetBool(std::string_view key, bool fallback);
    static int GetInt(std::string_view key, int fallback);
    static std::string GetString(std::string_view key, std::string_view fallback);
    /// Whether one place for adverts is switched on; false before the settings have loaded.
    static bool IsAdEnabled(std::string_view key, bool rewarded);

    /// Asks the online service for fresh settings. Without a service, or when it is the game of a host in the
    /// same home, those of the last start apply at once: nobody may switch things in other people's games.
    static void Fetch();
    /// Takes settings that have arrived. If those of the last start already apply, the new ones wait for the
    /// next start.
    static void Take(Values fresh);
    static void MarkDataLoadedFallback();

    static void ResetState();
    static void Boot(); ///< reads those of the last start
};
