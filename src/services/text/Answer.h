#pragma once
#include <string>
#include <string_view>

/// The result of something that can be refused: whether it was done, and what the player is told about it, in
/// their language.
///
///     if (!player) return Answer::No(VaelLoc::T("Choose a valid slot."));
class [[nodiscard]] Answer {
public:
    static Answer Yes(std::string_view text = {}) { return {true, text}; }
    static Answer No(std::string_view text = {}) { return {false, text}; }

    explicit operator bool() const { return done; }
    const std::string& Text() const { return text; }

private:
    Answer(bool done, std::string_view text) : done(done), text(text) {}
    bool done;
    std::string text;
};
