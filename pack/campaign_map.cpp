/*
 * Reads the map file into rows of letters that grow to the right, one block per chapter, and
 * answers which letter stands where. Land lines and chapter blocks come from the same stream, and
 * a land must be told before the first chapter that uses it. Digits in a block mark stages and are
 * turned into the chapter's base letter.
 */
#include "pack/campaign_map.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>

#include "base/text.h"
#include "pack/output.h"

namespace zaro::pack {

CampaignMap::CampaignMap(const std::string& file) : text_(readFile(file)) {
  std::istringstream lines(text_);
  std::string line;
  while (std::getline(lines, line)) {
    if (line.empty() || line[0] == '#') continue;
    std::istringstream words(line);
    std::string first, word;
    words >> first;
    if (first == "chapter") {
      int chapter;
      char base;
      words >> chapter >> base;
      std::vector<std::string> block(kRows);
      for (auto& row : block) std::getline(lines, row);
      addChapter(chapter, base, block);
      continue;
    }
    Land& land = lands_[first[0]];
    order_ += first[0];
    while (words >> word) {
      if (word.starts_with("shore=")) land.shore = word.substr(6);
      else if (land.ground.empty()) land.ground = word;
      else land.things.push_back(word);
    }
  }
}

void CampaignMap::addChapter(int chapter, char base, const std::vector<std::string>& lines) {
  // Taken before the loop, because columns() measures row 0, which grows in the first round.
  const int left = columns();
  for (int row = 0; row < kRows; ++row) {
    std::string line = lines[size_t(row)];
    if (int(line.size()) != kColumns)
      throw std::runtime_error(format("map.txt, chapter %d: row %d has no %d hexes", chapter, row + 1, kColumns));
    for (int column = 0; column < kColumns; ++column) {
      char& letter = line[size_t(column)];
      if (letter >= '0' && letter <= '9') {
        // The digit 0 stands for stage 10: in chapter 2, a 3 is stored under 203 and a 0 under
        // 210, so that the keys sort in playing order.
        stages_[chapter * 100 + (letter == '0' ? 10 : letter - '0')] = middle(left + column, row);
        letter = base;
      }
      if (!lands_.contains(letter))
        throw std::runtime_error(format("map.txt, chapter %d: nothing tells what %c is", chapter, letter));
    }
    rows_[size_t(row)] += line;
  }
}

char CampaignMap::letter(int column, int row) const {
  return rows_[size_t(std::clamp(row, 0, kRows - 1))][size_t(std::clamp(column, 0, columns() - 1))];
}

}  // namespace zaro::pack
