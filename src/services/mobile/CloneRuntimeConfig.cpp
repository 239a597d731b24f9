#include "services/mobile/CloneRuntimeConfig.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"

#include <memory>

const CloneRuntimeData* CloneRuntimeConfig::Active() {
    static const auto data = [] {
        std::unique_ptr<CloneRuntimeData> read;
        std::string file = Application::Facts().assetFolder + "/CloneRuntimeConfig.json";
        try {
            if (!files::Exists(file)) return read;
            read = std::make_unique<CloneRuntimeData>();
            auto bytes = files::Read(file);
            FromJson(std::string(bytes.begin(), bytes.end()), *read);
        } catch (const std::exception& error) {
            LogWarning("This variant's settings can't be read: {}", error.what());
            read.reset();
        }
        return read;
    }();
    return data.get();
}
