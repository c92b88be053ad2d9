/*
 * Wraps spoken words in the chat markup and gets them out again, both ways through one table of
 * escapes.
 */
#include "services/chat_markup.h"

#include "base/text.h"

namespace zaro {

// "&" has to stay first: escaped later, it would also change the "&" of the other escapes.
constexpr std::pair<const char*, const char*> kEscapes[] = {
    {"&", "&amp;"}, {"<", "&lt;"}, {">", "&gt;"}, {"'", "&apos;"}};

std::string chatText(std::string_view markup) {
  constexpr std::string_view start = "value='";
  std::string words;
  for (size_t at = 0; (at = markup.find(start, at)) != std::string_view::npos;) {
    at += start.size();
    // A value without its closing quote runs to the end of the markup.
    size_t end = std::min(markup.find('\'', at), markup.size());
    words += markup.substr(at, end - at);
    at = end;
  }
  // Backwards, so "&amp;" comes last and "&amp;lt;" ends as "&lt;", not "<".
  for (size_t i = std::size(kEscapes); i-- > 0;)
    words = replaceAll(std::move(words), kEscapes[i].second, kEscapes[i].first);
  return words;
}

std::string chatMarkup(std::string_view words) {
  std::string text(words);
  for (auto& [plain, escaped] : kEscapes) text = replaceAll(std::move(text), plain, escaped);
  return "<content> <text value='" + text + "' color ='16770048' tag='1'/> </content>";
}

}  // namespace zaro
