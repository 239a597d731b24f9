#include "engine/core/Name.h"
#include "engine/core/Hash.h"

#include <memory>
#include <mutex>
#include <shared_mutex>
#include <string>
#include <unordered_map>

namespace engine {

Name::Name(std::string_view text) {
    if (text.empty()) return;
    struct Kept : Entry {
        std::string characters;
    };
    static std::shared_mutex lock;
    static auto& names = *new std::unordered_map<std::string_view, std::unique_ptr<Kept>>;
    {
        std::shared_lock reading(lock);
        if (auto found = names.find(text); found != names.end()) {
            entry = found->second.get();
            return;
        }
    }
    auto added = std::make_unique<Kept>();
    added->characters = text;
    added->text = added->characters;
    added->hash = HashText64(text);
    std::unique_lock writing(lock);
    entry = names.try_emplace(added->text, std::move(added)).first->second.get();
}

} // namespace engine
