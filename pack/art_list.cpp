/*
 * Reads the .art files of a folder and turns their lines into pictures, each with a size and a
 * list of layers to draw. It goes through all files twice: first for the styles, then for the
 * pictures, so a line can use a style from any file. A picture line is filled in from table rows,
 * spread over the range in its path, cut into pieces if its size asks for that, and its layers are
 * parsed with styles replaced by what they stand for. Errors come out as exceptions that name file
 * and line.
 */
#include "pack/art_list.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>
#include <tuple>

#include "base/text.h"
#include "pack/output.h"

namespace zaro::pack {
namespace fs = std::filesystem;

std::string Layer::word(size_t index, const std::string& otherwise) const {
  return index < words.size() ? words[index] : otherwise;
}

// The fallback is only for a name that isn't given; a given one is always converted.
double Layer::number(const std::string& name, double otherwise) const {
  auto it = named.find(name);
  return it == named.end() ? otherwise : toNumber(it->second);
}

std::string Layer::text(const std::string& name, const std::string& otherwise) const {
  auto it = named.find(name);
  return it == named.end() ? otherwise : it->second;
}

// "at" is relative to the corner of whole and wins over "in", which is then ignored. In a whole of
// 0,0,100,50, in=10 gives 10,10,80,30.
Box Layer::box(const Box& whole) const {
  if (auto it = named.find("at"); it != named.end()) {
    auto values = split(it->second, ",");
    if (values.size() != 4) throw std::runtime_error("at=x,y,width,height, not " + it->second);
    return {whole.x + toNumber(values[0]), whole.y + toNumber(values[1]), toNumber(values[2]), toNumber(values[3])};
  }
  double in = number("in", 0);
  return {whole.x + in, whole.y + in, whole.w - 2 * in, whole.h - 2 * in};
}

namespace {

using Values = std::vector<std::pair<std::string, std::string>>;  // longest names first

// Replaces "$name" one name after the other, which is why longer names must come first: with "id"
// before "idx", "$idx" would become the value of id and an x. An empty name replaces every "$"
// that is left.
std::string fill(std::string text, const Values& values) {
  if (text.find('$') != std::string::npos)
    for (auto& [name, value] : values) text = replaceAll(std::move(text), "$" + name, value);
  return text;
}

// Words parted by blanks; quotes hold a text together, also behind "name=".
std::vector<std::string> words(const std::string& text, char separator) {
  std::vector<std::string> found(1);
  bool quoted = false;
  for (char c : text) {
    // The quotes stay in the word. addLayers() splits twice, by ";" and then by blanks, and the
    // second time needs them as well.
    if (c == '"') quoted = !quoted;
    if (c == separator && !quoted) found.emplace_back();
    else found.back() += c;
  }
  // Drops empty words, so several blanks count as one.
  std::erase_if(found, [](auto& word) { return trim(word).empty(); });
  return found;
}

// "<1-4>" or "<a|b>" in a path.
std::vector<std::string> rangeValues(const std::string& range) {
  auto dash = range.find('-');
  // A "|" decides for a list, so its choices may contain dashes.
  if (dash == std::string::npos || range.find('|') != std::string::npos) return split(range, "|");
  std::vector<std::string> values;
  for (int64_t i = toInt(range.substr(0, dash)); i <= toInt(range.substr(dash + 1)); ++i) values.push_back(toText(i));
  return values;
}

// {a|b|c}: the choice with this index.
std::string choose(std::string text, size_t index) {
  for (size_t open; (open = text.find('{')) != std::string::npos;) {
    size_t close = text.find('}', open);
    if (close == std::string::npos) throw std::runtime_error("no } after {");
    auto choices = split(text.substr(open + 1, close - open - 1), "|");
    // An index past the end takes the last choice: {a|b} gives b for index 5. So a range needn't
    // have a choice for every value.
    text.replace(open, close - open + 1, choices[std::min(index, choices.size() - 1)]);
  }
  return text;
}

// Good for one read(), which moves the pictures out. It keeps a reference to the tables, so they
// must outlive it.
class Reader {
 public:
  Reader(std::string folder, const std::map<std::string, Csv>& tables) : folder_(std::move(folder)), tables_(tables) {}

  std::vector<Picture> read() {
    std::vector<std::string> files;
    for (auto& entry : fs::directory_iterator(folder_))
      if (entry.path().extension() == ".art") files.push_back(entry.path().filename());
    // A directory comes in no certain order. Sorting fixes the order of the pictures and which of
    // two styles with the same name stays: the later one.
    std::sort(files.begin(), files.end());
    for (auto& file : files) readLines(file, &Reader::readStyle);
    for (auto& file : files) {
      // "spare" holds from its line to the end of its own file.
      spare_ = false;
      readLines(file, &Reader::readPictures);
    }
    // A spare picture is only a stand-by: it goes if a regular one has the same path, whichever
    // file that is in.
    std::erase_if(spares_, [&](auto& spare) {
      return std::any_of(pictures_.begin(), pictures_.end(), [&](auto& picture) { return picture.path == spare.path; });
    });
    std::ranges::move(spares_, std::back_inserter(pictures_));
    return std::move(pictures_);
  }

 private:
  // Hands each line to readLine, with lines that end in a backslash joined to the next. Lines
  // beginning with "#" are skipped even between joined ones. An error names the last of the joined
  // lines.
  void readLines(const std::string& file, void (Reader::*readLine)(const std::string&)) {
    file_ = file;
    line_ = 0;
    std::string whole;
    for (auto& line : split(readFile(folder_ + "/" + file), "\n")) {
      ++line_;
      if (line.starts_with("#")) continue;
      whole += line;
      if (whole.ends_with("\\")) {
        whole.pop_back();
        continue;
      }
      try {
        (this->*readLine)(whole);
      } catch (const std::exception& error) {
        throw std::runtime_error(format("%s, line %d: %s", file_.c_str(), line_, error.what()));
      }
      whole.clear();
    }
  }

  void readStyle(const std::string& line) {
    if (!line.starts_with("style ")) return;
    auto name = words(line, ' ').at(1);
    styles_[name] = line.substr(line.find(name) + name.size());
  }

  void readPictures(const std::string& line) {
    if (trim(line).empty() || line.starts_with("style ")) return;
    if (line == "spare") {
      spare_ = true;
      return;
    }
    // "each" names a .csv file in the folder or one of the given tables, and its rows serve the
    // indented lines that follow. A line that isn't indented makes its pictures once, without a
    // row.
    if (line.starts_with("each ")) {
      std::string name = rowsFrom_ = trim(line.substr(5));
      rows_ = name.ends_with(".csv") ? parseCsv(readFile(folder_ + "/" + name)) : tables_.at(name);
    } else if (line[0] != ' ') {
      add(line, {});
    } else {
      for (auto& row : rows_.rows) {
        Values values;
        for (size_t i = 0; i < rows_.columns.size() && i < row.size(); ++i)
          values.emplace_back(rows_.columns[i], row[i]);
        // Longest names first, as fill() needs them.
        std::sort(values.begin(), values.end(), [](auto& a, auto& b) { return a.first.size() > b.first.size(); });
        // The row is passed on as well, because the text of a style is filled in later and may
        // name columns too.
        add(fill(trim(line), values), values);
      }
    }
  }

  // Takes a line apart into path, size and layers. A "<...>" in the path makes one picture line
  // for each value; the value's index picks from every {a|b}, and a bare "$" behind the range or
  // in the layers stands for the value. "a<1-2>/b$ {64x64|32x32}" gives a1/b1 with 64x64 and a2/b2
  // with 32x32.
  void add(const std::string& line, const Values& row) {
    size_t pathEnd = line.find(' '), sizeAt = line.find_first_not_of(' ', pathEnd);
    if (sizeAt == std::string::npos) throw std::runtime_error("no size");
    size_t sizeEnd = std::min(line.find(' ', sizeAt), line.size());
    std::string path = line.substr(0, pathEnd);
    std::string size = line.substr(sizeAt, sizeEnd - sizeAt);
    std::string layers = line.substr(sizeEnd);
    size_t open = path.find('<'), close = path.find('>');
    // Without a range, the first of all choices is taken.
    if (open == std::string::npos) return addOne(path, size, choose(layers, 0), row);
    auto values = rangeValues(path.substr(open + 1, close - open - 1));
    for (size_t i = 0; i < values.size(); ++i) {
      addOne(path.substr(0, open) + values[i] + fill(path.substr(close + 1), {{"", values[i]}}), choose(size, i),
             fill(choose(layers, i), {{"", values[i]}}), row);
    }
  }

  // A size may be "WIDTHxHEIGHT/WIDTHxHEIGHT": the whole and the pieces it is cut into.
  // 200x100/100x50 makes four pictures with the same layers.
  void addOne(const std::string& path, const std::string& size, const std::string& layers, const Values& row) {
    Picture picture;
    picture.path = "assets/" + path + (fs::path(path).has_extension() ? "" : ".png");
    auto sides = [](const std::string& text) {
      auto parts = split(text, "x");
      if (parts.size() != 2) throw std::runtime_error("a size is WIDTHxHEIGHT, not " + text);
      return std::pair(int(toInt(parts[0])), int(toInt(parts[1])));
    };
    auto [width, height] = sides(size.substr(0, size.find('/')));
    picture.from = format("%s, line %d", file_.c_str(), line_) + (row.empty() ? "" : " with a row of " + rowsFrom_);
    addLayers(picture, layers, row);
    auto cut = size.find('/');
    std::tie(picture.width, picture.height) =
        cut == std::string::npos ? std::pair(width, height) : sides(size.substr(cut + 1));
    // Keeps the pattern, since picture.path is overwritten for every piece.
    std::string name = picture.path;
    for (int x = 0; x < width; x += picture.width) {
      for (int y = 0; y < height; y += picture.height) {
        // The whole is moved back by the piece's place, so each piece shows its own part of one
        // drawing.
        picture.whole = {double(-x), double(-y), double(width), double(height)};
        // Columns count up from 1 with x, but rows count down as y grows: with height 100 and
        // pieces of 50, y = 0 is row 2 and y = 50 is row 1.
        picture.path = replaceAll(replaceAll(name, "COLUMN", toText(x / picture.width + 1)), "ROW",
                                  toText((height - y) / picture.height));
        (spare_ ? spares_ : pictures_).push_back(picture);
      }
    }
  }

  // Appends the layers in the order they are written. A first word that names a style is replaced
  // by the style's text, which is parsed the same way and may use further styles; any other first
  // word is the layer's kind.
  void addLayers(Picture& picture, const std::string& layers, const Values& row) {
    for (auto& text : words(layers, ';')) {
      auto parts = words(text, ' ');
      if (auto style = styles_.find(parts[0]); style != styles_.end()) {
        // What follows a style's name stands for $1, $2, ... in it.
        Values arguments = row;
        for (size_t i = 1; i < parts.size(); ++i) arguments.emplace_back(toText(i), parts[i]);
        addLayers(picture, fill(style->second, arguments), row);
        continue;
      }
      Layer layer;
      layer.kind = parts[0];
      for (size_t i = 1; i < parts.size(); ++i) {
        std::string part = replaceAll(parts[i], "\"", "");
        // A word that begins with a quote is plain text even if it contains "=", while text="a b"
        // is a named value. The test looks at the word before its quotes were removed.
        auto equals = parts[i][0] == '"' ? std::string::npos : part.find('=');
        if (equals == std::string::npos) layer.words.push_back(part);
        else layer.named[part.substr(0, equals)] = part.substr(equals + 1);
      }
      picture.layers.push_back(std::move(layer));
    }
  }

  std::string folder_, file_;
  int line_ = 0;
  const std::map<std::string, Csv>& tables_;
  std::map<std::string, std::string> styles_;
  Csv rows_;
  std::string rowsFrom_;
  bool spare_ = false;
  std::vector<Picture> pictures_, spares_;
};

}  // namespace

std::vector<Picture> readArtList(const std::string& folder, const std::map<std::string, Csv>& tables) {
  return Reader(folder, tables).read();
}

}  // namespace zaro::pack
