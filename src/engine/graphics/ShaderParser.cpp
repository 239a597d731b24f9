#include "engine/graphics/ShaderParser.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <map>
#include <mutex>
#include <sstream>

namespace engine {
namespace {

std::vector<std::string_view> Words(std::string_view line) {
    std::vector<std::string_view> words;
    while (true) {
        size_t start = line.find_first_not_of(" \t\r");
        if (start == line.npos || line.substr(start, 2) == "//") return words;
        line.remove_prefix(start);
        size_t end = std::min(line.find_first_of(" \t\r"), line.size());
        words.push_back(line.substr(0, end));
        line.remove_prefix(end);
    }
}

template <class T>
T Choose(std::string_view word, std::initializer_list<std::pair<std::string_view, T>> choices) {
    for (auto& [name, value] : choices) {
        if (name == word) return value;
    }
    throw InvalidData(Format("what is \"{}\"?", word));
}

float Number(std::string_view word) {
    float value = 0;
    auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    if (error != std::errc() || end != word.data() + word.size()) throw InvalidData(Format("\"{}\" is no number", word));
    return value;
}

// A named place in the frame, or a number, or a place and a number: "transparent", "3100", "transparent+10".
int Queue(std::string_view word) {
    if (word[0] >= '0' && word[0] <= '9') return int(Number(word));
    size_t sign = std::min(word.find_first_of("+-"), word.size());
    int base = Choose<int>(word.substr(0, sign), {{"opaque", DrawQueue::Opaque}, {"cutout", DrawQueue::Cutout},
                                                  {"decal", DrawQueue::Decal}, {"sky", DrawQueue::Sky},
                                                  {"transparent", DrawQueue::Transparent}});
    if (sign == word.size()) return base;
    return base + (word[sign] == '-' ? -1 : 1) * int(Number(word.substr(sign + 1)));
}

int SizeOf(Shader::Kind kind) {
    switch (kind) {
    case Shader::Kind::Float:
    case Shader::Kind::Int: return 1;
    case Shader::Kind::Vec2: return 2;
    case Shader::Kind::Vec3: return 3;
    case Shader::Kind::Vec4:
    case Shader::Kind::Colour:
    case Shader::Kind::Light: return 4;
    case Shader::Kind::Matrix: return 16;
    default: return 0;
    }
}

// The next place for a value that doesn't cross a group of four floats.
int TakePlace(int& end, Shader::Kind kind, int count) {
    int size = count > 0 ? count * std::max(4, SizeOf(kind)) : SizeOf(kind);
    int alignment = size <= 2 ? std::max(size, 1) : 4;
    int place = (end + alignment - 1) / alignment * alignment;
    end = place + size;
    return place;
}

struct Globals {
    std::mutex lock;
    std::map<uint32_t, std::pair<Shader::Kind, int>> places;
    int end = 0;
};
Globals& GetGlobals() {
    static auto* globals = new Globals;
    return *globals;
}

int GlobalPlace(const Shader::Value& value) {
    Globals& globals = GetGlobals();
    std::lock_guard guard(globals.lock);
    auto [found, isNew] = globals.places.try_emplace(value.name.id, value.kind, 0);
    if (isNew) found->second.second = TakePlace(globals.end, value.kind, value.count);
    if (found->second.first != value.kind) throw InvalidData("another shader declares this global value differently");
    return found->second.second;
}

} // namespace

int Shader::GlobalBlockSize() {
    std::lock_guard guard(GetGlobals().lock);
    return (GetGlobals().end + 3) / 4 * 4;
}

std::shared_ptr<const Shader> ShaderParser::Parse(const std::string& name, const std::string& file) {
    shader = std::make_shared<Shader>();
    shader->name = name;
    ParseFile(file);
    shader->blockSize = (shader->blockSize + 3) / 4 * 4;
    return shader;
}

void ShaderParser::ParseFile(const std::string& file) {
    if (std::find(shader->files.begin(), shader->files.end(), file) != shader->files.end()) return;
    std::ifstream stream(folder / file);
    if (!stream) throw InvalidData(Format("the file {} is missing", file));
    size_t number = shader->files.size();
    shader->files.push_back(file);

    std::string line;
    shader->code += Format("#line 1 {}\n", number);
    for (int row = 1; std::getline(stream, line); row++) {
        auto words = Words(line);
        try {
            if (!words.empty() && words[0][0] == '@') {
                ParseStatement(line);
                shader->code += '\n';
            } else if (words.size() == 2 && words[0] == "#include") {
                if (words[1].size() < 3) throw InvalidData("an include needs a file name");
                ParseFile(std::string(words[1].substr(1, words[1].size() - 2)));
                shader->code += Format("#line {} {}\n", row + 1, number);
            } else {
                shader->code += line + '\n';
            }
        } catch (const InvalidData& error) {
            if (std::string_view(error.what()).starts_with("shaders/")) throw;
            throw InvalidData(Format("shaders/{}:{}: {}", file, row, error.what()));
        }
    }
}

void ShaderParser::ParseStatement(std::string_view line) {
    auto words = Words(line);
    std::string_view what = words[0];
    words.erase(words.begin());
    if (what == "@use") {
        shader->use = Choose<Shader::Use>(words.empty() ? "" : words[0], {{"surface", Shader::Use::Surface},
                                                                           {"picture", Shader::Use::Picture},
                                                                           {"canvas", Shader::Use::Canvas}});
    } else if (what == "@draw") {
        for (std::string_view word : words) {
            size_t equals = std::min(word.find('='), word.size() - 1);
            ParseState(word.substr(0, equals), word.substr(equals + 1));
        }
    } else if (what == "@value" || what == "@global") {
        ParseValue(words, what == "@global");
    } else if (what == "@keyword") {
        shader->keywords.insert(shader->keywords.end(), words.begin(), words.end());
    } else if (what == "@pass") {
        shader->passes.insert(shader->passes.end(), words.begin(), words.end());
    } else {
        throw InvalidData(Format("what is \"{}\"?", what));
    }
}

void ShaderParser::ParseState(std::string_view key, std::string_view setting) {
    Shader::State& state = shader->state;
    auto onOff = [&] { return Choose<bool>(setting, {{"on", true}, {"off", false}}); };
    if (key == "queue") {
        state.queue = Queue(setting);
        if (state.queue >= DrawQueue::Transparent) state.writesDepth = state.castsShadow = false;
    } else if (key == "blend") {
        state.blend = Choose<Blend>(setting, {{"off", Blend::Off}, {"alpha", Blend::Alpha}, {"premultiplied", Blend::Premultiplied},
                                              {"add", Blend::Add}, {"multiply", Blend::Multiply}});
    } else if (key == "depth-test") {
        state.depthTest = Choose<DepthTest>(setting, {{"nearer", DepthTest::Nearer}, {"equal", DepthTest::Equal}, {"off", DepthTest::Always}});
    } else if (key == "faces") {
        state.faces = Choose<Faces>(setting, {{"front", Faces::Front}, {"back", Faces::Back}, {"both", Faces::Both}});
    } else if (key == "depth-write") {
        state.writesDepth = onOff();
    } else if (key == "colour-write") {
        state.writesColour = onOff();
    } else if (key == "shadow") {
        state.castsShadow = onOff();
    } else if (key == "depth-bias") {
        state.depthBias = Number(setting);
    } else {
        throw InvalidData(Format("what is \"{}\"?", key));
    }
}

// float _Smoothness = 0.2
// colour _BaseColor = 1 1 1 1
// texture _BaseMap = white
// vec4 _Vehicles[8]
// buffer:uvec2 _Regions
void ShaderParser::ParseValue(std::vector<std::string_view> words, bool global) {
    using Kind = Shader::Kind;
    if (words.size() < 2) throw InvalidData("a value needs a type and a name");
    std::string_view type = words[0], name = words[1], element = "vec4";
    if (type.starts_with("buffer:")) element = type.substr(7), type = "buffer";
    int count = 0;
    if (size_t bracket = name.find('['); bracket != name.npos) {
        count = int(Number(name.substr(bracket + 1, name.find(']') - bracket - 1)));
        if (count < 1 || count > 256) throw InvalidData("an array has 1 to 256 elements");
        name = name.substr(0, bracket);
    }
    Shader::Value value{ValueName(name),
                        Choose<Kind>(type, {{"float", Kind::Float}, {"int", Kind::Int}, {"vec2", Kind::Vec2}, {"vec3", Kind::Vec3},
                                            {"vec4", Kind::Vec4}, {"colour", Kind::Colour}, {"light", Kind::Light},
                                            {"mat4", Kind::Matrix}, {"texture", Kind::Texture}, {"texture-array", Kind::TextureArray},
                                            {"cube", Kind::Cube}, {"buffer", Kind::Buffer}}),
                        global, count};
    if (shader->FindValue(value.name)) return; // two includes may want the same
    if (count > 0 && value.kind != Kind::Vec4) throw InvalidData("only vec4 can be an array");

    if (value.kind >= Kind::Texture) {
        value.text = value.kind == Kind::Buffer ? element : words.size() > 3 ? words[3] : "white";
        if (value.kind == Kind::Texture) Choose<int>(value.text, {{"white", 0}, {"black", 0}, {"clear", 0}, {"normal", 0}});
    } else {
        for (size_t i = 3; i < words.size() && i < 7; i++) value.fallback[int(i) - 3] = Number(words[i]);
        value.place = global ? GlobalPlace(value) : TakePlace(shader->blockSize, value.kind, count);
    }
    shader->values.push_back(std::move(value));
}

} // namespace engine
