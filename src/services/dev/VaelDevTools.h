#pragma once
#include "engine/core/Application.h"
#include "services/mobile/QX_RemoteConfigManager.h"

#include <string_view>

/// Things that only developers may do in a running game. It is off unless the game was started with
/// `--developer`, or the mobile edition's operators have switched it on.
class VaelDevTools {
public:
    static bool Enabled() {
        return engine::Application::HasArgument("--developer") ||
               QX_RemoteConfigManager::GetBool("Enable_Dev_Tools", false);
    }
    /// Flying players pass through ground and walls.
    static inline bool Noclip = true;
    /// The prefix of the hoppers' names for vehicles in the test yard, which are never saved.
    static constexpr std::string_view YardStorages = "yard/";
};
