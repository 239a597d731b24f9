#pragma once
#include "Game.h"
#include "engine/core/ComposeText.h"
#include "engine/core/Event.h"

#include <array>
#include <string>
#include <string_view>
#include <unordered_map>

/// Translates the game's texts. They are written in English in the code, and that English is their key:
///
///     title.SetText(VaelLoc::T("Dust container"));
///     note.SetText(VaelLoc::F("{0} of {1:0.0} kg", count, capacity));
///
/// `scripts/collect-texts` finds every such call, so the text must be a literal inside it. Where a call
/// chooses between two texts, the second needs a mark: T(full ? "Full" : N("Empty")). Main thread only.
class VaelLoc {
public:
    struct Language {
        const char* code;    ///< names its table, and is stored in the settings
        const char* name;    ///< as its speakers write it
        const char* culture; ///< for numbers and letter cases
        const char* cjk;     ///< which shapes Chinese characters take: "JP", "KR", "SC", "TC"; otherwise none
    };
    static const std::array<Language, 19> Languages; ///< in the order of the settings screen
    static constexpr const char* English = "english";

    /// The translation, or the English text if there is none. Valid as long as the argument.
    static std::string_view T(std::string_view english);
    template <class S>
    requires std::same_as<S, std::string>
    static std::string T(S&& english) { return std::string(T(english)); }
    /// The translation with its numbered places filled in; numbers are written as the language does.
    template <class... A> static std::string F(std::string_view english, const A&... arguments) {
        return Fill(english, {TextArgument(arguments)...});
    }
    /// A number alone, written as the language does; for patterns see `NumberText`.
    static std::string Number(const engine::Number& value, std::string_view pattern = "");
    /// Translates an English text that has several meanings. `context` says which of them is meant.
    static std::string_view C(std::string_view context, std::string_view english);
    /// Marks a text that is kept in English and translated where it is shown.
    static constexpr const char* N(const char* english) { return english; }

    /// Makes letters small for use in the middle of a sentence, except in German.
    static std::string Lower(std::string_view text);
    static std::string LowerFirst(std::string_view text);

    static const Language& Current();
    static std::string_view Code() { return Current().code; }
    static bool IsEnglish() { return Code() == English; }
    static const engine::Culture& Culture();

    /// Raised after each choice of a language, once table and fonts have changed. A `Screen` needn't listen:
    /// it is built again by itself.
    static Event<>& Changed();
    /// Switches to a language and saves the choice; an empty code follows the system.
    static void Choose(std::string_view code);
    static std::string_view Choice();    ///< what is stored in the settings
    static std::string_view Automatic(); ///< the system's language, or English if there is no table for it
    static const Language* Find(std::string_view code);
    static void ResetState();

    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    /// Translations by their English text, which is preceded by its context if it has one.
    using Table = std::unordered_map<std::string, std::string, Hash, std::equal_to<>>;
    /// Reads a gettext PO file, skipping whatever it can't use.
    static Table Parse(std::string_view file);
    /// The text of a quoted PO string; empty when it isn't one.
    static std::string Unquote(std::string_view quoted);
    static constexpr char Context = '\x04'; ///< between a context and its text in a table's key

private:
    static std::string Fill(std::string_view english, std::initializer_list<TextArgument> arguments);
    static std::string_view Resolve();
    static void Load(std::string_view code);
};
