#include "world/save/VaelProgressStore.h"
#include "engine/core/Files.h"
#include "engine/core/FolderLock.h"
#include "engine/core/Hash.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "world/save/BoardFiles.h"
#include "world/save/ChunkFile.h"
#include "world/save/MugsFile.h"
#include "world/save/SaveEnvelope.h"
#include "world/save/StylesFile.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <mutex>
#include <set>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr const char *ManifestName = "session.vael", *BackupName = "session.vael.bak";
constexpr int MostChunks = 24'576;
constexpr size_t MostReplaced = 10; // how many saves from other computers are kept
constexpr int64_t Soon = 600;       // seconds; two open games replace each other's saves more often than that
constexpr std::string_view Replaced = "replaced-";

/// Counts the stores that were closed but are still writing.
struct Closing {
    std::mutex lock;
    int stores = 0;
    Promise<void> through; ///< ends when there are none left

    static Closing& Get() {
        static auto* closing = new Closing; // never deleted, since writes may outlive static objects
        return *closing;
    }
};

/// The folder for a copy of another computer's save, which was written at this time, in seconds.
std::string ReplacedName(int64_t time) { return Format("{}{}", Replaced, time); }

bool IsChunkFile(const std::string& name) {
    return name.starts_with("chunk_") && name.find_first_of("/\\") == name.npos;
}

} // namespace

struct VaelProgressStore::Folder {
    Folder(const std::string& path, World world, Compact compact);
    ~Folder();

    struct Request {
        std::shared_ptr<const States> states;
        std::map<int, std::shared_ptr<VaelChunkSnapshot>> chunks;
        std::shared_ptr<VaelLooseDustSnapshot> world;
        std::function<void()> then;
    };

    void Load();
    /// If `lenient`, chunks whose file is missing are made up from their coarse picture. Returns how many.
    int LoadManifest(const char* name, bool lenient, const std::set<std::string, std::less<>>& there);
    bool IsOfNewerGame(const char* name) const;
    std::shared_ptr<VaelChunkSnapshot> Read(int id, const Table::Chunk& chunk) const;
    std::string File(std::string_view name) const { return disk->Path() + "/" + std::string(name); }
    template <class V> void Visit(V& v, Table& table, States& states, VaelLooseDustSnapshot& saved) const;

    void Write(const std::shared_ptr<Request>& request);
    void TryToWrite(const std::shared_ptr<Request>& request);
    void WriteChunks(Request& request, Table& next, std::vector<std::string>& added);
    void WriteManifest(Request& request, Table& next);
    void Sweep();
    void BackUp(const std::string& name) const;
    void PutAside() const;
    void KeepReplaced() const;
    void ThinOutReplaced() const;
    bool FindAgain() const;

    const World world;
    const Compact compact;
    std::unique_ptr<FolderLock> disk;
    StylesFile styles;
    MugsFile mugs;
    BoardFiles boards;

    States foundStates;
    Saved found;
    bool isNew = false;
    std::string recovered;
    /// Whether the manifest on the disk is missing, damaged, or names files that are gone. Before the next
    /// save replaces such a manifest, it is copied into a folder of its own. The backup stays.
    bool replaceManifest = false;
    /// The chunk files that were there at the start, and those written since. Only these may be deleted.
    std::set<std::string, std::less<>> ownFiles;

    std::mutex lock; // guards what follows
    std::shared_ptr<const Table> table = std::make_shared<Table>();
    std::shared_ptr<const Table> backup;            ///< what ".bak" names; null until the first save
    std::vector<std::weak_ptr<const Table>> tables; ///< all that may still be in use
    std::shared_ptr<Request> waiting, writing;
    /// Chunks of failed writes, and those made up for lost files.
    std::map<int, std::shared_ptr<VaelChunkSnapshot>> unsaved;
};

// Opening and closing

VaelProgressStore::Folder::Folder(const std::string& path, World made, Compact given)
    : world(std::move(made)), compact(std::move(given)) {
    files::CreateFolder(path);
    disk = std::make_unique<FolderLock>(path);
    try {
        Load();
    } catch (UnreadableFile& error) {
        // Players may move an unreadable file away, but not the only save: an empty world would begin.
        error.needed = error.path.ends_with(BackupName) ||
                       (error.path.ends_with(ManifestName) && !files::Exists(File(BackupName)));
        throw;
    }
}

VaelProgressStore::Folder::~Folder() {
    disk.reset();
    auto& closing = Closing::Get();
    std::lock_guard guard(closing.lock);
    if (--closing.stores == 0) closing.through.Complete();
}

void VaelProgressStore::Folder::Load() {
    foundStates.assign(size_t(world.regions), VaelRegionState::Open);
    found = std::make_shared<VaelLooseDustSnapshot>();
    // If the disk can't list the files, this throws: the folder must not be taken for an empty one.
    auto names = files::ListFiles(disk->Path());
    const std::set<std::string, std::less<>> there(names.begin(), names.end());
    bool manifest = there.contains(ManifestName), backup = there.contains(BackupName);
    isNew = !manifest && !backup;
    // Half a backup was copied, or a sync program is still at work. A new world would delete the ground.
    if (isNew && std::ranges::any_of(there, IsChunkFile))
        throw InvalidData("Vael save is incomplete: there is only cleaned ground");
    std::ranges::copy_if(there, std::inserter(ownFiles, ownFiles.end()), IsChunkFile);
    if (isNew) return;

    std::string failure = "the manifest was missing";
    auto tried = [&](const char* name, bool lenient) {
        try {
            int lost = LoadManifest(name, lenient, there);
            if (lost > 0)
                recovered = Format(
                    "{} files of cleaned ground are gone; it comes back as it looked from afar.", lost);
            else if (name == BackupName)
                recovered = "Recovered vael save from backup: " + failure;
            return true;
        } catch (const InvalidData& error) { // a disk error isn't caught: the disk may soon work again
            if (IsOfNewerGame(name)) throw NewerSave("A newer version of the game has saved this world.");
            if (name == ManifestName) failure = error.what();
            return false;
        }
    };
    if (manifest && tried(ManifestName, false)) return;
    replaceManifest = true;
    if (backup && tried(BackupName, false)) return;
    if ((manifest && tried(ManifestName, true)) || (backup && tried(BackupName, true))) return;
    throw InvalidData("Vael save is unreadable; preserved without overwriting: " + failure);
}

/// Whether the file is undamaged, but of a newer version of the game. Then an older backup must not replace
/// it.
bool VaelProgressStore::Folder::IsOfNewerGame(const char* name) const {
    try {
        int32_t version = 0;
        envelope::Read(File(name), [&](Reader& reader) {
            version = reader.Int32();
            reader.Skip(reader.Left());
        });
        return version > VaelLooseDustSnapshot::Version;
    } catch (const InvalidData&) {
        return false;
    }
}

/// The whole layout of the manifest.
template <class V>
void VaelProgressStore::Folder::Visit(V& v, Table& chunks, States& states,
                                      VaelLooseDustSnapshot& saved) const {
    int32_t version = VaelLooseDustSnapshot::Version;
    std::string identity = world.identity, settingsJson = world.settingsJson;
    int32_t seed = world.seed;
    v(version, identity, seed);
    v.Check(version >= 1 && version <= VaelLooseDustSnapshot::Version && identity == world.identity &&
                seed == world.seed,
            "Incompatible vael save/version");
    v(settingsJson);
    v.Check(settingsJson == world.settingsJson, "Generation settings mismatch");
    if (v.Reading) v.version = version;

    int32_t regions = int32_t(states.size());
    v(regions);
    v.Check(regions == world.regions && size_t(regions) == states.size(), "Region topology mismatch");
    for (VaelRegionState& state : states) {
        v(state);
        v.Check(state <= VaelRegionState::Empty, "Region status");
    }
    v.List(chunks.chunks, MostChunks, "Chunk count", [&](Table::Chunk& chunk) {
        int32_t length = int32_t(sizeof(CoarseDust));
        v(chunk.file, length);
        v.Check(IsChunkFile(chunk.file) && length == int32_t(sizeof(CoarseDust)), "Invalid chunk entry");
        VisitShared(v, chunk.coarse);
    });
    v(saved);
}

int VaelProgressStore::Folder::LoadManifest(const char* name, bool lenient,
                                            const std::set<std::string, std::less<>>& there) {
    auto read = std::make_shared<Table>();
    auto saved = std::make_shared<VaelLooseDustSnapshot>();
    States states(foundStates.size());
    envelope::Read(File(name), [&](Reader& reader) { Visit(reader, *read, states, *saved); });

    std::map<int, std::shared_ptr<VaelChunkSnapshot>> lost;
    for (auto& [id, chunk] : read->chunks) {
        if (there.contains(chunk.file)) continue;
        if (!lenient) throw InvalidData("Missing chunk data");
        lost[id] = std::make_shared<VaelChunkSnapshot>(VaelChunkSnapshot::FromAfar(id, chunk.coarse));
    }
    read->manifest = files::Read(File(name));
    table = std::move(read);
    tables = {table};
    foundStates = std::move(states);
    styles.Read(disk->Path(), *saved);
    mugs.Read(disk->Path(), *saved);
    boards.Read(disk->Path(), *saved);
    found = std::move(saved);
    unsaved = std::move(lost);
    return int(unsaved.size());
}

VaelProgressStore::VaelProgressStore(const std::string& path, World world, Compact compact)
    : folder(std::make_shared<Folder>(path, std::move(world), std::move(compact))) {}

VaelProgressStore::~VaelProgressStore() {
    auto& closing = Closing::Get();
    std::lock_guard guard(closing.lock);
    if (closing.stores++ == 0) closing.through = {};
}

Task<void> VaelProgressStore::LastSaves() {
    auto& closing = Closing::Get();
    std::lock_guard guard(closing.lock);
    return closing.stores > 0 ? closing.through.GetTask() : DoneTask();
}

const VaelProgressStore::States& VaelProgressStore::FoundStates() const { return folder->foundStates; }
const VaelProgressStore::Saved& VaelProgressStore::Found() const { return folder->found; }
bool VaelProgressStore::IsNew() const { return folder->isNew; }
const std::string& VaelProgressStore::Recovered() const { return folder->recovered; }
std::string VaelProgressStore::Path() const { return folder->disk->Path(); }

std::shared_ptr<const VaelProgressStore::Table> VaelProgressStore::Current() const {
    std::lock_guard guard(folder->lock);
    return folder->table;
}

// Chunks

Task<std::shared_ptr<VaelChunkSnapshot>> VaelProgressStore::ReadChunk(int chunk) const {
    // Only a save that changes this chunk is worth waiting for: the disk may take minutes for one.
    Task<void> before = DoneTask();
    {
        std::lock_guard guard(folder->lock);
        for (auto& request : {folder->writing, folder->waiting}) {
            if (request && request->chunks.contains(chunk)) before = pending;
        }
    }
    auto read = [folder = folder, chunk](const Task<void>&) -> std::shared_ptr<VaelChunkSnapshot> {
        std::shared_ptr<const Table> table; // keeps the file while it is read
        {
            std::lock_guard guard(folder->lock);
            table = folder->table;
        }
        auto entry = table->chunks.find(chunk);
        if (entry == table->chunks.end()) return nullptr;
        return folder->Read(chunk, entry->second);
    };
    return before.Then(read); // also after a failed save: the world keeps the chunks that weren't written
}

/// Reads a chunk's file. If it is lost or damaged, the ground comes back as it looked from afar; otherwise it
/// could never be cleaned.
std::shared_ptr<VaelChunkSnapshot> VaelProgressStore::Folder::Read(int id, const Table::Chunk& chunk) const {
    std::string failure = "it is gone";
    try {
        if (files::Exists(File(chunk.file))) return chunkfile::Read(File(chunk.file), id);
        // If the manifest is gone, too, the whole folder was moved to another disk, or its disk was
        // unplugged. The next saves may find it again, and must not replace the true ground.
        if (!files::Exists(File(ManifestName)) && !files::Exists(File(BackupName)))
            throw FileError("Can't read " + chunk.file + ": its folder is gone");
    } catch (const InvalidData& error) { // a disk error isn't caught: the disk may work again later
        failure = error.what();
    }
    LogWarning("{} can't be read, so its ground comes back as it looked from afar: {}", chunk.file, failure);
    return std::make_shared<VaelChunkSnapshot>(VaelChunkSnapshot::FromAfar(id, chunk.coarse));
}

// Saving

Task<void> VaelProgressStore::Save(std::shared_ptr<const States> states,
                                   std::vector<std::shared_ptr<VaelChunkSnapshot>> chunks,
                                   std::shared_ptr<VaelLooseDustSnapshot> world, std::function<void()> then) {
    std::lock_guard guard(folder->lock);
    bool joins = folder->waiting != nullptr;
    if (!joins) folder->waiting = std::make_shared<Folder::Request>();
    auto request = folder->waiting;
    request->states = std::move(states);
    request->world = std::move(world);
    if (then) request->then = std::move(then);
    for (auto& chunk : chunks) request->chunks[chunk->id] = std::move(chunk);
    if (!joins) pending = pending.Then([folder = folder, request](auto&) { folder->Write(request); });
    return pending;
}

void VaelProgressStore::BackUp(const std::string& name) const {
    pending.Wait();
    folder->BackUp(name);
}

void VaelProgressStore::Folder::BackUp(const std::string& name) const {
    std::string path = disk->Path(), kept = path + "/" + name, making = kept + ".tmp";
    if (files::Exists(kept)) return;
    files::Delete(making);
    files::CreateFolder(making);
    for (const std::string& file : files::ListFiles(path)) {
        if (file.ends_with(".tmp")) continue;
        // Chunk files never change, so a hard link is as good as a copy. Other files do, when players copy an
        // older save over them.
        std::string from = path + "/" + file, to = making + "/" + file;
        if (!IsChunkFile(file) || link(from.c_str(), to.c_str()) != 0) files::CopyIfAbsent(from, to);
    }
    FolderLock(making).Flush();
    files::Move(making, kept);
    disk->Flush(); // it must survive a power cut before the world changes
}

/// Keeps a copy of a damaged save, in case somebody can still repair it.
void VaelProgressStore::Folder::PutAside() const {
    if (files::Exists(File(ManifestName)))
        BackUp("damaged-" + Sha256Hex(files::Read(File(ManifestName))).substr(0, 8));
}

/// Keeps a copy of the save on the disk if another program has put it there. Sync programs do, when players
/// leave the game open here and play on another computer.
void VaelProgressStore::Folder::KeepReplaced() const {
    struct stat found;
    try {
        if (stat(File(ManifestName).c_str(), &found) != 0) return;
        if (files::Read(File(ManifestName)) == table->manifest) return;
    } catch (const FileError&) {
        return; // what can't be read can't be copied either
    }
    LogWarning("Another program has replaced this world's save. A copy of the new one is kept.");
    std::string name = ReplacedName(found.st_mtime); // the same if this save fails and is tried again
    BackUp(name);
    // Its ".bak" may be this game's own save, which would be played instead if a chunk file were missing.
    files::Delete(File(name + "/" + BackupName));
    files::CopyIfAbsent(File(name + "/" + ManifestName), File(name + "/" + BackupName));
    try {
        ThinOutReplaced();
    } catch (const FileError& error) { // which must keep nobody from saving
        LogErrorOnce(Format("Old copies of replaced saves stay for now: {}", error.what()));
    }
}

/// While the game is open on both computers, each save may find one from the other. Of too many copies, this
/// deletes those that were followed by another the soonest, so that the last one of an evening stays. If none
/// was followed soon, the oldest goes.
void VaelProgressStore::Folder::ThinOutReplaced() const {
    std::vector<int64_t> times;
    for (const std::string& name : files::ListFolders(disk->Path())) {
        int64_t time = name.starts_with(Replaced) ? std::atoll(name.c_str() + Replaced.size()) : 0;
        if (name == ReplacedName(time)) times.push_back(time);              // players may have renamed others
        if (name == ReplacedName(time) + ".tmp") files::Delete(File(name)); // the disk was full
    }
    std::ranges::sort(times);
    while (times.size() > MostReplaced) {
        auto soonest = times.begin();
        for (auto i = soonest; i + 1 != times.end(); ++i) {
            if (i[1] - i[0] < soonest[1] - soonest[0]) soonest = i;
        }
        if (soonest[1] - soonest[0] > Soon) soonest = times.begin();
        files::Delete(File(ReplacedName(*soonest)));
        times.erase(soonest);
    }
}

/// A disk that was unplugged can't be written through the old lock, even once it is back. If the last save is
/// in the folder that has the name now, this locks that one and returns true.
bool VaelProgressStore::Folder::FindAgain() const {
    try {
        if (files::Read(disk->Name() + "/" + ManifestName) != table->manifest) return false;
        disk->Renew();
        return true;
    } catch (const FileError&) { // usually it is still the same folder
        return false;
    }
}

void VaelProgressStore::Folder::Write(const std::shared_ptr<Request>& request) {
    try {
        TryToWrite(request);
    } catch (const FileError&) {
        if (!FindAgain()) throw;
        TryToWrite(request); // at once, as the player may be leaving
    }
}

void VaelProgressStore::Folder::TryToWrite(const std::shared_ptr<Request>& request) {
    auto next = std::make_shared<Table>();
    {
        std::lock_guard guard(lock);
        if (waiting == request) waiting.reset(); // later calls of `Save` need another write
        writing = request;
        for (auto& [id, chunk] : unsaved) request->chunks.try_emplace(id, chunk);
        next->chunks = table->chunks;
    }
    std::vector<std::string> added;
    auto take = [&] {
        backup = std::exchange(table, std::move(next));
        tables.push_back(table);
    };
    try {
        WriteChunks(*request, *next, added);
        WriteManifest(*request, *next);
    } catch (...) {
        // If the new manifest is in place, only flushing the folder has failed, and the new chunk files are
        // in use. Otherwise they are deleted: on a full disk, they would take the space that the player
        // frees.
        bool named = !next->manifest.empty();
        for (auto& name : added) {
            if (!named) unlink((File(name)).c_str());
        }
        std::lock_guard guard(lock);
        if (named) take();
        for (auto& [id, chunk] : request->chunks) unsaved[id] = chunk;
        writing.reset();
        throw;
    }
    {
        std::lock_guard guard(lock);
        for (auto& [id, chunk] : request->chunks) unsaved.erase(id);
        take();
        writing.reset();
    }
    styles.Write(disk->Path(), *request->world);
    mugs.Write(disk->Path(), *request->world);
    boards.Write(disk->Path(), *request->world);
    if (request->then) request->then();
    Sweep();
}

void VaelProgressStore::Folder::WriteChunks(Request& request, Table& next, std::vector<std::string>& added) {
    for (auto& [id, chunk] : request.chunks) {
        if (compact) compact(*chunk, *request.states);
        std::string hash = chunkfile::Hash(*chunk), name = chunkfile::Name(id, hash);
        if (!files::Exists(File(name))) {
            added.push_back(name);
            ownFiles.insert(name);
            chunkfile::Write(File(name), *chunk, hash);
        }
        next.chunks[id] = {std::move(name), chunk->coarse};
    }
    if (!added.empty()) disk->Flush(); // before the manifest names them
}

void VaelProgressStore::Folder::WriteManifest(Request& request, Table& next) {
    request.world->Mend();
    States states = *request.states;
    Writer payload;
    Visit(payload, next, states, *request.world);
    auto write = [&](Writer& writer) { writer.Bytes(payload.Data()); };
    MemorySink packed;
    envelope::Write(packed, payload.Size(), Sha256Hex(payload.Data()), write);

    if (replaceManifest)
        PutAside();
    else
        KeepReplaced();
    FileWriter file(File(ManifestName));
    file.Write(packed.bytes);
    file.Commit(replaceManifest ? Existing::Replace : Existing::BackUp, Flush::File);
    replaceManifest = false;
    next.manifest = std::move(packed.bytes);
    disk->Flush(); // only now does it survive a power cut
}

/// Deletes chunk files that no manifest in use names, and those that interrupted saves have left behind. What
/// other programs have brought since the start stays: a sync program may bring ground before the manifest
/// that names it, and would delete it on the other computer, too.
void VaelProgressStore::Folder::Sweep() {
    std::set<std::string, std::less<>> named;
    {
        std::lock_guard guard(lock);
        std::erase_if(tables, [&](auto& held) {
            auto kept = held.lock();
            if (!kept) return true;
            for (auto& [id, chunk] : kept->chunks) named.insert(chunk.file);
            return false;
        });
    }
    try {
        for (auto& name : files::ListFiles(disk->Path())) {
            if (!ownFiles.contains(name) || named.contains(name)) continue;
            files::Delete(File(name));
            ownFiles.erase(name);
        }
    } catch (const FileError& error) {
        LogErrorOnce(Format("Old chunk files stay for now: {}", error.what()));
    }
}
