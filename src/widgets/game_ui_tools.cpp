/*
 * Builds small nodes that a screen can place as one piece. The row and the column share one helper
 * that turns an item into a label or a picture. Each then lays out its parts in two passes, since
 * the final height is known only after the last part. CostNode stays live: it reads its amount
 * anew whenever a change of the player is announced.
 */
#include "widgets/game_ui_tools.h"

#include "base/text.h"
#include "model/role_data.h"
#include "services/number_text.h"
#include "tables/hero_quality.h"
#include "widgets/gui_creator.h"

namespace zaro {

Ref<MMNode> createHeadImg(const std::string& picture, int level) {
  constexpr float size = 120;
  auto head = make<MMNode>();
  head->setAnchor(0.5f, 0.5f);
  head->setContentSize({size, size});
  auto add = [&](const std::string& file, float width) {
    auto part = createSprite(file, size / 2, size / 2);
    // Brings any picture to the wanted width: a face 212 wide gets 106 / 212 = 0.5. One without
    // width is left as it is, since there is nothing to divide by.
    if (part->width() > 0) part->setScale(width / part->width());
    head->addChild(part);
  };
  add(picture, size - 14);
  add(g_load_ui + "group_info_headBd.png", size);
  if (level <= 0) return head;
  auto badge = createSprite(g_load_ui + "arena_group_headLvBg.png", 18, 18);
  badge->addChild(createMMLabel(toText(level), 22, {badge->width() / 2, badge->height() / 2}));
  head->addChild(badge);
  return head;
}

static Ref<Node> makeItem(const ContentItem& item, float wrap) {
  // A picture, once named, wins over the text; only a text uses wrap.
  if (item.picture.empty())
    return createMMLabel(item.text, item.fontSize, {}, {.dimensions = {wrap, 0}, .color = item.color});
  Ref<Node> picture;
  if (item.size.width > 0) picture = createScale9Sprite(item.picture, item.margins, item.size);
  else picture = createSprite(item.picture);
  picture->setScale(item.scale);
  return picture;
}

Ref<MMNode> createContentNode(const std::vector<ContentItem>& items) {
  auto line = make<MMNode>();
  float x = 0, height = 0;
  for (auto& item : items) {
    Ref<Node> part = makeItem(item, 0);
    part->setAnchor(0, 0.5f);
    part->setX(x);
    line->addChild(part);
    x += (item.width > 0 ? item.width : part->width() * item.scale) + item.gap;
    height = std::max(height, part->height() * part->scaleY());
  }
  // The middle of the line is known only now that the tallest part has been measured.
  for (auto& part : line->children()) part->setY(height / 2);
  line->setContentSize({x, height});
  return line;
}

Ref<MMNode> createContentNodeY(const std::vector<ContentItem>& items) {
  auto column = make<MMNode>();
  float y = 0, width = 0;
  for (auto& item : items) {
    Ref<Node> part = makeItem(item, item.width);
    part->setAnchor(0, 1);
    part->setY(-y);
    column->addChild(part);
    y += part->height() * part->scaleY() + item.gap;
    width = std::max(width, part->width() * part->scaleX());
  }
  // The parts hang down from 0 so far; the total lifts them until the column stands on 0. Heights
  // of 30 and 20 with a gap of 5 between them: upper edges at 0 and -35, total 55, so they end at
  // 55 and 20.
  for (auto& part : column->children()) part->setY(part->y() + y);
  column->setContentSize({width, y});
  return column;
}

void CostNode::ctor(int costType) {
  type_ = costType;
  auto box = createSprite(ClientPlayer::getCostNumBg(costType), 0, 0, {0, 0});
  addChild(box);
  // The label's place below is computed from this size, so it has to be set first.
  setContentSize(box->contentSize());
  costNumTfd_ = createMMLabel("", 22, {width() * 0.56f, height() / 2});
  addChild(costNumTfd_);
  qx_eventManager->addEventListener<FieldChanges>(INFO_CHANGE_NTF_PLAYER, this,
                                                  [this](const FieldChanges&) { refresh(); });
  refresh();
}

void CostNode::refresh() { costNumTfd_->setText(getShowNum(g_roleData->player.getAssetNum(type_))); }

std::string getHeroName(int entry, int quality) {
  std::string name = RoleData::getHeroName(entry);
  // An empty name stays empty, so that no "+3" stands alone.
  return name.empty() || marksOf(quality) <= 0 ? name : name + "+" + toText(marksOf(quality));
}

}  // namespace zaro
