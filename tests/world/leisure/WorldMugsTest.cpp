#include "world/leisure/WorldMugs.h"
#include "TestCrew.h"
#include "engine/core/Files.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/crew/WorldCrew.h"
#include "world/save/CrewWorldCopy.h"
#include "world/save/MugsFile.h"

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>

namespace {

VaelFloorMug Mug(uint64_t id) { return {id, {float(id), 2000, 0}, {1, 0, 0, 0}}; }

std::vector<uint64_t> Ids(const VaelLooseDustSnapshot& save) {
    std::vector<uint64_t> ids;
    for (auto& mug : save.mugs) ids.push_back(mug.id);
    std::ranges::sort(ids);
    return ids;
}

} // namespace

TEST(WorldMugs, TheCrewSeesEachMugFlyRestAndGo) {
    TestCrew crew;
    std::vector<uint64_t> flung;
    crew.other->mugs.Flung.Add([&](const WorldMugs::Flight& flight, Machine from) {
        EXPECT_EQ(from, crew.guest.machine);
        flung.push_back(flight.mug.id);
    });
    uint64_t id = crew.guest->mugs.Drop({.mug = Mug(0), .velocity = {1, 0, 0}});
    crew.Deliver();
    EXPECT_EQ(flung, std::vector{id});
    EXPECT_TRUE(crew.other->mugs.All().empty()) << "it still flies";
    VaelFloorMug rest = Mug(7);
    rest.id = id;
    crew.guest->mugs.Rest(rest);
    crew.Deliver();
    ASSERT_TRUE(crew.host->mugs.Find(id));
    EXPECT_EQ(crew.host->mugs.Find(id)->position, rest.position);
    auto packed = CrewWorldCopy::Pack(*crew.host);
    ASSERT_TRUE(packed.Wait());
    auto copy = CrewWorldCopy::Unpack(packed.Result());
    ASSERT_TRUE(copy.Wait());
    EXPECT_EQ(Ids(copy.Result()->loose), std::vector{id}) << "who joins later finds it";

    EXPECT_TRUE(crew.other->mugs.Take(id));
    EXPECT_FALSE(crew.other->mugs.Take(id));
    crew.Deliver();
    EXPECT_TRUE(crew.host->mugs.All().empty());
    EXPECT_TRUE(crew.guest->mugs.All().empty());

    // Mugs at impossible places are refused, by the player's own computer or by crewmates.
    rest.position = {1e9f, 0, 0};
    crew.guest->mugs.Rest(rest);
    crew.guest->mugs.Drop({.mug = {.position = {0, NAN, 0}}});
    EXPECT_TRUE(crew.guest->mugs.All().empty());
    crew.Deliver();
    EXPECT_EQ(flung.size(), 1u);
}

TEST(MugsFile, KeepsWhatLiesAboutBesideTheSave) {
    std::string pattern = std::filesystem::temp_directory_path() / "vael-mugs-XXXXXX",
                folder = mkdtemp(pattern.data()), path = folder + "/mugs.vael";
    VaelLooseDustSnapshot save, read;
    MugsFile file;
    file.Write(folder, save);
    EXPECT_FALSE(files::Exists(path)) << "no mugs, no file";
    save.mugs = {Mug(5), Mug(3), Mug(9)};
    file.Write(folder, save);
    std::vector<uint8_t> whole = files::Read(path);
    EXPECT_EQ(whole.size(), 12u + 3 * 36);
    EXPECT_EQ(std::string(whole.begin(), whole.begin() + 4), "MUGS");
    MugsFile().Read(folder, read);
    EXPECT_EQ(Ids(read), (std::vector<uint64_t>{3, 5, 9}));

    struct Damage {
        const char* what;
        size_t at;
        uint8_t byte;
        size_t length;
        std::vector<uint64_t> left;
        bool kept;
    };
    for (const Damage& damage : {
             Damage{"a foreign file", 0, 0, whole.size(), {}, true},
             Damage{"a newer version", 4, 2, whole.size(), {}, true},
             Damage{"a count below zero", 11, 255, whole.size(), {}, true},
             Damage{"it ends early", 0, 'M', whole.size() - 1, {3, 5}, true},
             Damage{"twins", 12 + 36, 3, whole.size(), {3, 9}, false},
             Damage{"no id", 12, 0, whole.size(), {5, 9}, false},
         }) {
        SCOPED_TRACE(damage.what);
        std::vector<uint8_t> bytes = whole;
        bytes[damage.at] = damage.byte;
        bytes.resize(damage.length);
        files::Write(path, bytes);
        files::Delete(path + ".bad");
        MugsFile damaged;
        damaged.Read(folder, read);
        EXPECT_EQ(Ids(read), damage.left);
        EXPECT_EQ(files::Exists(path + ".bad"), damage.kept);
        if (!damage.kept) continue;
        EXPECT_EQ(files::Read(path + ".bad"), bytes);
        damaged.Write(folder, {});
        EXPECT_EQ(files::Read(path).size(), 12u) << "the next save is sound again, also without mugs";
        damaged.Write(folder, save);
        EXPECT_EQ(files::Read(path), whole);
    }

    std::vector<uint8_t> foreign(whole.size());
    files::Write(path, foreign);
    // The foreign file can't be copied, as on a full disk.
    files::Delete(path + ".bad");
    files::CreateFolder(path + ".bad/in the way");
    MugsFile uncopied;
    uncopied.Read(folder, read);
    uncopied.Write(folder, save);
    EXPECT_EQ(files::Read(path), foreign) << "nothing is replaced before there is a copy";
    files::Delete(path + ".bad");
    uncopied.Write(folder, save);
    EXPECT_EQ(files::Read(path + ".bad"), foreign);
    EXPECT_EQ(files::Read(path), whole);
    std::filesystem::remove_all(folder);
}
