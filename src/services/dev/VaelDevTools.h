#pragma once
#include "engine/core/Application.h"
#include "services/mobile/QX_RemoteConfigManager.h"

#include <string_view>

/// What only developers may do in a running game. It is off unless the game was started with `--developer`,
/// or the mobile edition's operators have switched it on.
class VaelDevTools {
public:
    static bool Enabled() {
        return engine::Application::HasArgument("--developer") ||
               QX_RemoteConfigManager::GetBool("Enable_Dev_Tools", false);
    }
    /// Who flies passes through ground and walls.
    static inline bool Noclip = true;
    /// How the hoppers' names of vehicles begin that stand in the test yard: no save keeps them.
    static constexpr std::string_view YardStorages = "yard/";
};
