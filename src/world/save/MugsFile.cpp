#include "world/save/MugsFile.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "rules/records/VaelLooseDustSnapshot.h"

#include <unordered_set>

namespace {

constexpr const char* FileName = "/mugs.vael";

struct Head {
    static constexpr int32_t Magic = 0x5347554D, Version = 1; // "MUGS"
    static constexpr int32_t Most = 1'000'000;
    int32_t count = 0;

    template <class V> void Visit(V& v) {
        int32_t magic = Magic, version = Version;
        v(magic, version, count);
        v.Check(magic == Magic && version == Version, "not a mugs file");
        v.Check(count >= 0 && count <= Most, "mug count");
    }
};

void ReadMugs(std::span<const uint8_t> bytes, std::vector<VaelFloorMug>& mugs) {
    Reader reader(bytes);
    Head head;
    reader(head);
    std::unordered_set<uint64_t> known;
    for (; head.count > 0; head.count--) {
        VaelFloorMug mug;
        reader(mug);
        if (mug.id != 0 && IsFinite(mug.position) && known.insert(mug.id).second) mugs.push_back(mug);
    }
}

} // namespace

void MugsFile::Read(const std::string& folder, VaelLooseDustSnapshot& save) {
    save.mugs.clear();
    written.clear();
    damaged = false;
    std::string path = folder + FileName;
    if (!files::Exists(path)) return;
    written = files::Read(path);
    try {
        ReadMugs(written, save.mugs);
    } catch (const InvalidData& error) {
        LogWarning("Coffee mugs: could not read {} ({}); kept as mugs.vael.bad.", path, error.what());
        damaged = true; // so that a copy is made before the next save replaces the file
        try {
            KeepDamaged(path);
        } catch (const FileError&) { // the next save tries again
        }
    }
}

void MugsFile::KeepDamaged(const std::string& path) {
    if (damaged) files::Write(path + ".bad", written);
    damaged = false;
}

void MugsFile::Write(const std::string& folder, const VaelLooseDustSnapshot& save) {
    if (save.mugs.empty() && written.empty()) return;
    std::vector<VaelFloorMug> mugs = save.mugs;
    std::ranges::sort(mugs, {}, &VaelFloorMug::id);
    Writer writer;
    writer(Head{int32_t(mugs.size())});
    for (VaelFloorMug& mug : mugs) writer(mug);
    std::vector<uint8_t> bytes = writer.Take();
    if (bytes == written) return;
    std::string path = folder + FileName;
    try {
        KeepDamaged(path);
        files::Write(path, bytes);
        written = std::move(bytes);
    } catch (const FileError& error) {
        LogWarning("Coffee mugs: could not save {}: {}", path, error.what());
    }
}
