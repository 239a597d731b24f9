#pragma once
#include <cstdint>
#include <functional>
#include <string_view>

namespace engine {

/// A text that is kept once and then copied and compared like a number. For ids that come again and again;
/// what was named once stays in memory. Any thread.
class Name {
public:
    constexpr Name() = default;
    explicit Name(std::string_view text);

    std::string_view Text() const { return entry ? entry->text : std::string_view(); }
    uint64_t Hash() const { return entry ? entry->hash : 0; }   ///< the same on all machines
    explicit operator bool() const { return entry != nullptr; } ///< false for the empty text

    bool operator==(const Name&) const = default;
    /// By text, so that lists come out alike everywhere.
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
