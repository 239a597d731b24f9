#pragma once
#include <cstdint>
#include <string_view>

namespace engine {

/// The name of a shader value, such as "_BaseColor", as a number. Creating one looks up the text: if you need
/// it thousands of times per frame, keep it in a static variable.
struct ValueName {
    uint32_t id;

    ValueName(const char* text) : ValueName(std::string_view(text)) {}
    ValueName(std::string_view text);

    std::string_view Text() const;
    bool operator==(const ValueName&) const = default;
};

} // namespace engine
