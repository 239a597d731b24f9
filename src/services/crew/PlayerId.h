#pragma once
#include "Game.h"
#include "engine/core/Name.h"

#include <string_view>

/// Names a player in a world: "local" for its owner, "crew-" and a number for everybody else. Checked when it
/// is made: text that can't be a name gives an empty id, so `if (!player)` is the only check left. Copies as
/// cheaply as a number.
class PlayerId {
public:
    constexpr PlayerId() = default;
    explicit PlayerId(std::string_view text);
    PlayerId(const char* literal) : PlayerId(std::string_view(literal)) {}

    /// The world's owner, or a player without a crew.
    static PlayerId Host();
    /// Gets the money for work that can't be credited to one player.
    static PlayerId Team();
    /// Takes the dust of crewmates' strokes, which their own machines record.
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

    /// Whether a text can be the id of a player, storage or tool: not blank, at most 128 characters.
    static bool ValidText(std::string_view text);

private:
    friend std::hash<PlayerId>;
    Name name;
};

template <> struct std::hash<PlayerId> {
    size_t operator()(const PlayerId& id) const { return size_t(id.name.Hash()); }
};
