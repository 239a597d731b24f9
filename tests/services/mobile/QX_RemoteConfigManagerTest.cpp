#include "services/mobile/QX_RemoteConfigManager.h"
#include "engine/core/Application.h"
#include "engine/core/Finally.h"
#include "engine/core/Preferences.h"

#include <gtest/gtest.h>

using engine::Application;
using Settings = QX_RemoteConfigManager;

TEST(QX_RemoteConfigManager, SettingsFromAfarHoldUntilOthersCome) {
    Application::Facts().edition = engine::Edition::Mobile;
    engine::Finally end([] {
        Settings::ResetState();
        engine::Preferences::Delete("Vael.RemoteSettings");
        Application::Facts().edition = engine::Edition::Desktop;
    });
    Settings::Boot();
    EXPECT_FALSE(Settings::DataLoaded());
    EXPECT_FALSE(Settings::IsAdEnabled("Show_Menu_Ad", false));
    int ready = 0;
    Settings::OnRemoteConfigReady().Add([&] { ready++; });
    Settings::Take({{"GameplayAdTimer", "90"}, {"Show_Menu_Ad", "FALSE"}, {"AdCooldownSeconds", "soon"}});
    Settings::MarkDataLoadedFallback();
    EXPECT_EQ(ready, 1);
    EXPECT_TRUE(Settings::ServerVerified());
    EXPECT_EQ(Settings::GetInt("GameplayAdTimer", 60), 90);
    EXPECT_EQ(Settings::GetInt("AdCooldownSeconds", 20), 20) << "of the wrong kind";
    EXPECT_FALSE(Settings::IsAdEnabled("Show_Menu_Ad", false));
    EXPECT_TRUE(Settings::IsAdEnabled("Show_Pause_Ad", false));

    Settings::ResetState(); // the next start of the game, when the server doesn't answer
    Settings::Boot();
    Settings::MarkDataLoadedFallback();
    EXPECT_EQ(Settings::GetInt("GameplayAdTimer", 60), 90);
    Settings::Take({{"GameplayAdTimer", "30"}});
    EXPECT_EQ(Settings::GetInt("GameplayAdTimer", 60), 90) << "nothing changes in the middle of a game";

    Application::Facts().edition = engine::Edition::Desktop;
    EXPECT_EQ(Settings::GetInt("GameplayAdTimer", 60), 60);
}
