#pragma once
#include "engine/graphics/Shader.h"

#include <set>
#include <span>

namespace engine {

/// Reads a shader file with its includes. Lines that begin with `@` say something about the shader and aren't
/// code.
class ShaderParser {
public:
    explicit ShaderParser(std::string folder) : folder(std::move(folder)) {}

    /// Throws `InvalidData` if there is a mistake, and names its file and line.
    std::shared_ptr<const Shader> Parse(const std::string& name, const std::string& file);

private:
    struct Sections {
        std::string both, vertex, fragment;
        std::string Sections::*now = &Sections::both;
        std::set<std::string> included;
    };
    void ParseFile(const std::string& file, Sections& to);
    void ParseCombinations(std::span<const std::string_view> words, std::vector<std::vector<int>>& to);
    void ParseStatement(std::string_view line, Sections& to);
    void ParseValue(std::vector<std::string_view> words, bool global);
    void ParseState(std::string_view key, std::string_view setting);
    std::string Declarations() const;

    std::string folder;
    std::shared_ptr<Shader> shader;
    /// The code of the shader's own file. It is put into the file for the shader's `Shader::Use`, such as
    /// `include/surface.glsl`.
    Sections own;
};

} // namespace engine
