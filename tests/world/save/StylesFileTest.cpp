#include "world/save/StylesFile.h"
#include "engine/core/Files.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/VaelLooseDustSnapshot.h"

#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>

namespace {

VaelLooseDustSnapshot Base(std::vector<int> styles) {
    VaelLooseDustSnapshot save;
    for (int style : styles) {
        VaelDepotSnapshot& tile = save.structures.emplace_back();
        tile.id = StructureId(int(save.structures.size()));
        tile.kind = structure::Foundation;
        tile.style = style;
    }
    save.structures.emplace_back().id = StructureId(99);
    save.structures.back().kind = structure::Packager; // has only one style
    return save;
}

std::vector<int> StylesOf(const VaelLooseDustSnapshot& save) {
    std::vector<int> styles;
    for (auto& structure : save.structures) styles.push_back(structure.style);
    return styles;
}

} // namespace

TEST(StylesFile, KeepsTheStylesOfFoundationsBesideTheSave) {
    std::string pattern = std::filesystem::temp_directory_path() / "vael-styles-XXXXXX",
                folder = mkdtemp(pattern.data());
    std::string path = folder + "/foundation_styles.vael";
    StylesFile file;
    file.Write(folder, Base({}));
    EXPECT_FALSE(files::Exists(path)) << "nothing in this world has a style";

    file.Write(folder, Base({0, 3, 4}));
    VaelLooseDustSnapshot read = Base({0, 0, 0, 0}); // the last foundation isn't in the file
    read.foundationStyle = 2;
    StylesFile().Read(folder, read);
    EXPECT_EQ(StylesOf(read), (std::vector{0, 3, 4, 2, 0}));

    // If the file is damaged, all foundations get the style in which the world builds new ones.
    std::vector<uint8_t> whole = files::Read(path), foreign = whole, endless = whole;
    foreign[0] ^= 1;
    std::fill_n(endless.begin() + 8, 4, uint8_t(255));
    for (auto& bytes : {foreign, endless, std::vector(whole.begin(), whole.end() - 3)}) {
        files::Write(path, bytes);
        VaelLooseDustSnapshot damaged = Base({0, 0});
        damaged.foundationStyle = 1;
        StylesFile().Read(folder, damaged);
        EXPECT_EQ(StylesOf(damaged), (std::vector{1, 1, 0}));
    }
    std::filesystem::remove_all(folder);
}
