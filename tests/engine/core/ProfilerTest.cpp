#include "engine/core/Profiler.h"
#include "engine/core/Files.h"
#include "engine/tasks/Parallel.h"

#include <gtest/gtest.h>
#include <unistd.h>

using namespace engine;

TEST(Profiler, WritesWhatEveryThreadDidWhileItRecorded) {
    std::string file = testing::TempDir() + "trace-" + std::to_string(getpid()) + ".json";
    { ProfileScope before("before"); }
    Profiler::Start();
    {
        ProfileScope outer("outer");
        ParallelFor(20, [](size_t) { ProfileScope slice("slice"); });
    }
    Profiler::Write(file);
    std::string text = files::ReadText(file);
    files::Delete(file);
    auto count = [&](std::string_view name) {
        int found = 0;
        for (size_t at = text.find(name); at != text.npos; at = text.find(name, at + 1)) found++;
        return found;
    };
    EXPECT_EQ(count("\"slice\""), 20);
    EXPECT_EQ(count("\"outer\""), 1);
    EXPECT_EQ(count("\"before\""), 0);
    EXPECT_EQ(text.front(), '[');
}
