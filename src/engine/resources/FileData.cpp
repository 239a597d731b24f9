#include "engine/resources/FileData.h"
#include "engine/core/Files.h"

#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace engine {

std::shared_ptr<const FileData> FileData::Map(const std::string& path) {
    int file = files::OpenToRead(path);
    if (file < 0) return nullptr;
    struct stat about;
    bool readable = fstat(file, &about) == 0 && S_ISREG(about.st_mode);
    size_t size = readable ? size_t(about.st_size) : 0;
    // An empty file can't be mapped, but it is still a valid file.
    void* start = size ? mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0) : nullptr;
    close(file);
    if (!readable || start == MAP_FAILED) return nullptr;
    return std::shared_ptr<const FileData>(new FileData(static_cast<const uint8_t*>(start), size));
}

std::shared_ptr<const FileData> FileData::Of(std::vector<uint8_t> bytes) {
    std::shared_ptr<FileData> data(new FileData(bytes.data(), bytes.size()));
    data->own = std::move(bytes); // moving the vector doesn't move its bytes
    return data;
}

FileData::~FileData() {
    if (size && own.empty()) munmap(const_cast<uint8_t*>(start), size);
}

} // namespace engine
