#include "world/save/BoardFiles.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "rules/capsules/VaelStationSites.h"
#include "rules/leisure/BoardInk.h"
#include "rules/records/VaelLooseDustSnapshot.h"

namespace {

std::string PathOf(const std::string& folder, int station) {
    if (station == 0) return folder + "/whiteboard.png";
    return Format("{}/whiteboard_{}.png", folder, VaelStationSites::Others[size_t(station - 1)].key);
}

} // namespace

void BoardFiles::Read(const std::string& folder, VaelLooseDustSnapshot& save) {
    written.clear();
    for (int station = 0; station <= int(VaelStationSites::Others.size()); station++) {
        std::string path = PathOf(folder, station);
        if (!files::Exists(path)) continue;
        const std::vector<uint8_t> file = files::Read(path);
        try {
            auto board = std::make_shared<BoardInk>(Picture::Decode(std::as_bytes(std::span(file))));
            written[station] = board->Revision();
            save.boards[station] = std::move(board);
        } catch (const std::exception& error) {
            LogWarning("Could not load the whiteboard: {}", error.what());
        }
    }
}

void BoardFiles::Write(const std::string& folder, VaelLooseDustSnapshot& save) {
    for (auto& [station, board] : save.boards) {
        auto known = written.find(station);
        if (known != written.end() && known->second == board->Revision()) continue;
        std::shared_ptr<const Picture> shown = board->Shown();
        if (!shown) continue;
        try {
            // If the old picture couldn't be read, it is kept as a backup.
            Existing existing = known == written.end() ? Existing::BackUp : Existing::Replace;
            files::Write(PathOf(folder, station), shown->Png(), existing);
            written[station] = board->Revision();
        } catch (const std::exception& error) {
            LogWarning("Could not save the whiteboard: {}", error.what());
        }
    }
    save.boards.clear();
}
