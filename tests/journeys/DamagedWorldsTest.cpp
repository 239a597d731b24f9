#include "BusySave.h"
#include "Damage.h"
#include "TestGame.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"

#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>

// A damaged save that can still be read is a strange world: things are anywhere, hold anything and rest on
// anything. The whole game must cope with it, including its views. Plays for VAEL_DAMAGE_SECONDS, or for a
// moment.
TEST(DamagedWorlds, ArePlayedAllTheSame) {
    const char* wanted = std::getenv("VAEL_DAMAGE_SECONDS");
    std::mt19937 random(wanted ? std::random_device()() : 3);
    LogCapture log;
    TestGame game(true);
    Writer writer;
    VaelLooseDustSnapshot good = EverythingBuilt();
    writer(good);
    const std::vector<uint8_t> sound = writer.Take();
    int played = 0;
    size_t read = 0;
    double longest = 0;
    for (Stopwatch watch; played < 2 || watch.Milliseconds() < (wanted ? std::atof(wanted) : 1) * 1000;) {
        std::vector<uint8_t> bytes = played ? Damaged(sound, random) : sound;
        if (wanted)
            std::ofstream("/tmp/vael-damaged-world", std::ios::binary)
                .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
        VaelLooseDustSnapshot world;
        try {
            Reader reader(bytes);
            reader(world);
        } catch (const InvalidData&) {
            continue;
        }
        Stopwatch taken;
        game.World().Restore(world);
        game.Frames(20);
        longest = std::max(longest, taken.Milliseconds());
        game.World().Snapshot(world);
        world.Mend();
        Writer again;
        EXPECT_NO_THROW(again(world));
        played++;
        auto lines = log.Lines();
        for (; read < lines.size(); read++) EXPECT_NE(lines[read].level, LogLevel::Error) << lines[read].text;
        if (HasFailure()) break;
    }
    if (wanted) std::printf("%d worlds, the longest took %.0f ms\n", played, longest);
    EXPECT_GT(played, 1);
    game.World().Restore({});
}
