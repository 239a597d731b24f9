#pragma once
#include "Game.h"
#include "engine/core/Name.h"

#include <string_view>

/// Identifies a player in a world: "local" is the world's owner, everybody else is "crew-" and a number. The
/// text is checked when an id is made: an invalid one gives an empty id, so `if (!player)` is the only check
/// that is needed later. Copying an id costs no more than copying a number.
class PlayerId {
public:
    constexpr PlayerId() = default;
    explicit PlayerId(std::string_view text);
    PlayerId(const char* literal) : PlayerId(std::string_view(literal)) {}

    /// The world's owner, or a player without a crew.
    static PlayerId Host();
    /// Stands for the whole crew: their shared money is saved under this id.
    static PlayerId Team();
    /// Stands for no player: scores and inventories under this id are never saved.
    static PlayerId CrewSink();

    std::string_view Text() const { return name.Text(); }
    explicit operator bool() const { return bool(name); }
    operator std::string_view() const { return Text(); } ///< for code that still takes text
    bool operator==(const PlayerId&) const = default;
    auto operator<=>(const PlayerId&) const = default;

    template <class V> void Visit(V& v) {
        if constexpr (V::Reading)
            *this = PlayerId(v.Text());
        else
            v(name);
    }

    /// Whether a text can be an id, such as a player's, a storage's or a tool's: not blank, at most 128
    /// UTF-16 units.
    static bool ValidText(std::string_view text);

private:
    friend std::hash<PlayerId>;
    Name name;
};

template <> struct std::hash<PlayerId> {
    size_t operator()(const PlayerId& id) const { return size_t(id.name.Hash()); }
};
