/*
 * Gives the process its own user and mount namespaces, in which it may mount a tmpfs of limited
 * size over the folder without being root, and unmounts it at the end.
 */
#include "programs/small_disk.h"

#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "base/text.h"

namespace zaro {

SmallDisk::SmallDisk(const std::string& folder, int kilobytes) : folder_(folder) {
  std::filesystem::create_directories(folder);
  uid_t user = getuid();
  gid_t group = getgid();
  bool isOwn = unshare(CLONE_NEWUSER | CLONE_NEWNS) == 0;
  // Files keep their owner.
  if (isOwn) {
    // An unprivileged process may write gid_map only after setgroups is denied.
    std::ofstream("/proc/self/setgroups") << "deny";
    std::ofstream("/proc/self/uid_map") << format("%u %u 1", user, user);
    std::ofstream("/proc/self/gid_map") << format("%u %u 1", group, group);
  }
  if (!isOwn || mount("none", folder.c_str(), "tmpfs", 0, format("size=%dk", kilobytes).c_str()) != 0)
    throw std::runtime_error("this system allows no disk of one's own");
}

SmallDisk::~SmallDisk() { umount2(folder_.c_str(), MNT_DETACH); }

}  // namespace zaro
