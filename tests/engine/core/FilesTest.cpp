#include "engine/core/Files.h"
#include "engine/core/FolderLock.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"

#include <csignal>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;
using testing::ElementsAre;

namespace {

struct TemporaryFolder {
    std::string path = [] {
        std::string name = testing::TempDir() + "vael-XXXXXX";
        return std::string(mkdtemp(name.data()));
    }();
    ~TemporaryFolder() { files::Delete(path); }
    std::string operator/(const char* name) const { return path + "/" + name; }
};

} // namespace

TEST(Files, SwapsACompleteFileIn) {
    TemporaryFolder folder;
    std::string path = folder / "world";
    for (const char* text : {"one", "two", "three"}) files::WriteText(path, text, Existing::BackUp);
    EXPECT_EQ(files::ReadText(path), "three");
    EXPECT_EQ(files::ReadText(path + ".bak"), "two");
    files::WriteText(path, "four", Existing::Keep);
    EXPECT_EQ(files::ReadText(path), "three");
    {
        FileWriter dropped(path);
        dropped.Write(std::vector<uint8_t>(100));
        EXPECT_THROW(FileWriter{path}, FileError); // only one writer at a time
    }
    files::WriteText(path, "five");
    EXPECT_EQ(files::ReadText(path), "five");
    EXPECT_THAT(files::ListFiles(folder.path), ElementsAre("world", "world.bak"));
}

// Some network disks can't flush folders, as /proc can't. Saving must work on them all the same.
TEST(Files, ADiskThatFlushesNoFoldersIsNoFailure) { EXPECT_NO_THROW(FolderLock("/proc/self").Flush()); }

TEST(Files, SurvivesACrashAtAnyMoment) {
    TemporaryFolder folder;
    std::string path = folder / "world";
    files::WriteText(path, std::string(20'000, 'a'));
    for (int i = 0; i < 30; i++) {
        pid_t child = fork();
        if (child == 0) {
            for (char c = 'a';; c = c == 'z' ? 'a' : char(c + 1)) {
                files::WriteText(path, std::string(20'000, c), i % 2 ? Existing::BackUp : Existing::Replace);
            }
        }
        usleep(useconds_t(1000 + i * 337));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        std::string text = files::ReadText(path);
        ASSERT_EQ(text, std::string(20'000, text[0]));
    }
}

TEST(Files, HandlesFolders) {
    TemporaryFolder folder;
    std::string slot = folder / "slots/slot-1";
    EXPECT_TRUE(files::ListFiles(slot).empty());
    files::CreateFolder(slot);
    files::WriteText(slot + "/a", "a");
    EXPECT_TRUE(files::CopyIfAbsent(slot + "/a", slot + "/b"));
    EXPECT_FALSE(files::CopyIfAbsent(slot + "/a", slot + "/b"));
    EXPECT_FALSE(files::CopyIfAbsent(slot + "/none", slot + "/c"));
    EXPECT_THAT(files::ListFiles(slot), ElementsAre("a", "b"));
    EXPECT_THROW(files::Move(slot + "/a", slot + "/b"), FileError);
    files::Move(slot, folder / "moved");
    EXPECT_THAT(files::ListFolders(folder.path), ElementsAre("moved", "slots"));
    files::Delete(folder / "moved");
    EXPECT_FALSE(files::Exists(folder / "moved"));
    EXPECT_THROW(files::ReadText(folder / "moved"), FileError);
    EXPECT_THROW(files::WriteText(folder / "moved/a", ""), FileError);
}

TEST(Preferences, OutliveTheProgram) {
    TemporaryFolder folder;
    std::string home = folder / "home";
    Preferences::SetFolder(home);
    Preferences::SetInt("slot", 3);
    Preferences::SetFloat("volume", 0.1f);
    Preferences::Save();
    Preferences::SetText("name", "Zoë \"Z\"\xff");
    Preferences::Delete("slot");
    Preferences::Save();
    Preferences::SetInt("unsaved", 1);

    Preferences::SetFolder(home);
    EXPECT_FALSE(Preferences::Has("slot"));
    EXPECT_FALSE(Preferences::Has("unsaved"));
    EXPECT_EQ(Preferences::GetFloat("volume"), 0.1f);
    EXPECT_EQ(Preferences::GetText("name"), "Zoë \"Z\"\ufffd");
    EXPECT_EQ(Preferences::GetInt("name", 9), 9);

    files::WriteText(home + "/preferences.json", "{\"slot\"");
    LogCapture log;
    Preferences::SetFolder(home);
    EXPECT_EQ(Preferences::GetInt("slot"), 3);
    EXPECT_EQ(log.Count(LogLevel::Warning), 1);
    // The good backup must survive these saves, since the main file was damaged.
    for (int slot : {5, 6}) {
        Preferences::SetInt("slot", slot);
        Preferences::Save();
    }
    Preferences::SetFolder(home);
    EXPECT_EQ(Preferences::GetInt("slot"), 6);
    EXPECT_NE(files::ReadText(home + "/preferences.json.bak").find("\"slot\": 3"), std::string::npos);

    // If the preferences can't be read, later saves must not replace them.
    files::Move(home + "/preferences.json", home + "/sound");
    files::CreateFolder(home + "/preferences.json"); // exists, but can't be read
    EXPECT_THROW(Preferences::SetFolder(home), FileError);
    Preferences::SetInt("slot", 7);
    Preferences::Save();
    files::Delete(home + "/preferences.json");
    files::Move(home + "/sound", home + "/preferences.json");
    Preferences::SetFolder(home);
    EXPECT_EQ(Preferences::GetInt("slot"), 6);

    // After a failed write, the next `Save` tries again.
    files::Delete(home);
    files::WriteText(home, "in the way");
    Preferences::SetFolder(home);
    Preferences::SetInt("slot", 4);
    Preferences::Save();
    for (int i = 0; i < 10'000 && log.Count(LogLevel::Warning) < 2; i++) usleep(1000);
    ASSERT_EQ(log.Count(LogLevel::Warning), 2);
    files::Delete(home);
    for (int i = 0; i < 1000 && !files::Exists(home); i++) {
        Preferences::Save();
        usleep(1000);
    }
    Preferences::SetFolder(home);
    EXPECT_EQ(Preferences::GetInt("slot"), 4);
    Preferences::ResetState();
}

TEST(PreferencesDeathTest, AreWrittenBeforeTheProgramEnds) {
    // This style starts the program again, which then reaches this line a second time.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const char* variable = "VAEL_TEST_FOLDER";
    TemporaryFolder folder;
    setenv(variable, folder.path.c_str(), false);
    auto saveAndLeave = [&] {
        Preferences::SetFolder(getenv(variable));
        for (int i = 0; i < 10; i++) {
            Preferences::SetInt("slot", i);
            Preferences::Save();
        }
        files::Delete(folder.path);
        exit(0);
    };
    EXPECT_EXIT(saveAndLeave(), testing::ExitedWithCode(0), "");
    unsetenv(variable);
    Preferences::SetFolder(folder.path);
    EXPECT_EQ(Preferences::GetInt("slot"), 9);
    Preferences::ResetState();
}
