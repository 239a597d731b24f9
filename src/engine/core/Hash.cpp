#include "engine/core/Hash.h"
#include "engine/core/Unicode.h"

#include <new>
#include <openssl/evp.h>

namespace engine {
namespace {

std::string ToHex(std::span<const uint8_t> bytes) {
    std::string text;
    for (uint8_t byte : bytes) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

} // namespace

struct Sha256State {
    EVP_MD_CTX* context = EVP_MD_CTX_new();
    ~Sha256State() { EVP_MD_CTX_free(context); }
};

Sha256::Sha256() : state(std::make_unique<Sha256State>()) {
    if (!state->context || !EVP_DigestInit_ex(state->context, EVP_sha256(), nullptr)) throw std::bad_alloc();
}
Sha256::~Sha256() = default;

void Sha256::Write(std::span<const uint8_t> bytes) {
    EVP_DigestUpdate(state->context, bytes.data(), bytes.size());
}

std::string Sha256::Hex() {
    uint8_t digest[32];
    EVP_DigestFinal_ex(state->context, digest, nullptr);
    return ToHex(digest);
}

std::string Sha256Hex(std::span<const uint8_t> bytes) {
    Sha256 hash;
    hash.Write(bytes);
    return hash.Hex();
}

std::string Sha256Hex(std::string_view text) {
    return Sha256Hex(std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

uint64_t HashBytes(std::span<const uint8_t> bytes) {
    Fnv64 hash;
    for (uint8_t byte : bytes) hash.Add(byte);
    return hash.value;
}

uint64_t HashText64(std::string_view text) {
    Fnv64 hash;
    ForEachUtf16(text, [&](uint16_t unit) { hash.Add(unit); });
    return hash.value;
}

uint32_t HashText32(std::string_view text) {
    uint32_t hash = 2166136261u;
    ForEachUtf16(text, [&](uint16_t unit) { hash = (hash ^ unit) * 16777619u; });
    return hash;
}

} // namespace engine
