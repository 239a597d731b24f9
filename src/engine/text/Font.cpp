#include "engine/text/Font.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Unicode.h"
#include "engine/text/GlyphAtlas.h"

#include <fstream>
#include <map>
#include <sstream>

namespace engine {
namespace {

uint64_t revision = 1;

struct FontFile {
    std::string path;
    int index = 0;
    float extraWeight = 0;
    std::shared_ptr<const FontFace> face; // null until the font is first loaded
};

/// Returns where a font file is. The list of fonts has paths relative to the project's folder, and absolute
/// ones of the system's fonts.
std::string InProject(std::string_view path) {
    bool whole = path.starts_with('/');
    return (whole ? "" : Application::Facts().assetFolder + "/../") + std::string(path);
}

std::map<std::string, FontFile, std::less<>>& Files() {
    static auto* files = [] {
        auto* all = new std::map<std::string, FontFile, std::less<>>;
        const std::string& assets = Application::Facts().assetFolder;
        std::ifstream list(assets + "/fonts.txt");
        if (!list) LogError("The list of fonts is missing: {}", assets + "/fonts.txt");
        for (std::string line; std::getline(list, line);) {
            if (line.empty() || line[0] == '#') continue;
            std::istringstream fields(line);
            std::string name, path, index, weight;
            std::getline(fields, name, '|');
            std::getline(fields, path, '|');
            std::getline(fields, index, '|');
            std::getline(fields, weight, '|');
            (*all)[std::string(Trim(name))] = {InProject(Trim(path)), std::atoi(index.c_str()),
                                               float(std::atof(weight.c_str())), nullptr};
        }
        return all;
    }();
    return *files;
}

} // namespace

std::shared_ptr<Font> Font::Load(std::string_view name) {
    auto found = Files().find(name);
    if (found == Files().end()) return nullptr;
    FontFile& file = found->second;
    if (!file.face) file.face = FontFace::Load(file.path, file.index, file.extraWeight);
    if (!file.face) {
        LogErrorOnce(Format("The font \"{}\" can't be read from {}", name, file.path));
        return nullptr;
    }
    auto font = std::make_shared<Font>();
    font->name = name;
    font->face = file.face;
    return font;
}

void Font::SetFallbacks(std::vector<std::shared_ptr<Font>> fonts) {
    if (fallbacks == fonts) return;
    fallbacks = std::move(fonts);
    revision++;
}

const FontFace* Font::Search(char32_t character, int depth) const {
    if (Has(character)) return face.get();
    if (depth == DeepestFallback) return nullptr;
    for (auto& fallback : fallbacks) {
        if (const FontFace* found = fallback->Search(character, depth + 1)) return found;
    }
    return nullptr;
}

const FontFace& Font::FaceFor(char32_t character) const {
    const FontFace* found = Search(character, 0);
    return found ? *found : *face;
}

std::u32string Font::Prepare(std::u32string_view characters) const {
    std::u32string missing;
    for (char32_t character : characters) {
        uint32_t glyph = face->GlyphOf(character);
        if (glyph)
            GlyphAtlas::Find(*face, glyph);
        else
            missing += character;
    }
    return missing;
}

uint64_t Font::Revision() { return revision; }

} // namespace engine
