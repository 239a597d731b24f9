#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The constant content of a file, mapped into memory: large tables cost nothing until they are read.
class FileData {
public:
    /// Returns null if there is no such file, or it can't be read.
    static std::shared_ptr<const FileData> Map(const std::string& file);

    /// Holds bytes that don't come from a file.
    static std::shared_ptr<const FileData> Of(std::vector<uint8_t> bytes);

    FileData(const FileData&) = delete;
    ~FileData();

    std::span<const uint8_t> Bytes() const { return {start, size}; }
    std::string_view Text() const { return {reinterpret_cast<const char*>(start), size}; }

private:
    FileData(const uint8_t* start, size_t size) : start(start), size(size) {}
    const uint8_t* start;
    size_t size;
    std::vector<uint8_t> own; ///< the bytes given to `Of`; empty if a file is mapped
};

} // namespace engine
