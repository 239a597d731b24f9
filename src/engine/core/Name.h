#pragma once
#include <cstdint>
#include <functional>
#include <string_view>

namespace engine {

/// A text that is stored only once, so that copying one, or checking two for equality, is as fast as with
/// numbers. For ids that are used often: the text is never freed. Any thread may use it.
class Name {
public:
    constexpr Name() = default;
    explicit Name(std::string_view text);

    std::string_view Text() const { return entry ? entry->text : std::string_view(); }
    uint64_t Hash() const { return entry ? entry->hash : 0; }   ///< the same on every computer
    explicit operator bool() const { return entry != nullptr; } ///< false for the empty text

    bool operator==(const Name&) const = default;
    /// Compares the texts, so that sorted lists are the same on every computer.
    auto operator<=>(const Name& other) const { return Text() <=> other.Text(); }

private:
    struct Entry {
        std::string_view text;
        uint64_t hash = 0;
    };
    const Entry* entry = nullptr;
};

} // namespace engine

template <> struct std::hash<engine::Name> {
    size_t operator()(const engine::Name& name) const { return size_t(name.Hash()); }
};
