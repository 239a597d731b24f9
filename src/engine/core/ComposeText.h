#pragma once
#include "engine/core/NumberText.h"
#include <span>
#include <variant>

namespace engine {

/// A text or a number to put into a sentence.
class TextArgument {
public:
    template <class T>
    requires std::convertible_to<T, std::string_view> TextArgument(const T& text)
        : value(std::string_view(text)) {}
    template <class T>
    requires std::constructible_from<Number, T> TextArgument(const T& number) : value(Number(number)) {}

    std::string ToText(std::string_view pattern, const Culture& culture) const;

private:
    std::variant<std::string_view, Number> value;
};

/// Replaces the numbered placeholders of a sentence, such as "{0} of {1:0.0} kg". "{{" and "}}" become plain
/// braces. Numbers are written with the pattern after the colon, see `NumberText`. Throws FormatError if a
/// placeholder is invalid or has no argument: translated sentences may contain such mistakes.
std::string ComposeText(std::string_view sentence, std::span<const TextArgument> arguments,
                        const Culture& culture);
inline std::string ComposeText(std::string_view sentence, std::initializer_list<TextArgument> arguments,
                               const Culture& culture = InvariantCulture) {
    return ComposeText(sentence, std::span(arguments.begin(), arguments.size()), culture);
}

} // namespace engine
