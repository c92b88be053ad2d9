#include "programs/crash.h"

#include <dlfcn.h>
#include <execinfo.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <cstdio>
#include <cstring>

namespace zaro {
namespace {

constexpr int kMostFrames = 40;
constexpr int kOwnFrames = 2;  // this handler and the system's call of it
std::array<char, 256> doing{};
std::array<char, 65536> spareStack;  // after an endless recursion the usual one is full

// The heap may be broken: nothing here allocates.
void write(const char* text) { (void)!::write(STDERR_FILENO, text, std::strlen(text)); }

// Addresses as addr2line wants them: from the start of the program's file. Those of libraries it can't name.
void printStack(void* const* frames, int count) {
  Dl_info program{};
  dladdr(reinterpret_cast<void*>(&tellCrashes), &program);
  static char texts[kMostFrames][24];
  static const char* command[kMostFrames + 8] = {"addr2line", "-Cpfi", "-e", program.dli_fname};
  int size = 4;
  for (int i = 0; i < count; ++i) {
    Dl_info place{};
    if (!dladdr(frames[i], &place) || place.dli_fbase != program.dli_fbase) continue;
    // The call stands before the address that it returns to.
    std::snprintf(texts[i], sizeof texts[i], "%#tx",
                  static_cast<char*>(frames[i]) - static_cast<char*>(program.dli_fbase) - (i > 0));
    command[size++] = texts[i];
  }
  pid_t child = fork();
  if (child == 0) {
    dup2(STDERR_FILENO, STDOUT_FILENO);
    execvp(command[0], const_cast<char**>(command));
    backtrace_symbols_fd(frames, count, STDERR_FILENO);
    _exit(1);
  }
  if (child > 0) waitpid(child, nullptr, 0);
}

void onCrash(int signal) {
  write("\ncrashed: ");
  write(signal == SIGABRT ? "aborted" : signal == SIGFPE ? "impossible arithmetic" : "a wrong pointer");
  if (doing[0]) {
    write(", while doing: ");
    write(doing.data());
  }
  write("\n");
  std::array<void*, kMostFrames> frames;
  int count = backtrace(frames.data(), kMostFrames);
  printStack(frames.data() + kOwnFrames, std::max(0, count - kOwnFrames));
  raise(signal);  // ends the program: the system's own handler is back (SA_RESETHAND)
}

}  // namespace

void tellCrashes() {
  void* first;
  backtrace(&first, 1);  // loads what it needs while that can still be done
  stack_t stack{};
  stack.ss_sp = spareStack.data();
  stack.ss_size = spareStack.size();
  sigaltstack(&stack, nullptr);
  struct sigaction action {};
  action.sa_handler = onCrash;
  action.sa_flags = int(SA_RESETHAND | SA_ONSTACK);
  for (int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGABRT}) {
    struct sigaction before {};
    sigaction(signal, nullptr, &before);
    if (before.sa_handler == SIG_DFL) sigaction(signal, &action, nullptr);  // else a sanitizer listens, and tells more
  }
}

void nowDoing(std::string_view action) {
  size_t size = std::min(action.size(), doing.size() - 1);
  std::copy_n(action.begin(), size, doing.begin());
  doing[size] = 0;
}

}  // namespace zaro
