#pragma once
#include "engine/graphics/GraphicsObject.h"

#include <cstddef>
#include <span>

namespace engine {

/// A list of records that shaders read by index. All have the same size: 4, 8 or 16 bytes, or a multiple of
/// 16.
class DataBuffer final : public GraphicsObject {
public:
    DataBuffer(std::string name, size_t bytes) : GraphicsObject(std::move(name)), data(bytes) {}
    template <class T>
    DataBuffer(std::string name, std::span<const T> records)
        : DataBuffer(std::move(name), records.size_bytes()) {
        Write(0, std::as_bytes(records));
    }

    size_t Size() const { return data.size(); }
    std::span<const std::byte> Data() const { return data; }

    /// Replaces records from this index on.
    template <class T> void Set(size_t index, std::span<const T> records) {
        Write(index * sizeof(T), std::as_bytes(records));
    }
    template <class T> void Set(size_t index, const T& record) { Set(index, std::span<const T>(&record, 1)); }
    void Write(size_t offset, std::span<const std::byte> bytes);

    /// In bytes; `end` is excluded.
    struct Range {
        size_t first = 0, end = 0;
    };
    /// For the back end: returns a range that contains everything that has changed since the last call.
    Range TakeChange();

private:
    std::vector<std::byte> data;
    Range changed;
};

} // namespace engine
