// Digests as lower-case hexadecimal text, and signatures.
#pragma once
#include <string>
#include <string_view>

namespace zaro {

std::string md5(std::string_view bytes);  // for comparing tables, not for trust
std::string sha256(std::string_view bytes);
std::string sha256OfFile(const std::string& path);  // "" when it can't be read

// A signature is made with a private key and checked with the certificate that belongs to it (PEM files). "" when there
// is no such key.
std::string sign(std::string_view bytes, const std::string& keyFile);
bool isSigned(std::string_view bytes, std::string_view signature, const std::string& certificateFile);

}  // namespace zaro
