#include "engine/graphics/ValueName.h"

#include <deque>
#include <mutex>
#include <shared_mutex>
#include <string>
#include <unordered_map>

namespace engine {
namespace {

struct Names {
    std::shared_mutex lock;
    std::deque<std::string> texts; // a deque, so that texts stay in place when it grows: `ids` refers to them
    std::unordered_map<std::string_view, uint32_t> ids;
};
Names& Get() {
    static auto* names = new Names;
    return *names;
}

} // namespace

ValueName::ValueName(std::string_view text) {
    Names& names = Get();
    {
        std::shared_lock reading(names.lock);
        auto found = names.ids.find(text);
        if (found != names.ids.end()) {
            id = found->second;
            return;
        }
    }
    std::unique_lock writing(names.lock);
    auto found = names.ids.find(text);
    if (found == names.ids.end()) {
        names.texts.emplace_back(text);
        found = names.ids.emplace(names.texts.back(), uint32_t(names.texts.size() - 1)).first;
    }
    id = found->second;
}

std::string_view ValueName::Text() const {
    std::shared_lock reading(Get().lock);
    return Get().texts[id];
}

} // namespace engine
