#include "world/save/BoardFiles.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "rules/leisure/BoardInk.h"
#include "rules/records/VaelLooseDustSnapshot.h"

#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>

TEST(BoardFiles, KeepEachBoardAsAPicture) {
    std::string pattern = std::filesystem::temp_directory_path() / "vael-boards-XXXXXX",
                folder = mkdtemp(pattern.data());
    std::string home = folder + "/whiteboard.png", east = folder + "/whiteboard_east.png";

    auto board = std::make_shared<BoardInk>();
    std::vector<BoardInk::Point> dot{{{0.25f, 0.75f}, 0.1f}};
    board->Draw(board->Next("local"), {216, 50, 46}, 0, dot);
    VaelLooseDustSnapshot save;
    save.boards[0] = save.boards[2] = board;
    BoardFiles files;
    files.Write(folder, save);
    EXPECT_TRUE(save.boards.empty()) << "whoever draws would have to copy it";
    EXPECT_TRUE(files::Exists(east));

    VaelLooseDustSnapshot read;
    BoardFiles().Read(folder, read);
    ASSERT_EQ(read.boards.size(), 2u);
    EXPECT_EQ(read.boards[0]->Shown()->bytes, board->Shown()->bytes);

    // Only boards that have changed are written.
    files::Delete(home);
    files::Delete(east);
    auto changed = std::make_shared<BoardInk>(*board);
    changed->Wipe(changed->Next("local"));
    save.boards[0] = board;
    save.boards[2] = changed;
    files.Write(folder, save);
    EXPECT_FALSE(files::Exists(home));
    EXPECT_TRUE(files::Exists(east));

    // A file that can't be read is kept next to the new one.
    LogCapture quiet;
    std::vector<uint8_t> broken{1, 2, 3};
    files::Write(home, broken);
    BoardFiles again;
    again.Read(folder, read = {});
    EXPECT_FALSE(read.boards.contains(0));
    save.boards[0] = board;
    again.Write(folder, save);
    EXPECT_EQ(files::Read(home + ".bak"), broken);
    std::filesystem::remove_all(folder);
}
