#include "engine/core/Files.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace engine {
namespace {

namespace fs = std::filesystem;

[[noreturn]] void Fail(const std::string& what, const std::string& path, int error = errno) {
    throw FileError("Can't " + what + " " + path + ": " + std::strerror(error));
}

void Check(const std::error_code& error, const char* what, const std::string& path) {
    if (error) throw FileError(std::string("Can't ") + what + " " + path + ": " + error.message());
}

void Rename(const std::string& from, const std::string& to) {
    if (rename(from.c_str(), to.c_str()) != 0) Fail("rename " + from + " to", to);
}

[[noreturn]] void FailReading(const std::string& path) {
    int error = errno;
    // Files in a locked folder are opened through "/proc/self/fd". This finds the path that players know.
    std::error_code unknown;
    fs::path file(path), folder = fs::canonical(file.parent_path(), unknown);
    throw UnreadableFile(unknown ? path : (folder / file.filename()).string(), error);
}

/// Makes a system call. If it fails for a reason that may pass, tries it again a moment later.
template <class F> auto Twice(F call) {
    constexpr useconds_t Pause = 100'000; // microseconds
    auto result = call();
    if (result >= 0 || errno == ENOENT || errno == ENOTDIR || errno == EACCES || errno == EISDIR)
        return result;
    usleep(Pause);
    return call();
}

/// Flushes the folder of a file: only then does the file's new name survive a power cut.
void FlushFolderOf(const std::string& path) {
    fs::path folder = fs::path(path).parent_path();
    int file = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (file < 0) return; // a folder that can't be opened can't be flushed either
    fsync(file);
    close(file);
}

/// Keeps the file under a second name that ends in ".bak". At every moment, at least one of the two names
/// belongs to a complete file.
void BackUp(const std::string& path) {
    std::string backup = path + ".bak", next = backup + ".tmp";
    unlink(next.c_str());
    if (link(path.c_str(), next.c_str()) == 0)
        Rename(next, backup);
    else
        Rename(path, backup); // some disks don't support hard links
}

std::vector<std::string> List(const std::string& folder, bool folders) {
    std::vector<std::string> names;
    std::error_code error;
    auto list = [&] {
        names.clear();
        for (fs::directory_iterator i(folder, error), end; !error && i != end; i.increment(error)) {
            std::error_code unreadable;
            if (i->is_directory(unreadable) == folders) names.push_back(i->path().filename().string());
        }
        errno = error.value();
        return error ? -1 : 0;
    };
    if (Twice(list) < 0 && errno != ENOENT) Fail("list", folder);
    std::sort(names.begin(), names.end());
    return names;
}

} // namespace

FileWriter::FileWriter(std::string name, bool secret) : path(std::move(name)), temporary(path + ".tmp") {
    while (true) {
        file = open(temporary.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, secret ? 0600 : 0644);
        if (file < 0) Fail("write", path);
        // Some network disks can't lock files. Only another writer's lock counts.
        bool free = flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
        struct stat opened, named;
        bool current = fstat(file, &opened) == 0 && stat(temporary.c_str(), &named) == 0 &&
                       opened.st_ino == named.st_ino;
        if (secret) fchmod(file, 0600); // a file that a crash left behind may be readable by everyone
        // Emptied only once it is locked: before that, another writer may still move this file to its final
        // name.
        if (free && current && ftruncate(file, 0) == 0) return;
        int error = errno;
        close(file);
        if (!free || current) Fail("write", path, error);
    }
}

FileWriter::~FileWriter() {
    if (file < 0) return;
    unlink(temporary.c_str());
    close(file);
}

void FileWriter::Write(std::span<const uint8_t> bytes) {
    while (!bytes.empty()) {
        ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno != EINTR) Fail("write", path);
        if (written > 0) bytes = bytes.subspan(size_t(written));
    }
}

void FileWriter::Commit(Existing existing, Flush flush) {
    if (fsync(file) != 0) Fail("write", path);
    bool there = files::Exists(path);
    if (there && existing == Existing::Keep) return; // the destructor deletes the new file
    if (there && existing == Existing::BackUp) BackUp(path);
    Rename(temporary, path);
    close(file);
    file = -1;
    if (flush == Flush::FileAndName) FlushFolderOf(path);
}

UnreadableFile::UnreadableFile(std::string name, int error)
    : FileError("Can't read " + name + ": " + std::strerror(error)), path(std::move(name)) {}

FileReader::FileReader(const std::string& path) : path(path), file(files::OpenToRead(path)) {
    if (file < 0) FailReading(path);
}
FileReader::~FileReader() { close(file); }

size_t FileReader::Read(std::span<uint8_t> into) {
    size_t came = 0;
    while (came < into.size()) {
        ssize_t count = Twice([&] { return read(file, into.data() + came, into.size() - came); });
        if (count < 0) FailReading(path);
        if (count == 0) break;
        came += size_t(count);
    }
    return came;
}

uint64_t FileReader::Size() const {
    struct stat facts;
    if (Twice([&] { return fstat(file, &facts); }) != 0) FailReading(path);
    return uint64_t(facts.st_size);
}

namespace files {

std::vector<uint8_t> Read(const std::string& path) {
    FileReader reader(path);
    std::vector<uint8_t> bytes(reader.Size());
    bytes.resize(reader.Read(bytes));
    return bytes;
}

std::string ReadText(const std::string& path) {
    auto bytes = Read(path);
    return {bytes.begin(), bytes.end()};
}

void Write(const std::string& path, std::span<const uint8_t> bytes, Existing existing) {
    FileWriter writer(path);
    writer.Write(bytes);
    writer.Commit(existing);
}

void WriteSecret(const std::string& path, std::span<const uint8_t> bytes) {
    FileWriter writer(path, true);
    writer.Write(bytes);
    writer.Commit();
}

void WriteText(const std::string& path, std::string_view text, Existing existing) {
    Write(path, {reinterpret_cast<const uint8_t*>(text.data()), text.size()}, existing);
}

bool Exists(const std::string& path) {
    struct stat facts;
    if (Twice([&] { return stat(path.c_str(), &facts); }) == 0) return true;
    if (errno != ENOENT && errno != ENOTDIR) Fail("look for", path);
    return false;
}

bool IsFolder(const std::string& path) {
    std::error_code ignored;
    return fs::is_directory(path, ignored);
}

int OpenToRead(const std::string& path) {
    return Twice([&] { return open(path.c_str(), O_RDONLY | O_CLOEXEC); });
}

std::vector<std::string> ListFiles(const std::string& folder) { return List(folder, false); }
std::vector<std::string> ListFolders(const std::string& folder) { return List(folder, true); }

void CreateFolder(const std::string& path) {
    if (IsFolder(path)) return;
    fs::path parent = fs::path(path).parent_path();
    if (!parent.empty() && parent != path) CreateFolder(parent.string());
    std::error_code error;
    fs::create_directory(path, error);
    Check(error, "create", path);
    FlushFolderOf(path);
}

void Move(const std::string& from, const std::string& to) {
    if (Exists(to)) Fail("move " + from + " to", to, EEXIST);
    Rename(from, to);
}

bool CopyIfAbsent(const std::string& from, const std::string& to) {
    if (Exists(to) || !Exists(from)) return false;
    FileReader reader(from);
    FileWriter writer(to);
    std::vector<uint8_t> block(1 << 20);
    while (size_t count = reader.Read(block)) writer.Write(std::span(block).first(count));
    writer.Commit(Existing::Keep);
    return true;
}

void Delete(const std::string& path) {
    std::error_code error;
    fs::remove_all(path, error);
    Check(error, "delete", path);
}

} // namespace files
} // namespace engine
