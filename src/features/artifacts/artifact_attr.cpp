/*
 * Builds two blocks of text, each kAttrWidth wide with a gold title at the top: attributes in two
 * columns, and set effects as wrapped lines. Both fix their own height before they place anything,
 * since positions are counted down from the top edge. The attribute block keeps its values
 * together with marks that start hidden, so a later preview can compare against them without
 * building the block again.
 */
#include "features/artifacts/artifact_attr.h"

#include "services/language_manager.h"
#include "tables/growth.h"
#include "widgets/growth_bar.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr float kTitle = 46, kLine = 34;
constexpr Color kClosed{146, 156, 178};

// Reads block.height(), so the block must have its content size before this is called.
static void addTitle(Node& block, const char* key) {
  auto bar = createScale9Sprite(g_load_ui + "titlebar.png", {60, 0, 60, 0}, {300, 62});
  bar->setScale(0.7f);
  bar->setPosition(kAttrWidth / 2, block.height() - kTitle / 2);
  block.addChild(bar);
  add_txt(24, getTxt(key), kAttrWidth / 2, block.height() - kTitle / 2, &block, {.color = C3_GOLD});
}

void ArtifactBaseAttr::ctor(const std::vector<ArtifactAttr>& attributes) {
  // Adding 1 before halving rounds up: 5 attributes take 3 lines, which gives 46 + 3 * 34 + 8 =
  // 156.
  setContentSize({kAttrWidth, kTitle + kLine * float((attributes.size() + 1) / 2) + 8});
  addTitle(*this, "f00268");
  for (size_t i = 0; i < attributes.size(); ++i) {
    auto& attr = attributes[i];
    float x = i % 2 ? kAttrWidth / 2 + 4 : 4, y = height() - kTitle - kLine * (float(i / 2) + 0.5f);
    // A nonzero active is the advance that opens the attribute, and it is shown in place of the
    // value.
    bool open = attr.active == 0;
    auto name = add_txt(21, attr.name() + " ", x, y, this, {.anchor = {0, 0.5f}, .color = open ? C3_WHITE2 : kClosed});
    std::string value = open ? toText(attr.attr_value) : "+" + toText(attr.active) + getTxt("f00287");
    auto number =
        add_txt(21, value, x + name->width() + 2, y, this, {.anchor = {0, 0.5f}, .color = open ? C3_WHITE : kClosed});
    // The mark may use only what is left of its own column. In the left one, which starts at 4, it
    // has to end at 199, where the right column starts.
    float after = number->x() + number->width() + 4;
    auto mark = add_txt(20, "", after, y, this,
                        {.anchor = {0, 0.5f}, .color = C3_GREEN, .maxWidth = x + kAttrWidth / 2 - after});
    mark->setVisible(false);
    lines_.push_back({attr, mark});
  }
}

// Closed attributes count as 0, and with entry 0 all of them do, so the result is then 0. The
// power is the weighted sum of whole values, not of gains: with 120 now and 150 in the preview the
// mark says +30, but 150 goes into the sum.
double ArtifactBaseAttr::updatePreView(int entry, int level) {
  double power = 0;
  for (auto& line : lines_) {
    int64_t value = entry && !line.attr.active ? ArtifactDataHelp::getAttribute(entry, line.attr.attr_type, level) : 0;
    int64_t more = value - line.attr.attr_value;
    line.mark->setText("+" + toText(more));
    promise(*line.mark, more > 0);
    power += double(value) * attributeWeight(line.attr.attr_type);
  }
  return power;
}

void AtrifactShowAttrPanel::ctor(const std::vector<ArtifactSet>& sets) {
  std::vector<Ref<MMLabel>> lines;
  auto add = [&](const std::string& text, float size, Color color) {
    lines.push_back(
        createMMLabel(text, size, {}, {.dimensions = {kAttrWidth - 16, 0}, .anchor = {0, 1}, .color = color}));
  };
  for (auto& set : sets) {
    auto percent = ArtifactDataHelp::getPrecentByAdvance(set.advance);
    std::string name = set.name;
    if (set.equiped) name += "+" + toText(set.advance);
    if (set.equiped && percent.curNum) name += "  " + format(getTxt("f00269").c_str(), int(percent.curNum));
    add(name, 22, getQualityColor(set.quality));
    for (auto& tier : set.des) add(tier.desc, 20, tier.active ? C3_WHITE : kClosed);
    if (set.equiped && percent.nextAdv)
      add(format(getTxt("f00270").c_str(), int(percent.nextAdv), int(percent.nextNum)), 20, C3_WHITE2);
  }
  // The labels come first because a wrapped text has a height only once it is made. The gap of 4
  // has to be the same here and in the loop that places them.
  float height = kTitle + 8;
  for (auto& line : lines) height += line->height() + 4;
  setContentSize({kAttrWidth, height});
  addTitle(*this, "f00271");
  float y = height - kTitle;
  for (auto& line : lines) {
    line->setPosition(8, y);
    addChild(line);
    y -= line->height() + 4;
  }
}

}  // namespace zaro
