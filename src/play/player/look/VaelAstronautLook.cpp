#include "play/player/look/VaelAstronautLook.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "engine/maths/Scalar.h"
#include "services/crew/VaelLobby.h"

#include <charconv>
#include <fmt/format.h>

namespace {

struct State {
    std::optional<VaelAstronautLook> local;
    Event<> changed;
};
State& Shared() {
    static State state;
    return state;
}

/// The look as it is written in the preferences.
struct Stored {
    struct Shade {
        float r = 1, g = 1, b = 1, a = 1;
        template <class V> void Visit(V& v) {
            v("r", r);
            v("g", g);
            v("b", b);
            v("a", a);
        }
    };
    int eyes = 0;
    Shade eyeColor, suitColor;
    template <class V> void Visit(V& v) {
        v("eyes", eyes);
        v("eyeColor", eyeColor);
        v("suitColor", suitColor);
    }

    explicit Stored(const VaelAstronautLook& look)
        : eyes(look.eyes), eyeColor(From(look.eyeColor)), suitColor(From(look.suitColor)) {}
    VaelAstronautLook Look() const { return {eyes, To(eyeColor), To(suitColor)}; }
    static Shade From(Colour c) { return {c.r, c.g, c.b, c.a}; }
    static Colour To(Shade s) { return {s.r, s.g, s.b, s.a}; }
};

VaelAstronautLook Load() {
    Stored stored{VaelAstronautLook()};
    try {
        std::string text = Preferences::GetText(VaelAstronautLook::PreferenceKey);
        if (!text.empty()) FromJson(text, stored);
    } catch (const InvalidData& error) {
        LogWarning("The astronaut's look is damaged ({}) and was reset.", error.what());
        stored = Stored(VaelAstronautLook());
    }
    VaelAstronautLook look = stored.Look();
    look.Validate();
    return look;
}

bool Close(Colour a, Colour b) {
    return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 0.004f;
}

Colour Opaque(Colour c, Colour fallback) {
    if (!std::isfinite(c.r) || !std::isfinite(c.g) || !std::isfinite(c.b)) return fallback;
    return {Clamp01(c.r), Clamp01(c.g), Clamp01(c.b)};
}

std::string Hex(Colour c) {
    auto byte = [](float part) { return RoundToInt(double(Clamp01(part) * 255)); };
    return fmt::format("{:02X}{:02X}{:02X}", byte(c.r), byte(c.g), byte(c.b));
}

std::optional<int> Whole(std::string_view text) {
    auto blank = [](char c) { return std::string_view(" \t\r\n\v\f").find(c) != std::string_view::npos; };
    while (!text.empty() && blank(text.front())) text.remove_prefix(1);
    while (!text.empty() && blank(text.back())) text.remove_suffix(1);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    int value;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return value;
}

} // namespace

bool VaelAstronautLook::Same(const VaelAstronautLook& other) const {
    return eyes == other.eyes && Close(eyeColor, other.eyeColor) && Close(suitColor, other.suitColor);
}

void VaelAstronautLook::Validate() {
    eyes = Clamp(eyes, 0, EyeStyles - 1);
    eyeColor = Opaque(eyeColor, DefaultEyeColor);
    suitColor = Opaque(suitColor, SuitSource);
}

std::string VaelAstronautLook::Encode() const {
    return fmt::format("{};{};{}", eyes, Hex(eyeColor), Hex(suitColor));
}

std::optional<VaelAstronautLook> VaelAstronautLook::TryDecode(std::string_view text) {
    std::string_view fields[3];
    for (int i = 0; i < 3; i++) {
        size_t end = text.find(';');
        if (end == text.npos && i < 2) return std::nullopt;
        fields[i] = text.substr(0, end);
        text.remove_prefix(std::min(end, text.size() - 1) + 1);
    }
    auto style = Whole(fields[0]);
    auto eyeColor = Colour::Parse("#" + std::string(fields[1])),
         suitColor = Colour::Parse("#" + std::string(fields[2]));
    if (!style || !eyeColor || !suitColor) return std::nullopt;
    VaelAstronautLook look{*style, *eyeColor, *suitColor};
    look.Validate();
    return look;
}

const VaelAstronautLook& VaelAstronautLook::Local() {
    std::optional<VaelAstronautLook>& local = Shared().local;
    if (!local) local = Load();
    return *local;
}

void VaelAstronautLook::SetLocal(VaelAstronautLook look, bool save) {
    look.Validate();
    Shared().local = look;
    if (save) {
        Preferences::SetText(PreferenceKey, ToJson(Stored(look)));
        Preferences::Save();
        VaelLobby::ShareLook(look.Encode());
    }
    LocalChanged()();
}

Event<>& VaelAstronautLook::LocalChanged() { return Shared().changed; }

void VaelAstronautLook::ResetState() {
    Shared().local.reset();
    Shared().changed.Clear();
}
