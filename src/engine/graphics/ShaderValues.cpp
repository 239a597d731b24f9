#include "engine/graphics/ShaderValues.h"
#include "engine/graphics/GlobalValues.h"

#include <algorithm>
#include <atomic>

namespace engine {
namespace {

std::atomic<uint64_t> lastRevision = 0;

// The value as this type, or the type's default if it is of another.
template <class T> T As(const ShaderValues::Value* value) {
    const T* typed = value ? std::get_if<T>(value) : nullptr;
    return typed ? *typed : T();
}

} // namespace

void ShaderValues::Touch() { revision = ++lastRevision; }

void ShaderValues::Put(ValueName name, Value value) {
    for (Entry& entry : entries) {
        if (entry.name != name) continue;
        if (entry.value == value) return;
        entry.value = std::move(value);
        Touch();
        return;
    }
    entries.push_back({name, std::move(value)});
    Touch();
}

void ShaderValues::Add(const ShaderValues& others) {
    for (const Entry& entry : others.entries) Put(entry.name, entry.value);
}

const ShaderValues::Value* ShaderValues::Find(ValueName name) const {
    for (const Entry& entry : entries) {
        if (entry.name == name) return &entry.value;
    }
    return nullptr;
}

void ShaderValues::Remove(ValueName name) {
    if (std::erase_if(entries, [&](const Entry& entry) { return entry.name == name; })) Touch();
}

void ShaderValues::Clear() {
    if (entries.empty()) return;
    entries.clear();
    Touch();
}

int ShaderValues::GetInt(ValueName name) const {
    const Value* value = Find(name);
    return value && value->index() == 0 ? int(std::get<Vec4>(*value).x) : As<int32_t>(value);
}

Vec4 ShaderValues::GetVector(ValueName name) const {
    const Value* value = Find(name);
    return value && value->index() == 1 ? Vec4(float(std::get<int32_t>(*value)), 0, 0, 0) : As<Vec4>(value);
}
Colour ShaderValues::GetColour(ValueName name) const {
    Vec4 v = GetVector(name);
    return {v.x, v.y, v.z, v.w};
}
std::shared_ptr<Texture> ShaderValues::GetTexture(ValueName name) const {
    return As<std::shared_ptr<Texture>>(Find(name));
}

ShaderValues& GlobalValues() {
    static ShaderValues values;
    return values;
}

} // namespace engine
