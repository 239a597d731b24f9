#include "services/session/VaelBuildInfo.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"

const VaelBuildInfo::Stamp& VaelBuildInfo::Load() {
    static const Stamp stamp = [] {
        Stamp read;
        std::string path = Application::Facts().assetFolder + "/VaelBuildInfo.json";
        try {
            if (!files::Exists(path)) path = Application::ProgramFolder() + "/VaelBuildInfo.json";
            if (files::Exists(path)) FromJson(files::ReadText(path), read);
        } catch (const std::exception& error) {
            LogWarning("The build's stamp can't be read: {}", error.what());
        }
        return read;
    }();
    return stamp;
}

std::string VaelBuildInfo::Label() {
    const std::string& version = Application::Facts().version;
    if (Production()) return "v" + version;
    const Stamp& stamp = Load();
    std::string revision = stamp.commit.empty() ? "editor" : stamp.commit + (stamp.modified ? "+" : "");
    return "BETA " + version + " · " + revision;
}
