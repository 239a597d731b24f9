#include "engine/core/Culture.h"
#include "engine/core/Unicode.h"

#include <memory>
#include <unicode/bytestream.h>
#include <unicode/casemap.h>
#include <unicode/coll.h>

namespace engine {
namespace {

constexpr const char* NoBreakSpace = "\u00a0"; // some languages prefer a narrow one, but the fonts lack it

constexpr Culture Cultures[] = {
    {"fr-FR", ",", NoBreakSpace, ":"}, {"it-IT", ",", ".", ":"},          {"de-DE", ",", ".", ":"},
    {"es-ES", ",", ".", ":"},          {"es-MX", ".", ",", ":"},          {"pt-BR", ",", ".", ":"},
    {"pt-PT", ",", NoBreakSpace, ":"}, {"pl-PL", ",", NoBreakSpace, ":"}, {"ru-RU", ",", NoBreakSpace, ":"},
    {"ja-JP", ".", ",", ":"},          {"ko-KR", ".", ",", ":"},          {"zh-CN", ".", ",", ":"},
    {"zh-TW", ".", ",", ":"},          {"da-DK", ",", ".", "."},          {"fi-FI", ",", NoBreakSpace, "."},
    {"nb-NO", ",", NoBreakSpace, ":"}, {"sv-SE", ",", NoBreakSpace, ":"}, {"tr-TR", ",", ".", ":"},
};

using CaseFunction = void(const char*, uint32_t, icu::StringPiece, icu::ByteSink&, icu::Edits*, UErrorCode&);

std::string ChangeCase(CaseFunction* change, std::string_view text, const Culture& culture) {
    std::string result;
    icu::StringByteSink<std::string> sink(&result, int32_t(text.size()));
    UErrorCode error = U_ZERO_ERROR;
    change(culture.name, 0, {text.data(), int32_t(text.size())}, sink, nullptr, error);
    return U_SUCCESS(error) ? result : std::string(text);
}

std::string ChangeFirst(CaseFunction* change, std::string_view text, const Culture& culture) {
    std::string_view rest = text;
    if (!rest.empty()) TakeCharacter(rest);
    return ChangeCase(change, text.substr(0, text.size() - rest.size()), culture).append(rest);
}

const icu::Collator* CollatorOf(const Culture& culture) {
    thread_local std::unique_ptr<icu::Collator> collator;
    thread_local const char* name = nullptr;
    if (name != culture.name) {
        UErrorCode error = U_ZERO_ERROR;
        collator.reset(icu::Collator::createInstance(icu::Locale(culture.name), error));
        if (U_FAILURE(error)) collator.reset();
        if (collator) collator->setStrength(icu::Collator::SECONDARY); // accents count, case doesn't
        name = culture.name;
    }
    return collator.get();
}

} // namespace

const Culture& FindCulture(std::string_view name) {
    for (const Culture& culture : Cultures) {
        if (culture.name == name) return culture;
    }
    return InvariantCulture;
}

std::string ToUpper(std::string_view text, const Culture& culture) {
    return ChangeCase(icu::CaseMap::utf8ToUpper, text, culture);
}
std::string ToLower(std::string_view text, const Culture& culture) {
    return ChangeCase(icu::CaseMap::utf8ToLower, text, culture);
}
std::string UpperFirst(std::string_view text, const Culture& culture) {
    return ChangeFirst(icu::CaseMap::utf8ToUpper, text, culture);
}
std::string LowerFirst(std::string_view text, const Culture& culture) {
    return ChangeFirst(icu::CaseMap::utf8ToLower, text, culture);
}

int CompareIgnoringCase(std::string_view a, std::string_view b, const Culture& culture) {
    const icu::Collator* collator = CollatorOf(culture);
    if (!collator) return a.compare(b);
    UErrorCode error = U_ZERO_ERROR;
    return collator->compareUTF8({a.data(), int32_t(a.size())}, {b.data(), int32_t(b.size())}, error);
}

} // namespace engine
