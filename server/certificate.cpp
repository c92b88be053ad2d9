/*
 * Makes a self-signed certificate for localhost with its private key, and writes both as PEM files
 * into the given folder. Later calls find the files there and only return their paths.
 */
#include "server/certificate.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <cstdio>
#include <filesystem>
#include <stdexcept>

namespace zaro::server {

Certificate localCertificate(const std::string& folder) {
  Certificate files{folder + "/server-cert.pem", folder + "/server-key.pem"};
  // A certificate fits only its own key, so when one of the two files is missing both are made
  // anew.
  if (std::filesystem::exists(files.certificateFile) && std::filesystem::exists(files.keyFile)) return files;
  std::filesystem::create_directories(folder);

  EVP_PKEY* key = EVP_EC_gen("P-256");
  X509* certificate = X509_new();
  // Versions count from 0: 2 means X.509 v3, which the extensions below need.
  X509_set_version(certificate, 2);
  ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
  // It begins a day back, so that a clock running somewhat behind still accepts it.
  X509_gmtime_adj(X509_getm_notBefore(certificate), -86400);
  X509_gmtime_adj(X509_getm_notAfter(certificate), 3650L * 86400);
  X509_set_pubkey(certificate, key);
  X509_NAME* name = X509_get_subject_name(certificate);
  X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("localhost"), -1, -1, 0);
  // Issuer and subject are the same name, and the certificate's own key signs it below.
  X509_set_issuer_name(certificate, name);
  X509V3_CTX context;
  X509V3_set_ctx(&context, certificate, certificate, nullptr, nullptr, 0);
  for (auto [kind, value] : {std::pair{NID_subject_alt_name, "DNS:localhost,IP:127.0.0.1"},
                             std::pair{NID_basic_constraints, "critical,CA:TRUE"}}) {
    X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, &context, kind, value);
    X509_add_ext(certificate, extension, -1);
    X509_EXTENSION_free(extension);
  }
  // The signature covers the extensions, so it has to come after them.
  X509_sign(certificate, key, EVP_sha256());

  std::FILE* out = std::fopen(files.keyFile.c_str(), "w");
  if (!out) throw std::runtime_error("can't write " + files.keyFile);
  std::filesystem::permissions(files.keyFile, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
  PEM_write_PrivateKey(out, key, nullptr, nullptr, 0, nullptr, nullptr);
  std::fclose(out);
  out = std::fopen(files.certificateFile.c_str(), "w");
  if (!out) throw std::runtime_error("can't write " + files.certificateFile);
  PEM_write_X509(out, certificate);
  std::fclose(out);
  X509_free(certificate);
  EVP_PKEY_free(key);
  return files;
}

}  // namespace zaro::server
