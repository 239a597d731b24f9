#include "services/text/VaelFonts.h"
#include "engine/core/Log.h"
#include "engine/core/Unicode.h"

#include <algorithm>
#include <map>
#include <stdexcept>

namespace {

using Face = VaelFonts::Face;

struct State {
    Face text, bold, hand, manual, manualBold, workshopHead, workshopText, workshopCaps, legacy;
    std::map<std::string, Face> standIns; // null for a missing font, which is logged only once
};
State& Now() {
    static State state;
    return state;
}

/// A font with its own file, backed by another font. If its file is missing, the other one is used alone.
Face Role(Face& kept, const char* name, const Face& behind) {
    if (kept) return kept;
    kept = Font::Load(name);
    if (!kept) return behind;
    if (behind) kept->SetFallbacks({behind});
    return kept;
}

Face Main(Face& kept, const char* name) {
    if (!kept) kept = Font::Load(name);
    return kept;
}

Face StandIn(const std::string& name) {
    auto [found, isNew] = Now().standIns.try_emplace(name);
    if (isNew) {
        found->second = Font::Load(name);
        if (!found->second) LogWarning("Missing fallback font {}", name);
    }
    return found->second;
}

/// Chinese characters are drawn differently in each language: the reader's own shapes come first.
void SetStandIns(const Face& font, const char* weight, const char* firstGroup) {
    if (!font) return;
    std::vector<std::string> groups{"JP", "SC", "TC", "KR"};
    if (firstGroup) {
        auto own = std::ranges::find(groups, firstGroup);
        if (own != groups.end()) std::rotate(groups.begin(), own, own + 1);
    }
    std::vector<Face> faces{StandIn(Format("Jost {}", weight))};
    for (const std::string& group : groups)
        faces.push_back(StandIn(Format("Noto Sans {} {}", group, weight)));
    faces.push_back(StandIn(Format("Noto Emoji {}", weight)));
    std::erase(faces, nullptr);
    font->SetFallbacks(std::move(faces));
}

std::u32string WarmFace(const Font& font, std::u32string letters, int depth) {
    if (letters.empty() || depth > Font::DeepestFallback) return letters;
    letters = font.Prepare(letters);
    for (const Face& behind : font.Fallbacks()) letters = WarmFace(*behind, std::move(letters), depth + 1);
    return letters;
}

} // namespace

Face VaelFonts::Text() { return Main(Now().text, "Outfit SDF"); }
Face VaelFonts::Bold() { return Main(Now().bold, "Outfit Bold SDF"); }
Face VaelFonts::Hand() { return Role(Now().hand, "Caveat SemiBold", Text()); }
Face VaelFonts::Manual() { return Role(Now().manual, "IBM Plex Serif Medium", Text()); }
Face VaelFonts::ManualBold() { return Role(Now().manualBold, "IBM Plex Sans Condensed Bold", Bold()); }
Face VaelFonts::WorkshopHead() { return Role(Now().workshopHead, "Baloo 2 ExtraBold", WorkshopText()); }
Face VaelFonts::WorkshopText() { return Role(Now().workshopText, "Nunito ExtraBold", Bold()); }
Face VaelFonts::WorkshopCaps() { return Role(Now().workshopCaps, "Nunito Black", Bold()); }

Face VaelFonts::Legacy() {
    Face& kept = Now().legacy;
    const VaelLoc::Language& language = VaelLoc::Current();
    if (!kept && language.cjk) kept = Font::Load(Format("Noto Sans {} Medium", language.cjk));
    if (!kept && language.code == std::string_view("russian")) kept = Font::Load("Jost Medium");
    return Main(kept, "Outfit Medium");
}

void VaelFonts::Require() {
    if (!Text() || !Bold())
        throw std::runtime_error("its fonts are missing. Delete node_modules and start ./play again.");
}

void VaelFonts::UseLanguage(const VaelLoc::Language& language) {
    SetStandIns(Text(), "Medium", language.cjk);
    SetStandIns(Bold(), "Bold", language.cjk);
    Now().legacy = nullptr;
}

void VaelFonts::Warm(const Face& font, std::string_view text) {
    std::u32string letters;
    while (!text.empty()) {
        std::string_view letter = text;
        char32_t character = TakeCharacter(text);
        letter.remove_suffix(text.size());
        if (!IsBlank(letter) && letters.find(character) == letters.npos) letters += character;
    }
    if (font) WarmFace(*font, std::move(letters), 0);
}

void VaelFonts::ResetState() { Now() = {}; }
