/*
 * Builds a paragraph in one pass over the parts, with a second pass over the finished lines to
 * place them. Text is cut into a label for each run of one part on one line, while pictures and
 * nodes go in whole. The lambdas share the list of lines and the width used on the last one, so a
 * line goes on across parts. Nodes become children only in the second pass, when the full height
 * is known.
 */
#include "engine/rich_text.h"

#include <algorithm>

#include "base/text.h"
#include "engine/label.h"
#include "engine/sprite.h"

namespace zaro {

// How much of a full line stays there when `next` follows: what may not begin a line takes letters along.
static size_t keptOf(const std::string& line, char32_t next) {
  // Goes back a whole character at a time, skipping UTF-8 continuation bytes, until the one that
  // would open the next line may do so. With "word" and a following comma that may not begin a
  // line, "wor" stays and "d" goes along. If no such place is found, the whole line stays.
  size_t kept = line.size();
  while (kept > 0 && mayNotBegin(next)) {
    while (--kept > 0 && (line[kept] & 0xC0) == 0x80) continue;
    size_t at = kept;
    next = nextCodepoint(line, at);
  }
  return kept > 0 ? kept : line.size();
}

void RichText::ctor(const std::vector<RichPart>& parts, float width, float lineGap) {
  std::vector<std::vector<Ref<Node>>> lines(1);
  float used = 0;
  auto put = [&](const Ref<Node>& node) {
    lines.back().push_back(node);
    used += node->boundingBox().width;
  };
  auto breakLine = [&] {
    lines.emplace_back();
    used = 0;
  };
  auto putText = [&](const RichPart& part, const std::string& text) {
    if (text.empty()) return;
    auto label = make<Label>(text, part.size);
    label->setColor(part.color);
    if (part.outlineWidth > 0) label->setOutline(part.outline, part.outlineWidth);
    if (part.click) {
      // The handler gets a bare pointer, since a Ref to the label inside its own handler would
      // keep it alive for good.
      label->setTouchHandler([label = label.get(), click = part.click](TouchPhase phase, Vec2 point) {
        if (phase == TouchPhase::Ended && label->touchHits(point)) click();
        return true;
      });
    }
    put(label);
  };
  for (const RichPart& part : parts) {
    if (part.node || !part.picture.empty()) {
      Ref<Node> node = part.node;
      if (!node) {
        node = make<Sprite>(part.picture);
        node->setScale(part.scale);
      }
      // A node wider than the whole line still goes onto an empty one, without a blank line before
      // it.
      if (width > 0 && used > 0 && used + node->boundingBox().width > width) breakLine();
      put(node);
      continue;
    }
    // As many characters as the line takes, then the next line.
    std::string piece;
    float pieceWidth = 0;
    for (size_t at = 0; at < part.text.size();) {
      size_t from = at;
      char32_t c = nextCodepoint(part.text, at);
      std::string letter = part.text.substr(from, at - from);
      if (c == '\n') {
        putText(part, piece);
        piece.clear();
        pieceWidth = 0;
        breakLine();
        continue;
      }
      float letterWidth = Label::measure(letter, part.size);
      // The last condition lets a letter wider than the line stand alone on it.
      if (width > 0 && used + pieceWidth + letterWidth > width && used + pieceWidth > 0) {
        size_t kept = keptOf(piece, c);
        putText(part, piece.substr(0, kept));
        piece.erase(0, kept);
        pieceWidth = Label::measure(piece, part.size);
        breakLine();
      }
      piece += letter;
      pieceWidth += letterWidth;
    }
    putText(part, piece);
  }
  // Drops the empty line after a final line break, or the first one if there are no parts.
  if (lines.back().empty()) lines.pop_back();

  Size size{width, 0};
  std::vector<float> heights;
  for (auto& line : lines) {
    float height = 0, sum = 0;
    for (auto& node : line) {
      height = std::max(height, node->boundingBox().height);
      sum += node->boundingBox().width;
    }
    heights.push_back(height);
    size.height += height + (heights.size() > 1 ? lineGap : 0);
    size.width = std::max(size.width, sum);
  }
  setContentSize(size);
  float y = size.height;
  for (size_t i = 0; i < lines.size(); ++i) {
    y -= heights[i];
    float x = 0;
    for (auto& node : lines[i]) {
      Rect box = node->boundingBox();
      // Moves by the box and not by the position, so the node's anchor doesn't matter. A box 20
      // high in a line of 30 sits 5 above the line's bottom.
      node->setPosition(node->position() + Vec2{x - box.x, y + (heights[i] - box.height) / 2 - box.y});
      addChild(node);
      x += box.width;
    }
    y -= lineGap;
  }
}

}  // namespace zaro
