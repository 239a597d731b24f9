#pragma once
#include "engine/graphics/ValueName.h"
#include "engine/maths/Colour.h"

#include <memory>
#include <span>
#include <variant>
#include <vector>

namespace engine {

class DataBuffer;
class Texture;

/// Values for a shader by name. A material has them, a renderer may have some in place of its materials', and
/// there is one set for all shaders (`GlobalValues`). A colour is a display value here; a shader that
/// declares it as `colour` gets it as linear light.
class ShaderValues {
public:
    using Array = std::vector<Vec4>;
    using Value =
        std::variant<Vec4, int32_t, Mat4, Array, std::shared_ptr<Texture>, std::shared_ptr<DataBuffer>>;

    void Set(ValueName name, float value) { Put(name, Vec4(value, 0, 0, 0)); }
    void Set(ValueName name, int value) { Put(name, int32_t(value)); }
    void Set(ValueName name, bool value) { Set(name, value ? 1.0f : 0.0f); }
    void Set(ValueName name, Vec2 value) { Put(name, Vec4(value, 0, 0)); }
    void Set(ValueName name, Vec3 value) { Put(name, Vec4(value, 0)); }
    void Set(ValueName name, Vec4 value) { Put(name, value); }
    void Set(ValueName name, Colour value) { Put(name, value.Vector()); }
    void Set(ValueName name, const Mat4& value) { Put(name, value); }
    void Set(ValueName name, std::span<const Vec4> values) { Put(name, Array(values.begin(), values.end())); }
    void Set(ValueName name, std::shared_ptr<Texture> value) { Put(name, std::move(value)); }
    void Set(ValueName name, std::shared_ptr<DataBuffer> value) { Put(name, std::move(value)); }

    /// Sets all values that the other set has.
    void Add(const ShaderValues& others);

    // What was set; zero or none for a name that wasn't.
    float GetFloat(ValueName name) const { return GetVector(name).x; }
    int GetInt(ValueName name) const;
    Vec4 GetVector(ValueName name) const;
    Colour GetColour(ValueName name) const;
    std::shared_ptr<Texture> GetTexture(ValueName name) const;

    const Value* Find(ValueName name) const;
    bool Has(ValueName name) const { return Find(name) != nullptr; }
    void Remove(ValueName name);
    void Clear();
    bool Empty() const { return entries.empty(); }

    struct Entry {
        ValueName name;
        Value value;
    };
    const std::vector<Entry>& Entries() const { return entries; }
    /// Rises with every change. Sets with the same revision have the same values.
    uint64_t Revision() const { return revision; }

protected:
    void Touch();

private:
    void Put(ValueName name, Value value);

    std::vector<Entry> entries;
    uint64_t revision = 0;
};

} // namespace engine
