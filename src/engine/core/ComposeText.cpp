#include "engine/core/ComposeText.h"

#include <charconv>

namespace engine {

std::string TextArgument::ToText(std::string_view pattern, const Culture& culture) const {
    if (auto text = std::get_if<std::string_view>(&value)) return std::string(*text);
    return std::get<Number>(value).ToText(pattern, culture);
}

std::string ComposeText(std::string_view sentence, std::span<const TextArgument> arguments,
                        const Culture& culture) {
    std::string text;
    while (!sentence.empty()) {
        size_t brace = sentence.find_first_of("{}");
        text += sentence.substr(0, brace);
        if (brace == std::string_view::npos) break;
        char kind = sentence[brace];
        sentence.remove_prefix(brace + 1);
        if (sentence.starts_with(kind)) {
            text += kind;
            sentence.remove_prefix(1);
            continue;
        }

        size_t end = sentence.find('}');
        if (kind == '}' || end == std::string_view::npos) throw FormatError("Unmatched brace");
        std::string_view place = sentence.substr(0, end);
        size_t index = 0;
        auto [rest, error] = std::from_chars(place.data(), place.data() + place.size(), index);
        place.remove_prefix(size_t(rest - place.data()));
        bool complete = place.empty() || place[0] == ':';
        if (error != std::errc() || !complete || index >= arguments.size()) throw FormatError("Placeholder");
        text += arguments[index].ToText(place.empty() ? place : place.substr(1), culture);
        sentence.remove_prefix(end + 1);
    }
    return text;
}

} // namespace engine
