// The campaign's map as data/world/map.txt draws it: hexes seen from above, a block of them for each chapter. It tells
// what the ground looks like and where the stages stand.
#pragma once
#include <map>
#include <string>
#include <vector>

namespace zaro::pack {

class CampaignMap {
 public:
  // Hexes as the art has them, 72 high; columns are 54 apart, odd ones stand half a hex lower.
  static constexpr int kColumns = 16, kRows = 8, kStep = 54, kHigh = 72, kTopRow = 18;
  static constexpr int kChapterWidth = 1280, kHeight = 768;  // of the map in the game
  static constexpr double kScale = double(kChapterWidth) / (kColumns * kStep);

  // A kind of land: a letter of the file.
  struct Land {
    std::string ground, shore;        // pictures of hexes; the shore runs around it
    std::vector<std::string> things;  // one of them stands on every hex
  };
  struct Point {
    double x = 0, y = 0;
  };

  explicit CampaignMap(const std::string& file);

  const std::string& text() const { return text_; }
  int columns() const { return int(rows_[0].size()); }
  char letter(int column, int row) const;  // beyond the edges the land goes on
  const Land& land(char letter) const { return lands_.at(letter); }
  const std::string& grounds() const { return order_; }  // letters of all lands, as they lie on each other
  static Point middle(int column, int row) {
    return {column * kStep + kStep / 2.0, row * kHigh + kTopRow + (column & 1) * kHigh / 2.0};
  }

  // Where a stage stands, as middle() tells places.
  Point stage(int chapter, int idx) const { return stages_.at(chapter * 100 + idx); }
  const std::map<int, Point>& stages() const { return stages_; }  // in playing order

 private:
  void addChapter(int chapter, char base, const std::vector<std::string>& lines);

  std::string text_, order_;
  std::map<char, Land> lands_;
  std::vector<std::string> rows_{kRows};
  std::map<int, Point> stages_;  // by 100 x chapter + number
};

}  // namespace zaro::pack
