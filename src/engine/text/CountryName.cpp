#include "engine/text/CountryName.h"

#include <unicode/locid.h>
#include <unicode/unistr.h>

std::string engine::CountryName(std::string_view code, const Culture& culture) {
    icu::UnicodeString name;
    icu::Locale language = *culture.name ? icu::Locale(culture.name) : icu::Locale::getEnglish();
    icu::Locale("", std::string(code).c_str()).getDisplayCountry(language, name);
    std::string text;
    return name.isEmpty() ? std::string(code) : name.toUTF8String(text);
}
