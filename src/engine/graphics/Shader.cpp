#include "engine/graphics/Shader.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/graphics/ShaderParser.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <mutex>

namespace engine {
namespace {

struct Found {
    std::mutex lock;
    // Null for names without a file, or with a faulty one.
    std::map<std::string, std::shared_ptr<const Shader>, std::less<>> shaders;
};
Found& Get() {
    static auto* found = new Found;
    return *found;
}

std::string Folder() { return Application::Facts().assetFolder + "/shaders"; }

} // namespace

const Shader::Value* Shader::FindValue(ValueName value) const {
    auto found = std::find_if(values.begin(), values.end(), [&](const Value& v) { return v.name == value; });
    return found == values.end() ? nullptr : &*found;
}

std::vector<std::vector<int>> Shader::Combinations() const {
    std::vector<std::vector<int>> all = together.empty() ? std::vector<std::vector<int>>(1) : together;
    for (size_t i = all[0].size(); i < choices.size(); i++) {
        std::vector<std::vector<int>> longer;
        for (const std::vector<int>& one : all) {
            for (int number : choices[i].numbers) {
                longer.push_back(one);
                longer.back().push_back(number);
            }
        }
        all = std::move(longer);
    }
    return all;
}

std::shared_ptr<const Shader> Shader::Find(std::string_view name) {
    std::lock_guard guard(Get().lock);
    auto known = Get().shaders.find(name);
    if (known != Get().shaders.end()) return known->second;

    std::string file(name);
    std::erase(file, ' ');
    file += ".glsl";
    std::shared_ptr<const Shader> shader;
    try {
        if (files::Exists(Folder() + "/" + file))
            shader = ShaderParser(Folder()).Parse(std::string(name), file);
    } catch (const std::exception& error) {
        LogErrorOnce(error.what());
    }
    return Get().shaders.emplace(name, shader).first->second;
}

std::vector<std::string> Shader::All() {
    std::vector<std::string> names;
    std::error_code missing;
    for (auto& entry : std::filesystem::recursive_directory_iterator(Folder(), missing)) {
        auto path = entry.path().lexically_relative(Folder());
        if (path.extension() != ".glsl" || *path.begin() == "include") continue;
        names.push_back(path.replace_extension().generic_string());
    }
    std::sort(names.begin(), names.end());
    return names;
}

} // namespace engine
