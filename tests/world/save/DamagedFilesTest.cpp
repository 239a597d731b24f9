// Files that were damaged, or written by another program. The game either refuses them, or can play with what
// it has read and save it again.
#include "BusySave.h"
#include "Damage.h"
#include "TestMoon.h"
#include "TestWorld.h"
#include "engine/core/Application.h"
#include "engine/core/ComposeText.h"
#include "engine/core/Compression.h"
#include "engine/core/Files.h"
#include "engine/core/Hash.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "engine/graphics/Picture.h"
#include "rules/leisure/BoardInk.h"
#include "rules/onboarding/AchievementRecord.h"
#include "rules/regions/VaelRegionGrid.h"
#include "services/mobile/QX_RemoteConfigManager.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelLoc.h"
#include "world/dust/masks/VaelCleanMask.h"
#include "world/leisure/WorldBoards.h"
#include "world/save/BoardFiles.h"
#include "world/save/ChunkFile.h"
#include "world/save/CrewWorldCopy.h"
#include "world/save/LiveFile.h"
#include "world/save/MugsFile.h"
#include "world/save/SaveEnvelope.h"
#include "world/save/StylesFile.h"
#include "world/save/VaelProgressStore.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <random>
#include <unistd.h>

namespace {

using Bytes = std::vector<uint8_t>;
constexpr int Regions = 12;

/// Writes a file without waiting for the disk.
void Put(const std::string& path, const Bytes& bytes) {
    std::ofstream(path, std::ios::binary)
        .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
}

/// Wraps a payload into a save's file with a valid header and checksum.
Bytes Packed(const Bytes& payload) {
    MemorySink packed;
    envelope::Write(packed, payload.size(), Sha256Hex(payload),
                    [&](Writer& writer) { writer.Bytes(payload); });
    return std::move(packed.bytes);
}
Bytes Unpacked(const std::string& path) {
    Bytes payload;
    envelope::Read(path, [&](Reader& reader) { payload = reader.Bytes(size_t(reader.Left())); });
    return payload;
}

class DamagedFiles : public testing::Test {
protected:
    DamagedFiles() {
        TestMoon::StartGame();
        Scenes::UnloadAll();
        files::CreateFolder(folder);
    }
    ~DamagedFiles() override { std::filesystem::remove_all(folder); }

    /// Reads a good file, and then copies of it with random damage: for as many seconds as the environment
    /// variable `VAEL_DAMAGE_SECONDS` says, otherwise for a moment. Reading a copy may throw `InvalidData`,
    /// but nothing else.
    void Feed(const char* name, const Bytes& good, const std::function<void(const Bytes&)>& read) {
        const char* wanted = std::getenv("VAEL_DAMAGE_SECONDS");
        double seconds = wanted ? std::atof(wanted) : 0.15;
        std::mt19937 random(wanted ? std::random_device()() : 5);
        EXPECT_NO_THROW(read(good)) << name;
        int rounds = 0, refused = 0;
        constexpr int Fewest = 4; // copies that are always read, however slow the computer is
        for (Stopwatch watch; rounds < Fewest || watch.Milliseconds() < seconds * 1000; rounds++) {
            Bytes spoiled = Damaged(good, random);
            if (wanted) Put(last, spoiled); // left behind if reading it crashes
            try {
                read(spoiled);
                if (quiet.Contains(" failed: ")) throw std::runtime_error(quiet.Lines().back().text);
            } catch (const InvalidData&) {
                refused++;
            } catch (const std::exception& error) {
                ADD_FAILURE() << name << ", kept as " << last << ": " << error.what();
                Put(last, spoiled);
                return;
            }
        }
        if (wanted) std::printf("%s: %d files, %d refused\n", name, rounds, refused);
    }

    LogCapture quiet;
    std::string folder = std::filesystem::temp_directory_path() / ("vael-damage-" + std::to_string(getpid()));
    std::string last = std::filesystem::temp_directory_path() / "vael-damaged-file";
};

VaelProgressStore::World Moon() { return {"moon", "{\"seed\":7}", 7, Regions}; }

} // namespace

TEST_F(DamagedFiles, AWorldIsRefusedOrPlaysOn) {
    std::string manifest = folder + "/session.vael";
    {
        VaelProgressStore store(folder, Moon());
        store
            .Save(std::make_shared<VaelProgressStore::States>(Regions), {},
                  std::make_shared<VaelLooseDustSnapshot>(EverythingBuilt()))
            .Result();
    }
    VaelProgressStore::FinishAll();
    Bytes good = files::Read(manifest);
    Feed("session.vael", Unpacked(manifest), [&](const Bytes& payload) {
        Put(manifest, Packed(payload));
        VaelLooseDustSnapshot again;
        {
            VaelProgressStore store(folder, Moon());
            TestWorld world;
            world->Restore(*store.Found());
            for (int i = 0; i < 5; i++) {
                Frame::Run(0.1);
                world->Step();
            }
            world->Snapshot(again);
        }
        again.Mend();
        Writer writer;
        writer(again);
    });
    Feed("session.vael, packed", good, [&](const Bytes& file) {
        Put(manifest, file);
        VaelProgressStore store(folder, Moon());
    });
}

TEST_F(DamagedFiles, SideFilesOfAWorld) {
    VaelChunkSnapshot chunk;
    chunk.id = 5;
    chunk.refined = {7, 8};
    auto page = std::make_shared<DustPage>();
    std::fill(page->begin() + 300, page->end(), uint8_t(255));
    chunk.pages = {{9, page, page}};
    chunk.coarse = chunk.SeenFromAfar();
    std::string path = folder + "/chunk_5.vael";
    chunkfile::Write(path, chunk, chunkfile::Hash(chunk));
    Feed("chunk", Unpacked(path), [&](const Bytes& payload) {
        Put(path, Packed(payload));
        VaelCleanMask::Restore(*chunkfile::Read(path, 5))->SnapshotPages();
    });
    files::Delete(path); // no world opens where there is ground without its save

    VaelLooseDustSnapshot save = EverythingBuilt();
    StylesFile styles;
    styles.Write(folder, save);
    std::string style = folder + "/foundation_styles.vael";
    Feed("foundation_styles.vael", files::Read(style), [&](const Bytes& file) {
        Put(style, file);
        StylesFile().Read(folder, save);
        TestWorld world;
        world->Restore(save);
    });

    for (uint64_t id : {5, 9}) save.mugs.push_back({id, {0, 2000, 0}});
    MugsFile().Write(folder, save);
    std::string mugs = folder + "/mugs.vael";
    Feed("mugs.vael", files::Read(mugs), [&](const Bytes& file) {
        Put(mugs, file);
        MugsFile().Read(folder, save);
        TestWorld world;
        world->Restore(save);
    });

    auto board = std::make_shared<BoardInk>();
    board->Draw({1, "local"}, {9, 9, 200}, 0, std::array{BoardInk::Point{{0.5f, 0.5f}, 0.05f}});
    save.boards[0] = board;
    BoardFiles().Write(folder, save);
    std::string drawn = folder + "/whiteboard.png";
    Feed("whiteboard.png", files::Read(drawn), [&](const Bytes& file) {
        Put(drawn, file);
        BoardFiles().Read(folder, save);
        TestWorld world;
        world->Restore(save);
    });

    VaelProgressStore store(folder, Moon());
    TestWorld world;
    world->Restore(save);
    {
        LiveFile live(*world);
        live.Read(store, "moon");
        live.Finish();
    }
    std::string places = folder + "/live.vael";
    Feed("live.vael", files::Read(places), [&](const Bytes& file) {
        Put(places, file);
        LiveFile(*world).Read(store, "moon");
        world->Step();
        VaelLooseDustSnapshot again;
        world->Snapshot(again);
        Writer writer;
        writer(again); // needs no `Mend`, since invalid places in the file were ignored
    });
}

TEST_F(DamagedFiles, AWorldThatAHostSends) {
    Bytes good;
    {
        VaelLooseDustSnapshot save = EverythingBuilt();
        save.mugs.push_back({5, {0, 2000, 0}});
        TestWorld world;
        world->Restore(save);
        world->boards.SetPen(2, {9, 9, 200}, {{0.5f, 0.5f}, 0.05f});
        world->boards.Stroke({{0.6f, 0.5f}, 0.05f});
        auto packed = CrewWorldCopy::Pack(*world);
        good = Decompress(packed.Result(), Packing::Deflate, size_t(1) << 30);
    }
    Feed("a host's world", good, [&](const Bytes& bytes) {
        auto copy = CrewWorldCopy::Unpack(Compress(bytes, Packing::Deflate));
        TestWorld world;
        world->Restore(copy.Result()->loose);
        for (int i = 0; i < 5; i++) {
            Frame::Run(0.1);
            world->Step();
        }
        VaelLooseDustSnapshot again;
        world->Snapshot(again);
    });
}

TEST_F(DamagedFiles, WhatThePlayerHasBesideTheirWorlds) {
    auto text = [](const std::string& text) { return Bytes(text.begin(), text.end()); };
    auto asText = [](const Bytes& file) {
        return std::string_view(reinterpret_cast<const char*>(file.data()), file.size());
    };
    std::string preferences = folder + "/preferences.json";
    Preferences::SetFolder(folder);
    VaelUserSettings().Save();
    Preferences::SetInt("Halvane.SaveSlot", 2);
    Preferences::Save();
    Preferences::SetFolder(folder); // waits until the file is written
    Feed("preferences.json", files::Read(preferences), [&](const Bytes& file) {
        Preferences::SetFolder(""); // waits until the previous preferences are written
        Put(preferences, file);
        Preferences::SetFolder(folder);
        VaelUserSettings::Load();
        Preferences::GetInt("Halvane.SaveSlot", 1);
        Preferences::SetInt("changed", 1);
        Preferences::Save();
    });
    Preferences::SetFolder("");

    Feed("a translation",
         text("msgctxt \"shop\"\nmsgid \"Buy {0}\"\nmsgstr \"{0:N0} \\\"kaufen\\\"\"\n\"!\"\n"),
         [&](const Bytes& file) {
             for (auto& [english, translated] : VaelLoc::Parse(asText(file))) {
                 try {
                     ComposeText(translated, {12.5, "dust"});
                 } catch (const FormatError&) { // the English sentence is then shown
                 }
             }
         });

    Application::Facts().edition = Edition::Mobile;
    Feed("settings from afar", text(R"({"settings":[{"key":"ad_cooldown","value":"90"}]})"),
         [&](const Bytes& file) {
             Preferences::SetText("Vael.RemoteSettings", std::string(asText(file)));
             QX_RemoteConfigManager::ResetState();
             QX_RemoteConfigManager::Boot();
             QX_RemoteConfigManager::GetInt("ad_cooldown", 60);
         });
    Application::Facts().edition = Edition::Desktop;
    QX_RemoteConfigManager::ResetState();
    Preferences::Delete("Vael.RemoteSettings");

    AchievementRecord record;
    record.counters = {12.5, 3, 4, 5, 6e5, 7};
    record.UnlockCounted();
    Feed("achievements", text(record.Text()), [&](const Bytes& file) {
        AchievementRecord read = AchievementRecord::Parse(asText(file));
        read.UnlockCounted();
        for (double counter : read.counters) EXPECT_TRUE(counter >= 0 && std::isfinite(counter));
        EXPECT_EQ(AchievementRecord::Parse(read.Text()).Text(), read.Text());
    });

    Picture picture(9, 7);
    picture.SavePng(folder + "/picture.png");
    Feed("a picture", files::Read(folder + "/picture.png"),
         [](const Bytes& file) { Picture::Decode(std::as_bytes(std::span(file))); });
    Feed("a region table", VaelRegionGrid::Write(VaelRegionGrid::Subdivision(1).vertices, 1, 3),
         [](const Bytes& file) { VaelRegionGrid::Read(file, 1); });
}

// If a picture's data begins with an empty part, the picture library passes a null pointer to `memcpy`, which
// sanitizers report. `Picture.cpp` prevents that.
TEST_F(DamagedFiles, APictureMayBeginWithAnEmptyPart) {
    Picture(9, 7).SavePng(folder + "/picture.png");
    Bytes file = files::Read(folder + "/picture.png");
    const uint8_t empty[] = {0, 0, 0, 0, 'I', 'D', 'A', 'T', 0x35, 0xAF, 0x06, 0x1E};
    file.insert(file.begin() + 33, std::begin(empty), std::end(empty)); // after the header
    EXPECT_EQ(Picture::Decode(std::as_bytes(std::span(file))).width, 9);
}
