#include "services/session/VaelSession.h"
#include "engine/core/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "services/session/IPrelude.h"

#include <gtest/gtest.h>

namespace {

Routine Empty(SceneLoad&) { co_return; }

std::vector<std::string> shown; // scenes that the loading screen was told to load
bool busy;                      // whether the loading screen is already open

struct NoPrelude final : IPrelude {
    float Progress() const override { return 0; }
    bool Ready() const override { return false; }
    bool Failed() const override { return true; }
    void Cancel() override {}
};

class VaelSessionTest : public testing::Test {
protected:
    void SetUp() override {
        Application::Reset();
        VaelSession::ResetState();
        Scenes::Register(VaelSession::MenuScene, Empty);
        Scenes::Register(VaelSession::GameScene, Empty);
        shown.clear();
        busy = false;
        VaelSession::SetCurtain({.show =
                                     [](std::string scene, std::shared_ptr<IPrelude>) {
                                         if (!busy) shown.push_back(scene);
                                         return !busy;
                                     },
                                 .shown = [] { return busy; }});
        Scenes::LoadNow(VaelSession::MenuScene);
    }
    void TearDown() override {
        Scenes::UnloadAll();
        VaelSession::ResetState();
    }
};

TEST_F(VaelSessionTest, AShiftStartsOnceAndEndsInTheMenu) {
    std::vector<std::string> started;
    VaelSession::LoadingStarted().Add([&](std::string_view scene) { started.emplace_back(scene); });
    VaelSession::ReloadShift(); // does nothing in the menu
    VaelSession::StartShift();
    VaelSession::StartShift();
    EXPECT_EQ(started, std::vector<std::string>{VaelSession::GameScene});
    EXPECT_EQ(shown, started);
    EXPECT_TRUE(VaelSession::Loading());

    Scenes::LoadNow(VaelSession::GameScene);
    EXPECT_TRUE(VaelSession::InGame());
    EXPECT_FALSE(VaelSession::Loading());
    VaelSession::ReturnToMenu("The world could not be read.");
    EXPECT_EQ(shown.back(), VaelSession::MenuScene);
    EXPECT_EQ(VaelSession::TakeMessage().text, "The world could not be read.");
    EXPECT_EQ(VaelSession::TakeMessage().text, "");
}

TEST_F(VaelSessionTest, AReturnIsNeverLost) {
    Scenes::LoadNow(VaelSession::GameScene);
    busy = true;
    VaelSession::ReturnToMenu();
    Scenes::Step();
    EXPECT_TRUE(VaelSession::InMenu());
}

TEST_F(VaelSessionTest, ACrewsShiftWaitsForOtherLoadsAndMayBeGivenUp) {
    int abandoned = 0;
    VaelSession::LoadingAbandoned().Add([&] { abandoned++; });
    busy = true;
    EXPECT_FALSE(VaelSession::JoinCrewShift(std::make_shared<NoPrelude>()));
    busy = false;
    EXPECT_TRUE(VaelSession::JoinCrewShift(std::make_shared<NoPrelude>()));
    EXPECT_FALSE(VaelSession::JoinCrewShift(std::make_shared<NoPrelude>()));
    VaelSession::LoadAbandoned(VaelSession::MenuScene);
    EXPECT_TRUE(VaelSession::Loading());
    VaelSession::LoadAbandoned(VaelSession::GameScene);
    VaelSession::LoadAbandoned(VaelSession::GameScene);
    EXPECT_FALSE(VaelSession::Loading());
    EXPECT_EQ(abandoned, 1);
}

TEST_F(VaelSessionTest, ClosingTheWindowDuringPlayIsTheGamesAffair) {
    int asked = 0;
    bool takesOver = true;
    VaelSession::SetCloseHandler([&] {
        asked++;
        return takesOver;
    });
    Scenes::LoadNow(VaelSession::GameScene);
    Application::Quit();
    EXPECT_FALSE(Application::Quitting());
    takesOver = false;
    Application::Quit();
    EXPECT_TRUE(Application::Quitting());

    Application::Reset();
    VaelSession::ResetState();
    VaelSession::SetCloseHandler([&] {
        asked++;
        return true;
    });
    VaelSession::QuitGame();
    EXPECT_TRUE(Application::Quitting());
    EXPECT_EQ(asked, 2);
}

} // namespace
