/*
 * Computes digests and signatures with OpenSSL and writes them as small hexadecimal letters. The
 * OpenSSL objects and files are held by unique pointers, so every early return frees them. What
 * sign() makes with a private key, isSigned() checks with the certificate.
 */
#include "base/digest.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509.h>

#include <cstdio>
#include <memory>

#include "base/string_lib.h"

namespace zaro {
namespace {

using Context = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;
using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

Context context() { return {EVP_MD_CTX_new(), &EVP_MD_CTX_free}; }
// A unique pointer doesn't call its deleter on null, so a file that can't be opened is never
// passed to fclose().
File open(const std::string& path) { return {std::fopen(path.c_str(), "rb"), &std::fclose}; }

std::string toHex(const unsigned char* bytes, size_t count) {
  std::string text = BinToHex({reinterpret_cast<const char*>(bytes), count});
  // The bit 0x20 turns 'A' (0x41) into 'a' (0x61) and is already set in digits, as in '5' (0x35).
  for (char& c : text) c = char(c | 0x20);  // small letters; digits stay
  return text;
}

std::string finish(EVP_MD_CTX* digest) {
  unsigned char bytes[EVP_MAX_MD_SIZE];
  unsigned length = 0;
  EVP_DigestFinal_ex(digest, bytes, &length);
  return toHex(bytes, length);
}

std::string digestOf(std::string_view bytes, const EVP_MD* kind) {
  Context digest = context();
  EVP_DigestInit_ex(digest.get(), kind, nullptr);
  EVP_DigestUpdate(digest.get(), bytes.data(), bytes.size());
  return finish(digest.get());
}

}  // namespace

std::string md5(std::string_view bytes) { return digestOf(bytes, EVP_md5()); }
std::string sha256(std::string_view bytes) { return digestOf(bytes, EVP_sha256()); }

std::string sha256OfFile(const std::string& path) {
  File file = open(path);
  if (!file) return {};
  Context digest = context();
  EVP_DigestInit_ex(digest.get(), EVP_sha256(), nullptr);
  char buffer[65536];
  while (size_t size = std::fread(buffer, 1, sizeof buffer, file.get())) EVP_DigestUpdate(digest.get(), buffer, size);
  // fread() returns 0 at the end and on an error alike. Without this question the digest of half a
  // file would pass for that of the whole.
  return std::ferror(file.get()) ? std::string() : finish(digest.get());
}

std::string sign(std::string_view bytes, const std::string& keyFile) {
  File file = open(keyFile);
  Key key(file ? PEM_read_PrivateKey(file.get(), nullptr, nullptr, nullptr) : nullptr, &EVP_PKEY_free);
  if (!key) return {};
  Context signing = context();
  auto data = reinterpret_cast<const unsigned char*>(bytes.data());
  size_t length = 0;
  // The call without a buffer only asks how long the signature can become.
  if (EVP_DigestSignInit(signing.get(), nullptr, EVP_sha256(), nullptr, key.get()) != 1 ||
      EVP_DigestSign(signing.get(), nullptr, &length, data, bytes.size()) != 1)
    return {};
  std::string signature(length, '\0');
  auto out = reinterpret_cast<unsigned char*>(signature.data());
  // The second call sets length to what was really written, which may be less than the buffer
  // holds, so the text is made from length.
  return EVP_DigestSign(signing.get(), out, &length, data, bytes.size()) == 1 ? toHex(out, length) : std::string();
}

// Any failure counts as unsigned: no certificate, an unsuitable key or a signature that doesn't
// match.
bool isSigned(std::string_view bytes, std::string_view signature, const std::string& certificateFile) {
  File file = open(certificateFile);
  std::unique_ptr<X509, decltype(&X509_free)> certificate(
      file ? PEM_read_X509(file.get(), nullptr, nullptr, nullptr) : nullptr, &X509_free);
  if (!certificate) return false;
  Context checking = context();
  std::string raw = HexToBin(signature);
  // The key is borrowed from the certificate, which has to live until the check is done. OpenSSL
  // may also return negative values for errors, so only 1 counts as success.
  return EVP_DigestVerifyInit(checking.get(), nullptr, EVP_sha256(), nullptr, X509_get0_pubkey(certificate.get())) ==
             1 &&
         EVP_DigestVerify(checking.get(), reinterpret_cast<const unsigned char*>(raw.data()), raw.size(),
                          reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size()) == 1;
}

}  // namespace zaro
