#include "services/text/VaelLoc.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Unicode.h"
#include "engine/resources/Resources.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelFonts.h"

#include <algorithm>
#include <map>

constinit const std::array<VaelLoc::Language, 19> VaelLoc::Languages = {{
    {"english", "English", "en-GB", nullptr},
    {"french", "Français", "fr-FR", nullptr},
    {"italian", "Italiano", "it-IT", nullptr},
    {"german", "Deutsch", "de-DE", nullptr},
    {"spanish", "Español (España)", "es-ES", nullptr},
    {"latam", "Español (Latinoamérica)", "es-MX", nullptr},
    {"brazilian", "Português (Brasil)", "pt-BR", nullptr},
    {"portuguese", "Português (Portugal)", "pt-PT", nullptr},
    {"polish", "Polski", "pl-PL", nullptr},
    {"russian", "Русский", "ru-RU", nullptr},
    {"japanese", "日本語", "ja-JP", "JP"},
    {"koreana", "한국어", "ko-KR", "KR"},
    {"schinese", "简体中文", "zh-CN", "SC"},
    {"tchinese", "繁體中文", "zh-TW", "TC"},
    {"danish", "Dansk", "da-DK", nullptr},
    {"finnish", "Suomi", "fi-FI", nullptr},
    {"norwegian", "Norsk", "nb-NO", nullptr},
    {"swedish", "Svenska", "sv-SE", nullptr},
    {"turkish", "Türkçe", "tr-TR", nullptr},
}};

namespace {

struct SystemLanguage {
    std::string_view system, code;
};
// Full codes stand before shorter ones, because the first match counts. All other languages get English.
constexpr SystemLanguage SystemLanguages[] = {
    {"zh-TW", "tchinese"}, {"zh-HK", "tchinese"}, {"zh-MO", "tchinese"}, {"zh", "schinese"},
    {"da", "danish"},      {"fi", "finnish"},     {"fr", "french"},      {"de", "german"},
    {"it", "italian"},     {"ja", "japanese"},    {"ko", "koreana"},     {"no", "norwegian"},
    {"nb", "norwegian"},   {"nn", "norwegian"},   {"pl", "polish"},      {"pt", "brazilian"},
    {"ru", "russian"},     {"es", "spanish"},     {"sv", "swedish"},     {"tr", "turkish"},
};

struct State {
    const VaelLoc::Language* current = nullptr; // none before the first use
    const VaelLoc::Table* table = nullptr;      // none for English
    /// Tables are kept after a change of language, so that texts returned before it stay valid.
    std::map<std::string_view, VaelLoc::Table> tables;
    Event<> changed;
};
State& Now() {
    static State state;
    return state;
}

std::string_view LookUp(std::string_view key, std::string_view english) {
    VaelLoc::Current();
    const VaelLoc::Table* table = Now().table;
    if (!table) return english;
    auto found = table->find(key);
    return found == table->end() || IsBlank(found->second) ? english : found->second;
}

} // namespace

// Texts

std::string_view VaelLoc::T(std::string_view english) {
    return english.empty() ? english : LookUp(english, english);
}

std::string_view VaelLoc::C(std::string_view context, std::string_view english) {
    if (english.empty()) return english;
    return LookUp(std::string(context).append(1, Context).append(english), english);
}

std::string VaelLoc::Fill(std::string_view english, std::initializer_list<TextArgument> arguments) {
    std::string_view sentence = T(english);
    try {
        std::string text = ComposeText(sentence, arguments, Culture());
        // A translation may begin with a filled-in word, which then needs a capital: "Drive {0}" is "{0}
        // fahren" in German. Players' names must stay as typed. Where the English text begins with a word,
        // only Chinese, Japanese and Korean translations put a name first, and those are left alone.
        bool capital = !english.empty() && english[0] >= 'A' && english[0] <= 'Z' && !Current().cjk;
        return capital && sentence.starts_with('{') ? UpperFirst(text, Culture()) : text;
    } catch (const FormatError&) {
        if (sentence == english) throw;
        return ComposeText(english, arguments, Culture());
    }
}

std::string VaelLoc::Number(const engine::Number& value, std::string_view pattern) {
    return NumberText(value, pattern, Culture());
}

std::string VaelLoc::Lower(std::string_view text) {
    return Code() == "german" ? std::string(text) : ToLower(text, Culture());
}
std::string VaelLoc::LowerFirst(std::string_view text) {
    return Code() == "german" ? std::string(text) : engine::LowerFirst(text, Culture());
}

// Languages

// The first use raises no event: a screen that is just being built would start to build itself again.
const VaelLoc::Language& VaelLoc::Current() {
    if (!Now().current) Load(Resolve());
    return *Now().current;
}

// The engine has no culture for English: it gets the invariant one.
const Culture& VaelLoc::Culture() { return FindCulture(Current().culture); }

const VaelLoc::Language* VaelLoc::Find(std::string_view code) {
    auto found =
        std::ranges::find(Languages, code, [](const Language& one) { return std::string_view(one.code); });
    return found == Languages.end() ? nullptr : &*found;
}

std::string_view VaelLoc::Choice() { return VaelUserSettings::Current().language; }

std::string_view VaelLoc::Automatic() {
    std::string_view system = Application::Facts().systemLanguage;
    for (const SystemLanguage& known : SystemLanguages) {
        if (system == known.system ||
            (system.starts_with(known.system) && system[known.system.size()] == '-'))
            return known.code;
    }
    return English;
}

std::string_view VaelLoc::Resolve() { return Find(Choice()) ? Choice() : Automatic(); }

void VaelLoc::Load(std::string_view code) {
    State& now = Now();
    const Language* language = Find(code);
    now.current = language ? language : Find(English);
    now.table = nullptr;
    if (now.current->code != std::string_view(English)) {
        auto [table, isNew] = now.tables.try_emplace(now.current->code);
        if (isNew) {
            if (auto file = Resources::File(Format("Localization/{}.po", now.current->code)))
                table->second = Parse(file->Text());
        }
        now.table = &table->second;
    }
    VaelFonts::UseLanguage(*now.current);
}

void VaelLoc::Choose(std::string_view code) {
    VaelUserSettings& settings = VaelUserSettings::Current();
    settings.language = Find(code) ? code : "";
    settings.Save();
    Load(Resolve());
    Now().changed();
}

Event<>& VaelLoc::Changed() { return Now().changed; }
void VaelLoc::ResetState() { Now() = {}; }
