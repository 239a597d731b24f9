#include "engine/core/NotBuiltYet.h"
#include "engine/core/Log.h"

#include <mutex>
#include <unordered_set>

void engine::ReportNotBuilt(const char* text) {
    static std::mutex lock;
    static std::unordered_set<std::string> reported;
    {
        std::lock_guard guard(lock);
        if (!reported.emplace(text).second) return;
    }
    LogInfo("not built yet: {}", text);
}
