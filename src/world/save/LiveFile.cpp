#include "world/save/LiveFile.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Time.h"
#include "engine/core/Writer.h"
#include "engine/maths/Scalar.h"
#include "rules/records/StorageId.h"
#include "world/VaelWorld.h"
#include "world/player/WorldPlaces.h"
#include "world/save/VaelProgressStore.h"
#include "world/save/WorldProgress.h"
#include "world/vehicles/WorldVehicles.h"

#include <cmath>

namespace {

constexpr int32_t Magic = 0x564C4956, Version = 1;
constexpr int MostPlaces = 4096;
constexpr double LookSeconds = 2;       // between checks whether anything has moved
constexpr double HeartbeatSeconds = 10; // after which the file is written even if nothing has moved
constexpr double FinishSeconds = 2;

struct LivePlace {
    PlayerId player;
    Vec3 position, heading;
    float pitch = 0;
    uint8_t view = 0;
    template <class V> void Visit(V& v) { v(player, position, heading, pitch, view); }
};

struct LiveVehicle {
    StorageId vehicle;
    Vec3 position;
    Quat rotation;
    template <class V> void Visit(V& v) { v(vehicle, position, rotation); }
};

struct Live {
    std::vector<LivePlace> players;
    std::vector<LiveVehicle> vehicles; ///< those that are out of their garage
    template <class V> void Visit(V& v) {
        v.List(players, MostPlaces, "Live players");
        v.List(vehicles, MostPlaces, "Live vehicles");
    }
};

} // namespace

std::vector<uint8_t> LiveFile::Places() const {
    Live live;
    for (auto& [player, record] : world.places.All()) {
        if (record.HasPlace() && live.players.size() < MostPlaces)
            live.players.push_back({player, record.position, record.heading, record.pitch, record.view});
    }
    for (auto& [id, vehicle] : world.vehicles.All()) {
        if (vehicle.inWorld) live.vehicles.push_back({id, vehicle.position, vehicle.rotation});
    }
    Writer writer;
    writer(live);
    return writer.Take();
}

void LiveFile::Step() {
    if (path.empty() || Time::Unscaled() < nextLook) return;
    nextLook = Time::Unscaled() + LookSeconds;
    Write(false);
}

void LiveFile::Write(bool now) {
    if (path.empty() || (!now && !write.Done())) return;
    auto places = Places();
    if (!now && places == written && Time::Unscaled() < nextWrite) return;
    nextWrite = Time::Unscaled() + HeartbeatSeconds;
    Writer writer;
    writer(Magic, Version, identity, world.progress.PlaySeconds());
    writer.Bytes(places);
    written = std::move(places);
    write = write.Then([folder = folder, path = path, bytes = writer.Take()](auto&) {
        try {
            files::Write(path, bytes);
        } catch (const FileError& error) {
            LogWarning("Could not keep the players' places: {}", error.what());
        }
    });
}

void LiveFile::Finish() {
    Write();
    write.Wait(FinishSeconds);
    path.clear();
    folder.reset();
}

void LiveFile::Read(const VaelProgressStore& store, const std::string& worldIdentity) {
    std::string file = store.Path() + "/live.vael";
    bool there = files::Exists(file);
    auto bytes = there ? files::Read(file) : std::vector<uint8_t>();
    // Set only now: if the disk can't read the file, it must not be replaced.
    folder = store.Keep();
    path = file;
    identity = worldIdentity;
    if (!there) return;
    try {
        Reader reader(bytes);
        if (reader.Int32() != Magic || reader.Int32() > Version || reader.Text() != identity) return;
        double seconds = reader.Double();
        Live live;
        reader(live);
        for (const LivePlace& place : live.players) {
            bool stands = IsFinite(place.position) && IsFinite(place.heading) && std::isfinite(place.pitch);
            if (!place.player || !stands || place.view > 2) continue;
            VaelPlayerRecordSnapshot& record = world.places.PlayerRecord(place.player);
            record.placed = true;
            record.position = place.position;
            record.heading = place.heading;
            record.pitch = Clamp(place.pitch, -89.0f, 89.0f);
            record.view = place.view;
        }
        for (const LiveVehicle& vehicle : live.vehicles)
            world.vehicles.holders.RestorePose(vehicle.vehicle, vehicle.position, vehicle.rotation);
        world.progress.RaisePlaySeconds(seconds);
        world.progress.MarkDirty();
    } catch (const std::exception& error) {
        LogWarning("Could not read the players' places (live.vael): {}", error.what());
    }
}
