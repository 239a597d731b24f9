#include "world/save/StylesFile.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "rules/building/FoundationStyles.h"
#include "rules/records/VaelLooseDustSnapshot.h"

#include <map>

namespace {

constexpr const char* FileName = "/foundation_styles.vael";

struct Styles {
    static constexpr int32_t Magic = 0x4C595453, Version = 1; // "STYL"
    std::vector<std::pair<int32_t, uint8_t>> rows;            ///< structure, style

    template <class V> void Visit(V& v) {
        int32_t magic = Magic, version = Version;
        v(magic, version);
        v.Check(magic == Magic && version == Version, "not a foundation styles file");
        v.List(rows, 100'000, "foundation count", [&](auto& row) { v(row.first, row.second); });
    }
};

} // namespace

void StylesFile::Read(const std::string& folder, VaelLooseDustSnapshot& save) {
    std::map<int32_t, int> known;
    written.clear();
    std::string path = folder + FileName;
    try {
        if (files::Exists(path)) {
            std::vector<uint8_t> bytes = files::Read(path);
            Styles styles;
            Reader reader(bytes);
            reader(styles);
            for (auto [structure, style] : styles.rows) known[structure] = style;
            written = std::move(bytes);
        }
    } catch (const InvalidData& error) {
        LogWarning(
            "Foundation styles: could not read {} ({}); the foundations are in the Vael's saved style.", path,
            error.what());
    }
    for (VaelDepotSnapshot& structure : save.structures) {
        auto found = known.find(structure.id.value);
        structure.style =
            StyleFor(structure.kind, found == known.end() ? save.foundationStyle : found->second);
    }
}

void StylesFile::Write(const std::string& folder, const VaelLooseDustSnapshot& save) {
    Styles styles;
    for (const VaelDepotSnapshot& structure : save.structures) {
        const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(structure.kind);
        if (definition && !definition->skinTemplates.empty())
            styles.rows.emplace_back(structure.id.value, uint8_t(structure.style));
    }
    if (styles.rows.empty() && written.empty()) return;
    std::ranges::sort(styles.rows);
    Writer writer;
    writer(styles);
    if (std::vector<uint8_t> bytes = writer.Take(); bytes != written) {
        std::string path = folder + FileName;
        try {
            files::Write(path, bytes);
            written = std::move(bytes);
        } catch (const FileError& error) {
            LogWarning("Foundation styles: could not save {}: {}", path, error.what());
        }
    }
}
