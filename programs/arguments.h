// The words behind a program's name, taken one by one. What it can't use ends it with a line that says why; --help ends
// it with its help.
#pragma once
#include <cerrno>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <string>

namespace zaro {

class Arguments {
 public:
  Arguments(int count, char** words, const char* help) : words_(words + 1, words + count) {
    for (auto& word : words_) {
      if (word == "--help" || word == "-h") {
        std::fputs(help, stdout);
        std::exit(0);
      }
    }
  }

  bool isOver() const { return words_.empty(); }
  std::string take() {
    if (words_.front().starts_with('-')) end();  // an option that the program doesn't have
    std::string word = std::move(words_.front());
    words_.pop_front();
    return word;
  }
  int takeNumber(const std::string& name, int otherwise) { return isOver() ? otherwise : numberIn(take(), name, 1); }

  // An option, if it comes next, with what stands behind it.
  bool takes(const std::string& option) {
    if (isOver() || words_.front() != option) return false;
    words_.pop_front();
    return true;
  }
  bool takes(const std::string& option, std::string& value) {
    if (!takes(option)) return false;
    if (isOver()) refuse(option + " needs a value");
    value = take();
    return true;
  }
  bool takes(const std::string& option, int& value) {
    std::string text;
    if (!takes(option, text)) return false;
    value = numberIn(text, option, 0);
    return true;
  }

  void end() const {  // what is left isn't known
    if (!isOver()) refuse("what is " + words_.front() + "? --help tells");
  }
  [[noreturn]] static void refuse(const std::string& why) {
    std::fprintf(stderr, "%s: %s\n", program_invocation_short_name, why.c_str());
    std::exit(2);
  }

 private:
  static int numberIn(const std::string& text, const std::string& name, int least) {
    int number = 0;
    const char* end = text.data() + text.size();
    auto [rest, error] = std::from_chars(text.data(), end, number);
    if (error != std::errc() || rest != end || number < least)
      refuse(name + " is a whole number from " + std::to_string(least) + " on, not \"" + text + '"');
    return number;
  }

  std::deque<std::string> words_;
};

}  // namespace zaro
