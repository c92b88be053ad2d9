// The record of one battle in words, line by line, for finding out where two runs of the same fight part.
#pragma once
#include <cstdint>
#include <fstream>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace zaro {

class BattleLog {
 public:
  // What a line is made of: numbers for %.6f and its like, anything for %s. The locale plays no part.
  struct Value {
    Value(double number) : number(number) {}
    Value(int number) : number(number) {}
    Value(int64_t number) : number(double(number)) {}
    Value(uint32_t number) : number(number) {}
    Value(bool flag) : text(flag ? "true" : "false"), isText(true) {}
    Value(const char* text) : text(text), isText(true) {}
    Value(const std::string& text) : text(text), isText(true) {}
    double number = 0;
    std::string_view text;
    bool isText = false;
  };
  static std::string format(std::string_view format, std::initializer_list<Value> values);
  static std::string joined(const std::vector<uint32_t>& numbers, const char* separator = " ");

  // Where lines go; developers switch them.
  bool battleLogShow = false;    // the program's trace
  bool battleLogFile = true;     // fightResult_<name>.txt
  bool battleLogMemery = false;  // battleMemery
  std::vector<std::string> battleMemery;

  void open(const std::string& folder, const std::string& name = "0");
  void line(std::string_view format, std::initializer_list<Value> values = {});
  void close();

 private:
  std::string battleLogStr_;  // not yet written
  std::ofstream battleFile_;
};

}  // namespace zaro
