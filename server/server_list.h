// The service that tells some stores' clients which game servers there are.
#pragma once
#include <string>

namespace zaro::server {

// From the web folder (web_folder.h), for a question that is signed as it must be; "" for any other.
std::string serverList(const std::string& folder, const std::string& question);

}  // namespace zaro::server
