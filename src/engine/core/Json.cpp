#include "engine/core/Json.h"
#include "engine/core/Unicode.h"

#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>

namespace engine {
namespace {

const nlohmann::json& Value(const JsonValue& value) { return reinterpret_cast<const nlohmann::json&>(value); }

const JsonValue* UnlessNull(const nlohmann::json& value) {
    return value.is_null() ? nullptr : reinterpret_cast<const JsonValue*>(&value);
}

template <class T> void AppendNumber(std::string& text, T value) {
    char digits[32];
    text.append(digits, std::to_chars(digits, std::end(digits), value).ptr);
}

template <class T> void AppendReal(std::string& text, T value) {
    if (!std::isfinite(value))
        text += "null";
    else
        AppendNumber(text, value);
}

} // namespace

void JsonWriter::Number(bool value) { text += value ? "true" : "false"; }
void JsonWriter::Number(int64_t value) { AppendNumber(text, value); }
void JsonWriter::Number(float value) { AppendReal(text, value); }
void JsonWriter::Number(double value) { AppendReal(text, value); }

void JsonWriter::Put(const std::string& value) {
    text += '"';
    for (char c : RepairUtf8(value)) {
        if (c == '"' || c == '\\') {
            text += {'\\', c};
        } else if (uint8_t(c) < 32) {
            constexpr char Hex[] = "0123456789abcdef";
            text += {'\\', 'u', '0', '0', Hex[c >> 4], Hex[c & 15]};
        } else {
            text += c;
        }
    }
    text += '"';
}

std::shared_ptr<const JsonValue> ParseJson(std::string_view text) {
    auto parsed = std::make_shared<nlohmann::json>(nlohmann::json::parse(text, nullptr, false));
    if (parsed->is_discarded()) throw InvalidData("JSON");
    return {parsed, reinterpret_cast<const JsonValue*>(parsed.get())};
}

void JsonReader::Refuse(const char* name) { throw InvalidData(name); }

void JsonReader::RequireObject(const JsonValue& from, const char* name) {
    if (!Value(from).is_object()) Refuse(name);
}

const JsonValue* JsonReader::Member(const char* name) const {
    auto found = Value(object).find(name);
    return found == Value(object).end() ? nullptr : UnlessNull(*found);
}

void JsonReader::Get(const JsonValue& from, const char* name, std::string& value) {
    if (!Value(from).is_string()) Refuse(name);
    value = Value(from).get_ref<const std::string&>();
}

bool JsonReader::Flag(const JsonValue& from, const char* name) {
    if (!Value(from).is_boolean()) Refuse(name);
    return Value(from).get<bool>();
}

double JsonReader::Number(const JsonValue& from, const char* name) {
    if (!Value(from).is_number()) Refuse(name);
    return Value(from).get<double>();
}

int64_t JsonReader::Integer(const JsonValue& from, const char* name) {
    if (Value(from).is_number_unsigned() && Value(from).get<uint64_t>() > INT64_MAX) Refuse(name);
    if (Value(from).is_number_integer()) return Value(from).get<int64_t>();
    double value = Number(from, name); // 3.0 is a whole number too
    if (value != std::floor(value) || std::abs(value) > 1e15) Refuse(name);
    return int64_t(value);
}

size_t JsonReader::ListSize(const JsonValue& from, const char* name) {
    if (!Value(from).is_array()) Refuse(name);
    return Value(from).size();
}

const JsonValue* JsonReader::Element(const JsonValue& from, size_t index) {
    return UnlessNull(Value(from)[index]);
}

} // namespace engine
