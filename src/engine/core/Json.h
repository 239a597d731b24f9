#pragma once
#include "engine/core/InvalidData.h"
#include <array>
#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace engine {

// Plain records as JSON. A record lists its fields once, in the order in which they are written:
//
//     struct Summary {
//         int regions = 0;
//         std::vector<float> radii;
//         template <class V> void Visit(V& v) { v("regions", regions), v("radii", radii); }
//     };
//     std::string text = ToJson(summary);
//     FromJson(text, summary);
//
// Fields are flags, numbers, texts, enums (as numbers), other records, and lists of these. Equal records give
// equal text on every computer; numbers take the fewest digits that read back the same.

struct JsonValue; // a value of a parsed text; only Json.cpp looks inside

/// Builds the JSON text of a record.
class JsonWriter {
public:
    template <class T> void operator()(const char* name, const T& value) {
        text += text.back() == '{' ? "\"" : ",\"";
        text.append(name).append("\":");
        Put(value);
    }

    template <class T> void Put(const T& value) {
        if constexpr (std::is_enum_v<T>) {
            Number(std::underlying_type_t<T>(value));
        } else if constexpr (std::is_arithmetic_v<T>) {
            Number(value);
        } else {
            text += '{';
            const_cast<T&>(value).Visit(*this); // `Visit` isn't const, because readers call it too
            text += '}';
        }
    }
    void Put(const std::string& value);
    template <class T> void Put(const std::vector<T>& values) { List(values); }
    template <class T, size_t N> void Put(const std::array<T, N>& values) { List(values); }

    std::string text;

private:
    void Number(bool value);
    void Number(int64_t value);
    void Number(float value); ///< null when not finite
    void Number(double value);
    template <class T>
    requires std::is_integral_v<T> &&(std::is_signed_v<T> || sizeof(T) < 8) void Number(T value) {
        Number(int64_t(value));
    }

    template <class L> void List(const L& values) {
        text += '[';
        for (const auto& value : values) {
            if (text.back() != '[') text += ',';
            Put(value);
        }
        text += ']';
    }
};

/// Fills a record from a parsed object. A key that is missing or null leaves its field as it is; a value that
/// its field can't hold throws InvalidData with the field's name.
class JsonReader {
public:
    JsonReader(const JsonValue& object, const char* name) : object(object) { RequireObject(object, name); }

    template <class T> void operator()(const char* name, T& value) {
        if (const JsonValue* member = Member(name)) Get(*member, name, value);
    }

private:
    template <class T> static void Get(const JsonValue& from, const char* name, T& value) {
        if constexpr (std::is_same_v<T, bool>) {
            value = Flag(from, name);
        } else if constexpr (std::is_enum_v<T>) {
            std::underlying_type_t<T> number;
            Get(from, name, number);
            value = T(number);
        } else if constexpr (std::is_floating_point_v<T>) {
            double number = Number(from, name);
            if (number < std::numeric_limits<T>::lowest() || number > std::numeric_limits<T>::max())
                Refuse(name);
            value = T(number);
        } else if constexpr (std::is_integral_v<T>) {
            int64_t number = Integer(from, name);
            value = T(number);
            if (int64_t(value) != number) Refuse(name);
        } else {
            JsonReader reader(from, name);
            value.Visit(reader);
        }
    }
    static void Get(const JsonValue& from, const char* name, std::string& value);
    template <class T> static void Get(const JsonValue& from, const char* name, std::vector<T>& values) {
        values.clear();
        values.resize(ListSize(from, name));
        GetElements(from, name, values);
    }
    template <class T, size_t N>
    static void Get(const JsonValue& from, const char* name, std::array<T, N>& values) {
        if (ListSize(from, name) != N) Refuse(name);
        GetElements(from, name, values);
    }
    static void GetElements(const JsonValue& from, const char* name, auto& values) {
        for (size_t i = 0; i < values.size(); i++) {
            if (const JsonValue* element = Element(from, i)) Get(*element, name, values[i]);
        }
    }

    [[noreturn]] static void Refuse(const char* name);
    static void RequireObject(const JsonValue& from, const char* name);
    static bool Flag(const JsonValue& from, const char* name);
    static double Number(const JsonValue& from, const char* name);
    static int64_t Integer(const JsonValue& from, const char* name);
    static size_t ListSize(const JsonValue& from, const char* name);
    // Returns null if the element is a JSON null.
    static const JsonValue* Element(const JsonValue& from, size_t index);
    const JsonValue* Member(const char* name) const;

    const JsonValue& object;
};

/// Throws InvalidData when the text isn't JSON.
std::shared_ptr<const JsonValue> ParseJson(std::string_view text);

template <class T> std::string ToJson(const T& record) {
    JsonWriter writer;
    writer.Put(record);
    return std::move(writer.text);
}

/// Throws InvalidData if the text isn't a JSON object or a value doesn't fit. The record then stays as it
/// was.
template <class T> void FromJson(std::string_view text, T& record) {
    auto parsed = ParseJson(text);
    JsonReader reader(*parsed, "JSON");
    T result = record;
    result.Visit(reader);
    record = std::move(result);
}

} // namespace engine
