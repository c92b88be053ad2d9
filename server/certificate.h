// The development server's own certificate for this machine, made when it is first needed.
#pragma once
#include <string>

namespace zaro::server {

struct Certificate {
  std::string certificateFile, keyFile;
};

Certificate localCertificate(const std::string& folder);

}  // namespace zaro::server
