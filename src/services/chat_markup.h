// Chat lines travel as a little markup, whose text parts carry what was said. Nothing else in it is trusted.
#pragma once
#include <string>
#include <string_view>

namespace zaro {

std::string chatText(std::string_view markup);   // the words, whatever colours and tags stand around them
std::string chatMarkup(std::string_view words);  // the form in which a line is sent

}  // namespace zaro
