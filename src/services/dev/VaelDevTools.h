#pragma once
#include "engine/core/Application.h"
#include "services/mobile/QX_RemoteConfigManager.h"

#include <string_view>

/// What only developers may do in a running game. It is switched off unless the game was started with
/// `--developer`, or the mobile edition's operators have switched it on.
class VaelDevTools {
public:
    static bool Enabled() {
        return engine::Application::HasArgument("--developer") ||
               QX_RemoteConfigManager::GetBool("Enable_Dev_Tools", false);
    }
    /// Whether the player passes through ground and walls while flying.
    static inline bool Noclip = true;
    /// The ids of hoppers in the test yard's vehicles begin with this. These hoppers are never saved.
    static constexpr std::string_view YardStorages = "yard/";
};
