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

    /// Whether loading has ended, with fresh settings or with those stored earlier.
    static bool DataLoaded();
    static bool ServerVerified();     ///< whether the settings in use have arrived since the program started
    static std::string_view Status(); ///< for the splash screen, in English
    static Event<>& OnRemoteConfigReady();

    static bool GetBool(std::string_view key, bool fallback);
    static int GetInt(std::string_view key, int fallback);
    static std::string GetString(std::string_view key, std::string_view fallback);
    /// Whether the setting `key` allows an advert; always false before the settings have loaded. For one
    /// version of the game, the operators can forbid all adverts that aren't `rewarded`.
    static bool IsAdEnabled(std::string_view key, bool rewarded);

    /// Takes fresh settings once the online service sends them, which it does when the player signs in. If
    /// the network wasn't started, or players only find each other within one home, the stored settings apply
    /// at once: in a home, one player's game is the service, and it mustn't change settings in the others'
    /// games.
    static void Fetch();
    /// Stores settings that have arrived. They apply at once, or from the next start on if loading has
    /// already ended.
    static void Take(Values fresh);
    static void MarkDataLoadedFallback();

    static void ResetState();
    static void Boot(); ///< reads the stored settings
};
