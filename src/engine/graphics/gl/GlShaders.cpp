#include "engine/graphics/gl/GlShaders.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Graphics.h"

#include <algorithm>
#include <regex>

namespace engine {

void GlShaders::Clear(std::optional<Shader::Use> only) {
    for (auto& [variant, program] : programs) {
        if (only && variant.shader->GetUse() != *only) continue;
        if (program) glDeleteProgram(*program);
        program.reset();
    }
}

GLuint GlShaders::Find(const Variant& variant) {
    auto known = programs.find(variant);
    bool isNew = known == programs.end();
    if (!isNew && known->second) return *known->second;
    Stopwatch watch;
    GLuint program = Make(variant);
    longest = std::max(longest, watch.Milliseconds());
    if (allMade && isNew) {
        std::string words = variant.pass + (variant.depthOnly ? " (depth only)" : "");
        for (const std::string& keyword : variant.keywords) words += " " + keyword;
        for (int number : variant.choices) words += " " + std::to_string(number);
        LogInfo("The shader \"{}\" {} view {} was not made ahead: {:.0f} ms", variant.shader->Name(), words,
                variant.view, watch.Milliseconds());
    }
    static const char* replacements[] = {"Missing/Surface", "Missing/Picture", "Missing/Canvas"};
    auto replacement = Shader::Find(replacements[int(variant.shader->GetUse())]);
    if (!program && replacement && variant.shader != replacement.get()) {
        program = Make({replacement.get(),
                        {},
                        {},
                        variant.depthOnly,
                        variant.softness,
                        variant.view & ~(ViewWay::FromMap | ViewWay::IntoMap)});
    }
    programs.insert_or_assign(variant, program);
    return program;
}

// Names the files in a compiler's message. Drivers only give their numbers: line 17 of file 2 is "2:17" or
// "2(17)", and with a column "2:17(5)".
std::string GlShaders::Explain(const Shader& shader, std::string log) {
    static const std::regex place(R"(\b(\d+)[:(](\d+)\)?)");
    std::string explained;
    for (std::smatch match; std::regex_search(log, match, place); log = match.suffix()) {
        size_t file = std::stoul(match[1]);
        explained += match.prefix();
        explained += file < shader.Files().size() ? "shaders/" + shader.Files()[file] + ":" + match[2].str()
                                                  : match.str();
    }
    return explained + log;
}

GLuint GlShaders::Make(const Variant& variant) {
    const Shader& shader = *variant.shader;
    std::string head = Format("#version 430 core\n#extension GL_ARB_derivative_control : enable\n"
                              "#define SOFTNESS {}\n",
                              variant.softness);
    for (const std::string& keyword : variant.keywords) head += "#define " + keyword + "\n";
    if (!variant.pass.empty()) head += "#define " + variant.pass + "\n";
    if (variant.view & ViewWay::Simple) head += "#define SIMPLE\n";
    if (Graphics::Software()) head += "#define NO_ANISOTROPY\n"; // see `GlTextures::anisotropic`
    if (variant.view & ViewWay::Shown) head += "#define SHOWN\n";
    int lamps = variant.view & ViewWay::Lamps;
    if (lamps == ViewWay::OneLamp) head += "#define ONE_LAMP\n";
    if (lamps == ViewWay::Room) head += "#define ROOM\n";
    if (lamps == ViewWay::NoLamp) head += "#define NO_LAMP\n";
    if (variant.view & ViewWay::NoSun) head += "#define NO_SUN\n";
    if (variant.view & ViewWay::FromMap) head += "#define FROM_MAP\n";
    if (variant.view & ViewWay::IntoMap) head += "#define INTO_MAP\n";
    for (size_t i = 0; i < shader.Choices().size(); i++) {
        const Shader::Choice& choice = shader.Choices()[i];
        int number = i < variant.choices.size() ? variant.choices[i] : choice.numbers[0];
        head += Format("#define {} ({})\n", choice.name.Text(), number);
    }
    if (variant.depthOnly) head += "#define DEPTH_ONLY\n";

    GLuint program = glCreateProgram(), stages[2]{};
    bool good = true;
    for (GLenum stage : {GL_VERTEX_SHADER, GL_FRAGMENT_SHADER}) {
        const char* parts[] = {
            head.c_str(), stage == GL_VERTEX_SHADER ? "#define VERTEX_STAGE\n" : "#define FRAGMENT_STAGE\n",
            shader.Code().c_str()};
        GLuint compiled = stages[stage == GL_FRAGMENT_SHADER] = glCreateShader(stage);
        glShaderSource(compiled, 3, parts, nullptr);
        glCompileShader(compiled);
        GLint status = 0;
        glGetShaderiv(compiled, GL_COMPILE_STATUS, &status);
        if (!status) {
            char log[4096] = "";
            glGetShaderInfoLog(compiled, sizeof log, nullptr, log);
            LogErrorOnce(Format("The shader \"{}\" is broken: {}", shader.Name(), Explain(shader, log)));
            good = false;
        }
        glAttachShader(program, compiled);
        glDeleteShader(compiled);
        if (!good) break;
    }
    if (good) {
        glLinkProgram(program);
        GLint status = 0;
        glGetProgramiv(program, GL_LINK_STATUS, &status);
        if (status) {
            // As long as shaders are attached, drivers keep their source and their compiled code in memory.
            for (GLuint compiled : stages) glDetachShader(program, compiled);
            return program;
        }
        char log[4096] = "";
        glGetProgramInfoLog(program, sizeof log, nullptr, log);
        LogErrorOnce(
            Format("The stages of the shader \"{}\" don't fit: {}", shader.Name(), Explain(shader, log)));
    }
    glDeleteProgram(program);
    return 0;
}

} // namespace engine
