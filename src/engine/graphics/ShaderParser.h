#pragma once
#include "engine/graphics/Shader.h"

#include <filesystem>
#include <optional>

namespace engine {

/// Reads a shader file with its includes. Lines that begin with `@` say something about the shader and aren't code.
class ShaderParser {
public:
    explicit ShaderParser(std::filesystem::path folder) : folder(std::move(folder)) {}

    /// Throws `InvalidData` that names file and line.
    std::shared_ptr<const Shader> Parse(const std::string& name, const std::string& file);

private:
    void ParseFile(const std::string& file);
    void ParseStatement(std::string_view line);
    void ParseValue(std::vector<std::string_view> words, bool global);
    void ParseState(std::string_view key, std::string_view setting);

    std::filesystem::path folder;
    std::shared_ptr<Shader> shader;
};

} // namespace engine
