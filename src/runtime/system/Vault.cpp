#include "runtime/system/Vault.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>

namespace rt {
namespace {

constexpr size_t keySize = 32;
constexpr size_t nonceSize = 12;
constexpr size_t sealSize = 16;

unsigned char* rawBytes(std::string_view text) {
  return reinterpret_cast<unsigned char*>(const_cast<char*>(text.data()));
}

std::string randomBytes(size_t count) {
  std::string bytes(count, '\0');
  if (RAND_bytes(rawBytes(bytes), static_cast<int>(count)) != 1) bytes.clear();
  return bytes;
}

struct CipherEnd {
  void operator()(EVP_CIPHER_CTX* cipher) const { EVP_CIPHER_CTX_free(cipher); }
};
using Cipher = std::unique_ptr<EVP_CIPHER_CTX, CipherEnd>;

Cipher begin(std::string_view key, std::string_view nonce, std::string_view purpose, bool sealing) {
  Cipher cipher(EVP_CIPHER_CTX_new());
  int length = 0;
  if (!cipher ||
      !EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, rawBytes(key), rawBytes(nonce), sealing) ||
      !EVP_CipherUpdate(cipher.get(), nullptr, &length, rawBytes(purpose),
                        static_cast<int>(purpose.size()))) {
    return nullptr;
  }
  return cipher;
}

// The text after its way through the cipher, or nothing when that finds it false.
std::optional<std::string> run(EVP_CIPHER_CTX* cipher, std::string_view bytes) {
  std::string out(bytes.size(), '\0');
  int length = 0, rest = 0;
  if (!EVP_CipherUpdate(cipher, rawBytes(out), &length, rawBytes(bytes), static_cast<int>(bytes.size())) ||
      EVP_CipherFinal_ex(cipher, rawBytes(out) + length, &rest) != 1) {
    return std::nullopt;
  }
  return out;
}

}  // namespace

Vault::~Vault() {
  OPENSSL_cleanse(_key.data(), _key.size());
}

bool Vault::haveKey(bool make) {
  if (!_key.empty()) return true;
  if (_keys.exists(_name)) {
    std::optional<std::string> key = _keys.read(_name);
    if (!key) return false;
    if (key->size() == keySize) {
      _key = std::move(*key);
      return true;
    }
    if (!make || !_keys.keepAside(_name)) return false;
  }
  if (!make) return false;
  // A key that isn't safely kept would lock away whatever it sealed.
  std::string key = randomBytes(keySize);
  if (key.empty() || !_keys.write(_name, key)) return false;
  _key = std::move(key);
  return true;
}

std::optional<std::string> Vault::seal(std::string_view bytes, std::string_view purpose) {
  std::string nonce = randomBytes(nonceSize);
  if (nonce.empty() || !haveKey(true)) return std::nullopt;
  Cipher cipher = begin(_key, nonce, purpose, true);
  std::optional<std::string> hidden = cipher ? run(cipher.get(), bytes) : std::nullopt;
  std::string mark(sealSize, '\0');
  if (!hidden || !EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, sealSize, mark.data()))
    return std::nullopt;
  return nonce + mark + *hidden;
}

std::optional<std::string> Vault::open(std::string_view sealed, std::string_view purpose) {
  if (sealed.size() < nonceSize + sealSize || !haveKey(false)) return std::nullopt;
  Cipher cipher = begin(_key, sealed.substr(0, nonceSize), purpose, false);
  std::string mark(sealed.substr(nonceSize, sealSize));
  if (!cipher || !EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, sealSize, mark.data()))
    return std::nullopt;
  return run(cipher.get(), sealed.substr(nonceSize + sealSize));
}

}  // namespace rt
