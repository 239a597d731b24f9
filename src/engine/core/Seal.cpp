#include "engine/core/Seal.h"

#include <cstring>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <stdexcept>

namespace engine {
namespace {

void Need(bool worked) {
    if (!worked) throw std::runtime_error("The encryption library failed.");
}

struct PairFree {
    void operator()(EVP_PKEY* key) const { EVP_PKEY_free(key); }
    void operator()(EVP_PKEY_CTX* context) const { EVP_PKEY_CTX_free(context); }
};
using PairHandle = std::unique_ptr<EVP_PKEY, PairFree>;

SealKey PublicHalf(EVP_PKEY* pair) {
    SealKey open;
    size_t size = open.size();
    Need(EVP_PKEY_get_raw_public_key(pair, open.data(), &size) == 1);
    return open;
}

// Looked up only once, because that takes longer than encrypting a datagram.
const EVP_CIPHER* Cipher() {
    static const EVP_CIPHER* cipher = EVP_CIPHER_fetch(nullptr, "ChaCha20-Poly1305", nullptr);
    return cipher;
}

} // namespace

KeyPair KeyPair::Make() {
    PairHandle pair(EVP_PKEY_Q_keygen(nullptr, nullptr, "X25519"));
    Need(pair != nullptr);
    KeyPair made;
    size_t size = made.secret.size();
    Need(EVP_PKEY_get_raw_private_key(pair.get(), made.secret.data(), &size) == 1);
    made.open = PublicHalf(pair.get());
    return made;
}

KeyPair KeyPair::Of(const SealKey& secret) {
    PairHandle pair(EVP_PKEY_new_raw_private_key(EVP_PKEY_X25519, nullptr, secret.data(), secret.size()));
    Need(pair != nullptr);
    return {secret, PublicHalf(pair.get())};
}

std::optional<SealKey> KeyPair::SharedWith(const SealKey& other) const {
    PairHandle own(EVP_PKEY_new_raw_private_key(EVP_PKEY_X25519, nullptr, secret.data(), secret.size()));
    PairHandle peer(EVP_PKEY_new_raw_public_key(EVP_PKEY_X25519, nullptr, other.data(), other.size()));
    if (!own || !peer) return std::nullopt;
    std::unique_ptr<EVP_PKEY_CTX, PairFree> context(EVP_PKEY_CTX_new(own.get(), nullptr));
    SealKey shared;
    size_t size = shared.size();
    // This fails if the other key makes the result zero.
    bool worked = context && EVP_PKEY_derive_init(context.get()) == 1 &&
                  EVP_PKEY_derive_set_peer(context.get(), peer.get()) == 1 &&
                  EVP_PKEY_derive(context.get(), shared.data(), &size) == 1;
    return worked ? std::optional(shared) : std::nullopt;
}

// HKDF with SHA-256: extracts, then expands to one block.
SealKey DeriveKey(std::span<const uint8_t> secret, std::span<const uint8_t> said, std::string_view purpose) {
    SealKey extracted, key;
    unsigned size = 0;
    static constexpr uint8_t none = 0;
    Need(HMAC(EVP_sha256(), said.empty() ? &none : said.data(), int(said.size()), secret.data(),
              secret.size(), extracted.data(), &size));
    std::string block(purpose);
    block += '\1';
    Need(HMAC(EVP_sha256(), extracted.data(), int(extracted.size()),
              reinterpret_cast<const uint8_t*>(block.data()), block.size(), key.data(), &size));
    return key;
}

SealKey SlowKey(std::string_view code) {
    SealKey key;
    // The function scrypt, with 8 MB of memory
    int worked =
        EVP_PBE_scrypt(code.data(), code.size(), nullptr, 0, 1 << 13, 8, 1, 0, key.data(), key.size());
    Need(worked == 1);
    return key;
}

struct Seal::State {
    SealKey key;
    EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
    bool started = false, closes = false;
    ~State() { EVP_CIPHER_CTX_free(context); }

    void Begin(uint64_t number, bool close) {
        uint8_t nonce[12]{};
        std::memcpy(nonce + 4, &number, 8);
        bool same = started && closes == close;
        Need(EVP_CipherInit_ex(context, same ? nullptr : Cipher(), nullptr, same ? nullptr : key.data(),
                               nonce, close) == 1);
        started = true;
        closes = close;
    }
};

Seal::Seal(const SealKey& key) : state(std::make_unique<State>()) {
    state->key = key;
    Need(state->context && Cipher());
}
Seal::~Seal() = default;
Seal::Seal(Seal&&) noexcept = default;
Seal& Seal::operator=(Seal&&) noexcept = default;

void Seal::Close(uint64_t number, std::span<const uint8_t> open, std::span<const uint8_t> plain,
                 uint8_t* out) {
    state->Begin(number, true);
    int size = 0;
    Need(EVP_CipherUpdate(state->context, nullptr, &size, open.data(), int(open.size())) == 1);
    if (!plain.empty())
        Need(EVP_CipherUpdate(state->context, out, &size, plain.data(), int(plain.size())) == 1);
    Need(EVP_CipherFinal_ex(state->context, out + plain.size(), &size) == 1);
    Need(EVP_CIPHER_CTX_ctrl(state->context, EVP_CTRL_AEAD_GET_TAG, TagBytes, out + plain.size()) == 1);
}

bool Seal::Open(uint64_t number, std::span<const uint8_t> open, std::span<const uint8_t> sealed,
                uint8_t* out) {
    if (sealed.size() < TagBytes) return false;
    size_t plain = sealed.size() - TagBytes;
    state->Begin(number, false);
    int size = 0;
    uint8_t tag[TagBytes], end[16];
    std::memcpy(tag, sealed.data() + plain, TagBytes);
    Need(EVP_CIPHER_CTX_ctrl(state->context, EVP_CTRL_AEAD_SET_TAG, TagBytes, tag) == 1);
    Need(EVP_CipherUpdate(state->context, nullptr, &size, open.data(), int(open.size())) == 1);
    if (plain > 0 && EVP_CipherUpdate(state->context, out, &size, sealed.data(), int(plain)) != 1)
        return false;
    return EVP_CipherFinal_ex(state->context, end, &size) == 1;
}

} // namespace engine
