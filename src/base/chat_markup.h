// Chat lines travel as a little markup: pieces of text with their colours. Nothing else in it is trusted.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace zaro {

struct ChatPiece {
  std::string text;
  std::optional<uint32_t> rgb{};  // none for what players say, which each screen colours itself
};
std::vector<ChatPiece> chatPieces(std::string_view markup);
std::string chatMarkup(std::string_view words);  // the form in which a player's line is sent

}  // namespace zaro
