/*
 * Turns a chat line into markup and markup back into coloured pieces. The reader is no XML parser:
 * it walks from one quoted value to the next and looks only at the name before it.
 */
#include "base/chat_markup.h"

#include <algorithm>

#include "base/text.h"

namespace zaro {

// The order matters: "&" is escaped first, or "&lt;" would become "&#38;lt;". Reading therefore
// goes through the table backwards.
constexpr std::pair<const char*, const char*> kEscapes[] = {
    {"&", "&#38;"}, {"'", "&#180;"}, {"<", "&lt;"}, {">", "&gt;"}};
constexpr char kSaid[] = "16770048";  // the colour that every player's line names

std::vector<ChatPiece> chatPieces(std::string_view markup) {
  if (!markup.starts_with('<')) return {{std::string(markup)}};
  std::vector<ChatPiece> pieces;
  for (size_t at = 0, open; (open = markup.find('\'', at)) != std::string_view::npos;) {
    std::string name = replaceAll(std::string(markup.substr(at, open - at)), " ", "");
    // A quote that is never closed ends with the text.
    size_t end = std::min(markup.find('\'', open + 1), markup.size());
    std::string value(markup.substr(open + 1, end - open - 1));
    at = std::min(end + 1, markup.size());
    if (name.ends_with("value=")) {
      for (size_t i = std::size(kEscapes); i-- > 0;)
        value = replaceAll(std::move(value), kEscapes[i].second, kEscapes[i].first);
      pieces.push_back({std::move(value)});
    } else if (name.ends_with("color=") && !pieces.empty() && value != kSaid) {
      // A colour belongs to the value before it; one that comes before any text is dropped.
      pieces.back().rgb = uint32_t(toInt(value));
    }
  }
  return pieces;
}

std::string chatMarkup(std::string_view words) {
  std::string text(words);
  for (auto& [plain, escaped] : kEscapes) text = replaceAll(std::move(text), plain, escaped);
  return "<content> <text value='" + text + "' color ='" + kSaid + "' tag='1'/> </content>";
}

}  // namespace zaro
