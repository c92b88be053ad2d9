// The list of pictures: data/art/*.art names each one with its size and what is laid on it, layer by layer.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "pack/tables.h"

namespace zaro::pack {

struct Box {
  double x = 0, y = 0, w = 0, h = 0;
};

// `button gold 12 r=8 at=10,10,80,40`: a kind, plain words, named values.
struct Layer {
  std::string kind;
  std::vector<std::string> words;
  std::map<std::string, std::string> named;

  std::string word(size_t index, const std::string& otherwise = "") const;
  double number(const std::string& name, double otherwise) const;
  std::string text(const std::string& name, const std::string& otherwise = "") const;
  // Where the layer is drawn: the whole picture, less `in`, or the place `at` gives.
  Box box(const Box& whole) const;
};

struct Picture {
  std::string path;  // below res/
  int width = 0, height = 0;
  Box whole;  // the area that the layers fill, in this picture's pixels; a tile shows a part of it
  std::vector<Layer> layers;
  std::string from;  // file and line, for messages
};

// A line is `PATH WIDTHxHEIGHT LAYER; LAYER; ...`; paths lie below assets/ and end in .png unless they say otherwise.
// - Ranges in the path make one picture each: `star<1-3>`, `tab_<on|off>`. In the layers $ stands for the range's
//   value, and {a|b|c} for the value in the same place.
// - `map_COLUMN_ROW 2560x768/512x256` cuts a large picture into tiles, counted from the lower left.
// - A file that begins with `spare` stands back: where another file has a picture of the same path, that one counts.
// - `style NAME LAYERS` names layers that many pictures share; NAME as a layer stands for them.
// - `each TABLE.csv`: the indented lines below are made for every row of the table; $column is its value there. Without
//   ".csv" it is one of the tables that the caller gives.
// - A line that ends in \ goes on in the next.
// All .art files of the folder count as one list; styles may be used before they are named.
std::vector<Picture> readArtList(const std::string& folder, const std::map<std::string, Csv>& tables = {});

}  // namespace zaro::pack
