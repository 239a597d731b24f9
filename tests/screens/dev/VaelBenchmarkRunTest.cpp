#include "screens/dev/VaelBenchmarkRun.h"
#include "TestGame.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Finally.h"
#include "screens/dev/FrameTimes.h"
#include "services/session/VaelSession.h"
#include "services/settings/VaelUserSettings.h"
#include "world/save/VaelProgressStore.h"
#include "world/save/VaelSaveSlots.h"
#include "world/save/WorldProgress.h"

#include <gtest/gtest.h>
#include <map>

TEST(VaelBenchmarkRun, MeasuresAWorldAndLeavesItAsItWas) {
    TestGame game;
    game.World().progress.Save(true).Wait();
    std::string slot = VaelSaveSlots::SlotFolder(VaelSaveSlots::Active());
    std::string folder = slot + "/" + files::ListFolders(slot).at(0);
    auto files = [&] {
        std::map<std::string, std::vector<uint8_t>> all;
        for (const std::string& file : files::ListFiles(folder)) all[file] = files::Read(folder + "/" + file);
        return all;
    };
    Scenes::LoadNow(VaelSession::MenuScene);
    VaelProgressStore::FinishAll();
    auto before = files();
    VaelUserSettings& settings = VaelUserSettings::Current();
    settings.frameLimit = 90;
    settings.vSync = true;
    settings.graphicsPreset = 1;
    settings.Save();

    Time::UseTestClock();
    std::string file = Application::Facts().dataFolder + "/report.txt";
    auto measure = [&](float seconds, bool rover, std::initializer_list<const char*> lines) {
        auto& run = VaelBenchmarkRun::Begin(
            {.folder = folder, .output = file, .seconds = seconds, .megaRover = rover});
        EXPECT_TRUE(game.Await([&] { return run.Done(); }));
        std::string report = run.Report();
        EXPECT_EQ(report, files::ReadText(file));
        size_t at = 0;
        for (const char* line : lines) {
            at = report.find(line, at);
            EXPECT_NE(at, report.npos) << line << " in\n" << report;
        }
        run.Object().DestroyNow();
        return report;
    };
    measure(0.5f, false,
            {"Vael benchmark", "In the game after", "0 structures", "limit 90 fps", "\nHigh ", "\nUltra ",
             "\nMedium ", "\nLow ", "\nOwn ", "(done)"});
    std::string report =
        measure(4, true,
                {"A mega vacuum rover", "\nNobody cleaning", "there, steering", "lane cleaned",
                 "\nHere, nobody cleaning", "here, steering", "lane cleaned", "(done)"});
    constexpr std::string_view Cleaned = "Its lane cleaned: ";
    for (size_t at = 0; (at = report.find(Cleaned, at)) != report.npos; at++)
        EXPECT_GT(std::stoi(report.substr(at + Cleaned.size())), 110) << report;

    // A player returns to the menu while the benchmark runs.
    auto& run = VaelBenchmarkRun::Begin({.folder = folder, .output = file, .seconds = 100});
    EXPECT_TRUE(game.Await([&] { return run.Report().find("player's settings") != std::string::npos; }));
    VaelSession::ReturnToMenu();
    EXPECT_TRUE(game.Await([&] { return run.Done(); }));
    run.Object().DestroyNow();

    EXPECT_TRUE(files() == before) << "it was saved into";
    EXPECT_EQ(VaelUserSettings::Current().frameLimit, 90) << "the player's own settings";
}

TEST(VaelBenchmarkRun, ReadsTheCommandLine) {
    std::vector<std::string>& arguments = Application::Facts().arguments;
    Finally end([&, kept = arguments] { arguments = kept; });
    using Options = VaelBenchmarkRun::Options;
    arguments = {"-vaelbench"};
    EXPECT_FALSE(Options::FromCommandLine() || VaelBenchmarkRun::Requested());
    arguments = {"-vaelswitchbench", "two"};
    EXPECT_FALSE(VaelBenchmarkRun::Requested());
    arguments = {"-vaelswitchbench", "2"};
    EXPECT_TRUE(VaelBenchmarkRun::Requested());

    arguments = {"-vaelbench",          "world", "-vaelbench-seconds", "500",
                 "-vaelbench-distance", "5",     "-vaelbench-at",      "1,2,3"};
    auto options = Options::FromCommandLine();
    ASSERT_TRUE(options);
    EXPECT_TRUE(options->folder == "world" && options->seconds == 120 && options->distance == 10);
    EXPECT_FALSE(options->view) << "nobody said which way";
    arguments.insert(arguments.end(), {"-vaelbench-look", " 4,-5.5,6e1"});
    arguments[3] = "soon";
    options = Options::FromCommandLine();
    ASSERT_TRUE(options->view);
    EXPECT_TRUE(options->view->to == Vec3(4, -5.5f, 60) && options->seconds == 12);
}

TEST(FrameTimes, TellHitchesFromAnEvenPace) {
    FrameTimes times;
    for (int i = 0; i < 198; i++) times.Add(10);
    times.Add(50);
    times.Add(120);
    EXPECT_EQ(times.Hitches(), 2);
    EXPECT_DOUBLE_EQ(times.MeanWithoutHitches(), 10);
    EXPECT_EQ(times.Slow(), "slowest 1% 50.0 ms (20 fps), slowest 120 ms, 2 over 50 ms");
    FrameTimes slow;
    slow.Add(60);
    EXPECT_DOUBLE_EQ(slow.MeanWithoutHitches(), 60) << "there are no others";
}
