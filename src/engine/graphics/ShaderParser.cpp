#include "engine/graphics/ShaderParser.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <mutex>
#include <utility>

namespace engine {
namespace {

std::vector<std::string_view> Words(std::string_view line, const char* between = " \t\r") {
    std::vector<std::string_view> words;
    while (true) {
        size_t start = line.find_first_not_of(between);
        if (start == line.npos || line.substr(start, 2) == "//") return words;
        line.remove_prefix(start);
        size_t end = std::min(line.find_first_of(between), line.size());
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
    if (error != std::errc() || end != word.data() + word.size())
        throw InvalidData(Format("\"{}\" is no number", word));
    return value;
}

// A named place in the frame, or a number, or a place and a number: "transparent", "3100", "transparent+10".
int Queue(std::string_view word) {
    if (word[0] >= '0' && word[0] <= '9') return int(Number(word));
    size_t sign = std::min(word.find_first_of("+-"), word.size());
    int base = Choose<int>(word.substr(0, sign), {{"opaque", DrawQueue::Opaque},
                                                  {"cutout", DrawQueue::Cutout},
                                                  {"decal", DrawQueue::Decal},
                                                  {"sky", DrawQueue::Sky},
                                                  {"transparent", DrawQueue::Transparent}});
    if (sign == word.size()) return base;
    return base + (word[sign] == '-' ? -1 : 1) * int(Number(word.substr(sign + 1)));
}

int SizeOf(Shader::Kind kind) {
    switch (kind) {
    case Shader::Kind::Float:
    case Shader::Kind::Int:
        return 1;
    case Shader::Kind::Vec2:
        return 2;
    case Shader::Kind::Vec3:
        return 3;
    case Shader::Kind::Vec4:
    case Shader::Kind::Colour:
    case Shader::Kind::Light:
        return 4;
    case Shader::Kind::Matrix:
        return 16;
    default:
        return 0;
    }
}

// Shaders read values in groups of four floats. Returns the next place where the value fits into them, and
// moves `end` behind it.
int TakePlace(int& end, Shader::Kind kind, int count) {
    int size = count > 0 ? count * std::max(4, SizeOf(kind)) : SizeOf(kind);
    int alignment = size <= 2 ? std::max(size, 1) : 4;
    int place = (end + alignment - 1) / alignment * alignment;
    end = place + size;
    return place;
}

struct Globals {
    std::mutex lock;
    std::vector<Shader::Value> values;
    int end = 0;
};
Globals& GetGlobals() {
    static auto* globals = new Globals;
    return *globals;
}

int GlobalPlace(const Shader::Value& value) {
    Globals& globals = GetGlobals();
    std::lock_guard guard(globals.lock);
    for (const Shader::Value& known : globals.values) {
        if (known.name != value.name) continue;
        if (known.kind != value.kind || known.count != value.count)
            throw InvalidData("another shader declares it differently");
        return known.place;
    }
    globals.values.push_back(value);
    return globals.values.back().place = TakePlace(globals.end, value.kind, value.count);
}

} // namespace

std::vector<Shader::Value> Shader::Globals() {
    std::lock_guard guard(GetGlobals().lock);
    return GetGlobals().values;
}

std::shared_ptr<const Shader> ShaderParser::Parse(const std::string& name, const std::string& file) {
    shader = std::make_shared<Shader>();
    shader->name = name;
    own = {};
    ParseFile(file, own);
    if (own.vertex.empty()) own.fragment = std::exchange(own.both, {}) + own.fragment;

    static const char* frames[] = {"include/surface.glsl", "include/picture.glsl", "include/canvas.glsl"};
    Sections frame;
    ParseFile(frames[int(shader->use)], frame);
    shader->code = std::move(frame.both);
    shader->blockSize = (shader->blockSize + 3) / 4 * 4;
    auto mentions = [](const std::string& text, const char* what) {
        return text.find(what) != std::string::npos;
    };
    shader->shapesItself = mentions(own.vertex, ".position") || mentions(own.vertex, ".shift") ||
                           mentions(own.both + own.fragment, "discard");
    for (Shader::Choice& choice : shader->choices)
        choice.shapes = own.vertex.find(choice.name.Text()) != std::string::npos;
    for (const char* question : {"Behind(", "SolidAt("})
        shader->readsDepth |= (own.both + own.vertex + own.fragment).find(question) != std::string::npos;
    return shader;
}

// Adds a file's text to `to`, where each included file appears only once.
void ShaderParser::ParseFile(const std::string& file, Sections& to) {
    std::ifstream stream(folder + "/" + file);
    if (!stream) throw InvalidData(Format("the file {} is missing", file));
    auto known = std::find(shader->files.begin(), shader->files.end(), file);
    size_t number = size_t(known - shader->files.begin());
    if (known == shader->files.end()) shader->files.push_back(file);

    std::string line;
    auto mark = [&](int row) { to.*to.now += Format("#line {} {}\n", row, number); };
    mark(1);
    for (int row = 1; std::getline(stream, line); row++) {
        auto words = Words(line);
        try {
            if (!words.empty() && words[0][0] == '@') {
                ParseStatement(line, to);
                mark(row + 1);
            } else if (words.size() == 2 && words[0] == "#include") {
                if (words[1].size() < 3) throw InvalidData("an include needs a file name");
                std::string included(words[1].substr(1, words[1].size() - 2));
                if (to.included.insert(included).second) ParseFile(included, to);
                mark(row + 1);
            } else {
                to.*to.now += line + '\n';
            }
        } catch (const InvalidData& error) {
            if (std::string_view(error.what()).starts_with("shaders/")) throw;
            throw InvalidData(Format("shaders/{}:{}: {}", file, row, error.what()));
        }
    }
}

void ShaderParser::ParseStatement(std::string_view line, Sections& to) {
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
    } else if (what == "@together") {
        ParseCombinations(words, shader->together);
    } else if (what == "@first" && !words.empty()) {
        Shader::FirstOnes& first = shader->first;
        auto* list = Choose(words[0], {std::pair(std::string_view("into-map"), &first.intoMap),
                                       {"changing", &first.changing},
                                       {"later", &first.later}});
        ParseCombinations(std::span(words).subspan(1), *list);
    } else if (what == "@keyword") {
        shader->keywords.insert(shader->keywords.end(), words.begin(), words.end());
    } else if (what == "@warm") {
        shader->warmKeywords.emplace_back(words.begin(), words.end());
    } else if (what == "@pass") {
        shader->passes.insert(shader->passes.end(), words.begin(), words.end());
    } else if (what == "@vertex") {
        to.now = &Sections::vertex;
    } else if (what == "@fragment") {
        to.now = &Sections::fragment;
    } else if (what == "@values") {
        // Only the files that shaders are put into, such as `include/surface.glsl`, have `@values` and
        // `@shader`.
        to.*to.now += Declarations();
    } else if (what == "@shader") {
        to.*to.now += own.both + (words[0] == "vertex" ? own.vertex : own.fragment);
    } else {
        throw InvalidData(Format("what is \"{}\"?", what));
    }
}

// Reads combinations of choices: each word holds a number for one choice, in the order of the choices. Where
// a word lists several numbers, separated by commas, each of them makes a combination of its own.
void ShaderParser::ParseCombinations(std::span<const std::string_view> words,
                                     std::vector<std::vector<int>>& to) {
    std::vector<std::vector<int>> all(1);
    for (std::string_view word : words) {
        std::vector<std::vector<int>> longer;
        for (std::string_view number : Words(word, ",")) {
            for (const std::vector<int>& one : all) {
                longer.push_back(one);
                longer.back().push_back(int(Number(number)));
            }
        }
        all = std::move(longer);
    }
    if (words.size() > shader->choices.size() || (!to.empty() && to[0].size() != words.size()))
        throw InvalidData("a combination has a number for each of the first choices");
    to.insert(to.end(), all.begin(), all.end());
}

// In the shader, a number or colour looks like a variable, but is a macro that fetches it from its place.
std::string ShaderParser::Declarations() const {
    using Kind = Shader::Kind;
    std::string text;
    if (!own.vertex.empty()) text += "#define MOVES_VERTICES\n";
    if (!shader->state.lit) text += "#define UNLIT\n";
    if (shader->state.fillsPicture) text += "#define FILLS_PICTURE\n";
    if (shader->state.ground) text += "#define GROUND\n";
    if (shader->state.fewLamps) text += "#define FEW_LAMPS\n";
    for (const Shader::Value& value : shader->values) {
        std::string_view name = value.name.Text();
        const char* fetch = value.global ? "GlobalValue" : "DrawValue";
        int row = value.place / 4, column = value.place % 4;
        std::string whole = Format("{}({})", fetch, row);
        if (value.count > 0) {
            text += Format("#define {}(i) {}({} + uint(i))\n", name, fetch, row);
            continue;
        }
        switch (value.kind) {
        case Kind::Float:
            text += Format("#define {} ({}.{})\n", name, whole, "xyzw"[column]);
            break;
        case Kind::Int:
            text += Format("#define {} floatBitsToInt({}.{})\n", name, whole, "xyzw"[column]);
            break;
        case Kind::Vec2:
            text += Format("#define {} ({}.{})\n", name, whole, column ? "zw" : "xy");
            break;
        case Kind::Vec3:
            text += Format("#define {} ({}.xyz)\n", name, whole);
            break;
        case Kind::Vec4:
        case Kind::Colour:
        case Kind::Light:
            text += Format("#define {} {}\n", name, whole);
            break;
        case Kind::Matrix:
            text += Format("#define {0} mat4({1}({2}), {1}({3}), {1}({4}), {1}({5}))\n", name, fetch, row,
                           row + 1, row + 2, row + 3);
            break;
        case Kind::Texture:
            text += Format("layout(binding = {}) uniform sampler2D {};\n", value.place, name);
            break;
        case Kind::TextureArray:
            text += Format("layout(binding = {}) uniform sampler2DArray {};\n", value.place, name);
            break;
        case Kind::Buffer:
            text += Format("layout(std430, binding = {}) readonly buffer {}_Buffer {{ {} {}[]; }};\n",
                           value.place, name, value.text, name);
            break;
        }
    }
    return text;
}

void ShaderParser::ParseState(std::string_view key, std::string_view setting) {
    Shader::State& state = shader->state;
    auto onOff = [&] { return Choose<bool>(setting, {{"on", true}, {"off", false}}); };
    if (key == "queue") {
        // Each queue sets its usual state. Settings after it in the line may change that.
        state.queue = Queue(setting);
        bool sky = state.queue >= DrawQueue::Sky && state.queue < DrawQueue::Transparent;
        if (state.queue >= DrawQueue::Decal) state.writesDepth = state.castsShadow = false;
        if (state.queue >= DrawQueue::Decal && !sky) state.blend = Blend::Alpha;
        if (state.queue >= DrawQueue::Decal && state.queue < DrawQueue::Sky) state.depthBias = 2;
        if (sky) {
            state.faces = Faces::Both;
            state.lit = false;
        }
    } else if (key == "blend") {
        state.blend = Choose<Blend>(setting, {{"off", Blend::Off},
                                              {"alpha", Blend::Alpha},
                                              {"premultiplied", Blend::Premultiplied},
                                              {"add", Blend::Add},
                                              {"multiply", Blend::Multiply}});
    } else if (key == "depth-test") {
        state.depthTest = Choose<DepthTest>(
            setting,
            {{"nearer", DepthTest::Nearer}, {"equal", DepthTest::Equal}, {"off", DepthTest::Always}});
    } else if (key == "faces") {
        state.faces =
            Choose<Faces>(setting, {{"front", Faces::Front}, {"back", Faces::Back}, {"both", Faces::Both}});
    } else if (key == "depth-write") {
        state.writesDepth = onOff();
    } else if (key == "colour-write") {
        state.writesColour = onOff();
    } else if (key == "shadow") {
        state.castsShadow = onOff();
    } else if (key == "lit") {
        state.lit = onOff();
    } else if (key == "lamps") {
        state.fewLamps = Choose<bool>(setting, {{"few", true}, {"all", false}});
    } else if (key == "fills-picture") {
        state.fillsPicture = onOff();
    } else if (key == "ground") {
        state.ground = onOff();
    } else if (key == "depth-bias") {
        state.depthBias = Number(setting);
    } else {
        throw InvalidData(Format("what is \"{}\"?", key));
    }
}

// Reads what follows `@value` or `@global`, for example:
//   float _Smoothness = 0.2
//   colour _BaseColor = 1 1 1 1
//   texture _BaseMap = white
//   vec4 _Vehicles[8]
//   buffer:uvec2 _Regions
//   choice _Layer = 0 1 2
void ShaderParser::ParseValue(std::vector<std::string_view> words, bool global) {
    using Kind = Shader::Kind;
    if (words.size() < 2) throw InvalidData("a value needs a type and a name");
    std::string_view type = words[0], name = words[1], element = "vec4";
    if (type == "choice") {
        Shader::Choice choice{ValueName(name), {}};
        for (size_t i = 3; i < words.size(); i++) choice.numbers.push_back(int(Number(words[i])));
        if (choice.numbers.empty() || global) throw InvalidData("a choice lists its numbers");
        for (const Shader::Choice& known : shader->choices) {
            if (known.name == choice.name) return; // two includes may declare the same one
        }
        shader->choices.push_back(std::move(choice));
        return;
    }
    if (type.starts_with("buffer:")) {
        element = type.substr(7);
        type = "buffer";
    }
    int count = 0;
    if (size_t bracket = name.find('['); bracket != name.npos) {
        count = int(Number(name.substr(bracket + 1, name.find(']') - bracket - 1)));
        if (count < 1 || count > 256) throw InvalidData("an array has 1 to 256 elements");
        name = name.substr(0, bracket);
    }
    Shader::Value value{ValueName(name),
                        Choose<Kind>(type, {{"float", Kind::Float},
                                            {"int", Kind::Int},
                                            {"vec2", Kind::Vec2},
                                            {"vec3", Kind::Vec3},
                                            {"vec4", Kind::Vec4},
                                            {"colour", Kind::Colour},
                                            {"light", Kind::Light},
                                            {"mat4", Kind::Matrix},
                                            {"texture", Kind::Texture},
                                            {"texture-array", Kind::TextureArray},
                                            {"buffer", Kind::Buffer}}),
                        global, count};
    if (shader->FindValue(value.name)) return; // two includes may declare the same one
    if (count > 0 && value.kind != Kind::Vec4) throw InvalidData("only vec4 can be an array");

    if (value.kind >= Kind::Texture) {
        value.text = value.kind == Kind::Buffer ? element : words.size() > 3 ? words[3] : "white";
        if (value.kind == Kind::Texture)
            Choose<int>(value.text, {{"white", 0}, {"black", 0}, {"clear", 0}, {"normal", 0}});
        bool buffer = value.kind == Kind::Buffer;
        value.place = Shader::FirstBinding +
                      int(std::count_if(shader->values.begin(), shader->values.end(), [&](auto& other) {
                          return other.kind >= Kind::Texture && (other.kind == Kind::Buffer) == buffer;
                      }));
    } else {
        for (size_t i = 3; i < words.size() && i < 7; i++) value.fallback[int(i) - 3] = Number(words[i]);
        value.place = global ? GlobalPlace(value) : TakePlace(shader->blockSize, value.kind, count);
    }
    shader->values.push_back(std::move(value));
}

} // namespace engine
