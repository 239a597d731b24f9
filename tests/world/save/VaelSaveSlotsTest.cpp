#include "world/save/VaelSaveSlots.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/FolderLock.h"
#include "engine/core/Hash.h"
#include "engine/core/Preferences.h"

#include <cmath>
#include <gtest/gtest.h>
#include <unistd.h>

namespace {

class VaelSaveSlotsTest : public testing::Test {
protected:
    VaelSaveSlotsTest() : before(Application::Facts().dataFolder) {
        Application::Facts().dataFolder = "/tmp/vael-slots-" + std::to_string(getpid());
        Preferences::ResetState();
        VaelSaveSlots::ResetState();
    }
    ~VaelSaveSlotsTest() override {
        files::Delete(Application::Facts().dataFolder);
        Application::Facts().dataFolder = before;
        Preferences::ResetState();
        VaelSaveSlots::ResetState();
    }
    std::string before;
};

TEST_F(VaelSaveSlotsTest, TheActiveSlotIsAlwaysOneOfFive) {
    EXPECT_EQ(VaelSaveSlots::Active(), 1);
    VaelSaveSlots::SetActive(9);
    EXPECT_EQ(VaelSaveSlots::Active(), 5);
    VaelSaveSlots::SetActive(0);
    EXPECT_EQ(VaelSaveSlots::Active(), 1);
}

TEST_F(VaelSaveSlotsTest, ASummarySurvivesDamageAndTimeNeverRunsBack) {
    EXPECT_FALSE(VaelSaveSlots::Used(1));
    VaelSaveSlots::Record(VaelSaveSlots::Active(), {.dollars = 10, .regions = 1, .playSeconds = 600});
    VaelSaveSlots::Record(VaelSaveSlots::Active(), {.dollars = 12, .regions = 2, .playSeconds = 500});
    EXPECT_TRUE(VaelSaveSlots::Used(1));
    EXPECT_EQ(VaelSaveSlots::Read(1)->playSeconds, 600);
    for (const char* damaged :
         {"", "{", R"({"dollars":1e300})", R"({"lastPlayedTicks":9223372036854775807})"}) {
        files::WriteText(VaelSaveSlots::SlotFolder(1) + "/slot.json", damaged);
        ASSERT_TRUE(VaelSaveSlots::Read(1)) << damaged;
        EXPECT_EQ(VaelSaveSlots::Read(1)->regions, 1) << damaged;
    }
    VaelSaveSlots::Record(VaelSaveSlots::Active(), {.dollars = 12, .regions = 3, .playSeconds = NAN});
    EXPECT_EQ(VaelSaveSlots::Read(1)->playSeconds, 600);
    EXPECT_FALSE(VaelSaveSlots::Read(1)->filmSeen);
    files::WriteText(VaelSaveSlots::SlotFolder(1) + "/slot.json", R"({"regions":3})");
    EXPECT_TRUE(VaelSaveSlots::Read(1)->filmSeen) << "an older version had shown it";
    VaelSaveSlots::Delete(1);
    EXPECT_FALSE(VaelSaveSlots::Used(1));
}

TEST_F(VaelSaveSlotsTest, AWorldThatAnotherGamePlaysStays) {
    std::string folder = VaelSaveSlots::SlotFolder(2);
    files::CreateFolder(folder + "/free");
    files::CreateFolder(folder + "/played");
    {
        FolderLock other(folder + "/played");
        EXPECT_THROW(VaelSaveSlots::Delete(2), FileError);
        EXPECT_EQ(files::ListFolders(folder).size(), 2u);
    }
    VaelSaveSlots::Delete(2);
    EXPECT_FALSE(VaelSaveSlots::Used(2));
}

TEST_F(VaelSaveSlotsTest, ADeletedWorldCanBeRestored) {
    std::string trash = Application::Facts().trashFolder = Application::Facts().dataFolder + "/Trash";
    for (int regions : {500, 0}) { // a child deletes the family's world, then the one that it began instead
        VaelSaveSlots::Record(2, {.regions = regions});
        VaelSaveSlots::Delete(2);
        EXPECT_FALSE(VaelSaveSlots::Used(2));
    }
    Application::Facts().trashFolder.clear();
    std::string note = files::ReadText(trash + "/info/slot-2.trashinfo");
    EXPECT_TRUE(note.starts_with("[Trash Info]\nPath=" + VaelSaveSlots::SlotFolder(2) + "\nDeletionDate=2"))
        << note;
    files::Move(trash + "/files/slot-2", VaelSaveSlots::SlotFolder(2)); // as the desktop does
    EXPECT_EQ(VaelSaveSlots::Read(2)->regions, 500);
}

TEST_F(VaelSaveSlotsTest, OlderWorldsMoveIntoTheFirstSlotOnceButBackupsStay) {
    std::string first = Sha256Hex("abc"), second = Sha256Hex("def");
    files::CreateFolder(VaelSaveSlots::Folder() + "/" + first);
    files::CreateFolder(VaelSaveSlots::Folder() + "/backup");
    EXPECT_TRUE(VaelSaveSlots::Used(1));
    EXPECT_EQ(files::ListFolders(VaelSaveSlots::SlotFolder(1)), std::vector{first});
    files::CreateFolder(VaelSaveSlots::Folder() + "/" + second);
    EXPECT_EQ(VaelSaveSlots::Root("xyz"), VaelSaveSlots::SlotFolder(1) + "/xyz");
    EXPECT_TRUE(files::Exists(VaelSaveSlots::Folder() + "/" + second));
}

} // namespace
