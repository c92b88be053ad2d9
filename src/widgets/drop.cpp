/*
 * Turns protobuf drops or table rows into DropRecords and shows them as single icons, as a row of
 * icons or as a line of small amounts. The drop type decides which picture and which quality frame
 * an icon gets. MMDropGroup passes each record through shownDrop first, so heroes and angels can
 * appear as stones there; MMDropItem and MMRewardPanelRender show a record just as it is given.
 */
#include "widgets/drop.h"

#include "base/text.h"
#include "model/client_player.h"
#include "proto/drop.pb.h"
#include "services/data_manager.h"
#include "services/game_data.h"
#include "services/number_text.h"
#include "widgets/gui_creator.h"
#include "widgets/tips.h"

namespace zaro {

static DropRecord recordOf(const proto::Drop& drop) {
  return {drop.category(), drop.refer(), drop.amount(), drop.extra_type() == proto::Drop::TURNED};
}

DropList::DropList(const google::protobuf::RepeatedPtrField<proto::Drop>& drops) {
  for (auto& drop : drops) push_back(recordOf(drop));
}

DropList::DropList(const std::vector<proto::Drop>& drops) {
  for (auto& drop : drops) push_back(recordOf(drop));
}

// Table rows carry no turned mark, so a hero from here stays a hero in shownDrop.
DropList::DropList(int dropId) {
  for (auto& row : g_dataManager->getDropBaseAry(dropId))
    push_back({int(row.integer("drop_type")), int(row.integer("item_id")), row.integer("amount")});
}

// A record comes back unchanged unless it is an angel or a turned hero whose row names a stone
// item. Otherwise the star of the row picks the variable that holds the number of stones.
DropRecord shownDrop(const DropRecord& drop) {
  bool hero = drop.drop_type == HERO_TYPE && drop.turned;
  if (!hero && drop.drop_type != ANGEL_TYPE) return drop;
  Row row = hero ? g_dataManager->getRow("hero_info", drop.item_id, "entry")
                 : g_dataManager->getRow("angel_info", drop.item_id, "angel_entry");
  int stone = row ? int(row.integer(hero ? "item" : "activation_item")) : 0;
  if (!stone) return drop;
  std::string star = row.text("star");
  int64_t amount = g_dataManager->getVariableInt((hero ? "HERO_DISCOUNT_STAR_" : "ANGEL_DISCOUNT_STAR_") + star);
  // The stones replace the record's own amount, and a variable of 0 or less still shows one stone.
  return {ITEM_TYPE, stone, std::max<int64_t>(amount, 1)};
}

std::string dropPicture(const DropRecord& drop) {
  switch (drop.drop_type) {
    case HERO_TYPE: return g_load_assets + "img/hero/head/" + toText(drop.item_id) + ".png";
    case ANGEL_TYPE:
      return g_load_assets + "img/angel/head/" +
             g_dataManager->getRow("angel_info", drop.item_id, "angel_entry").text("icon") + ".png";
    case ITEM_TYPE: return getItemCoinPath(g_dataManager->getItemData(drop.item_id).text("icon"));
    default: return getItemCoinPath(toText(drop.drop_type));
  }
}

int dropQuality(const DropRecord& drop) {
  switch (drop.drop_type) {
    case HERO_TYPE: return 5;
    case ANGEL_TYPE: return int(g_dataManager->getRow("angel_info", drop.item_id, "angel_entry").integer("quality"));
    case ITEM_TYPE: return int(g_dataManager->getItemData(drop.item_id).integer("quality"));
    case COST_COIN_TYPE:
    case PLAYER_EXP_TYPE:
    case HERO_EXP_TYPE:
    case ANGEL_EXP_TYPE: return 1;
    default: return 3;
  }
}

void MMDropItem::ctor(const DropRecord& drop, const DropItemStyle& style) {
  setContentSize({kSize, kSize});
  style_ = style;
  numTfd_ =
      createMMLabel("", 24, {kSize - 9, 20}, {.anchor = {1, 0.5f}, .color = C3_YELLOW_GOLD, .maxWidth = kSize - 16});
  // With type 0 the label exists but is not attached yet, so setNum can be called before
  // updateData.
  if (drop.drop_type) updateData(drop);
}

void MMDropItem::updateData(const DropRecord& drop) {
  data_ = drop;
  // This takes the label off too; numTfd_ keeps it alive until it is added again below.
  removeAllChildren();
  icon_ = make<MMNode>();
  icon_->setContentSize(contentSize());
  addChild(icon_);
  Vec2 middle{kSize / 2, kSize / 2};
  // The quality becomes part of a file name, so it is held to the frames 1 to 6.
  std::string quality = toText(std::clamp(dropQuality(drop), 1, 6));
  // The frame comes second and so lies over the picture, which is 10 narrower (99 in 109) to stay
  // inside it.
  for (auto& [picture, size] :
       {std::pair{dropPicture(drop), kSize - 10}, {g_load_ui + "border/itemBd" + quality + ".png", kSize}}) {
    auto part = createSprite(picture, middle.x, middle.y);
    // A picture without width would make this a division by zero.
    if (part->width() > 0) part->setScale(size / part->width());
    icon_->addChild(part);
  }
  addChild(numTfd_, 1);
  setNum(drop.amount);
  if (style_.click) {
    auto button = createTransparentButton(middle.x, middle.y, kSize, kSize);
    button->setOnClickHandlerWithSound(style_.click);
    button->setCoolTime(2);
    addChild(button, 2);
    // The button covers the whole icon, so the tip has to hang on it rather than on the item. The
    // tip reads data_ when it is made, not now.
    if (style_.tips) setPressTip(*button, [this] { return make<TipDrop>(data_.drop_type, data_.item_id); });
  } else if (style_.tips) {
    setPressTip(*this, [this] { return make<TipDrop>(data_.drop_type, data_.item_id); });
  }
}

// Amounts of 1 and less leave the label blank unless showOne is set.
void MMDropItem::setNum(int64_t amount) { numTfd_->setText(amount > 1 || style_.showOne ? getShowNum(amount) : ""); }

void MMDropItem::hideNum() { numTfd_->setVisible(false); }
void MMDropItem::dark(bool dark) { setColor(dark ? C3_DARK : C3_BRIGHT); }

void MMDropGroup::ctor(const DropList& drops, const DropGroupStyle& style) {
  float step = style.spacing * style.scale, side = MMDropItem::kSize * style.scale;
  for (auto& drop : drops) {
    auto cell = make<MMDropItem>(shownDrop(drop), DropItemStyle{.showOne = style.showOne});
    cell->setScale(style.scale);
    cell->setPosition(step * float(cells_.size()), 0);
    cells_.push_back(cell);
    addChild(cell);
  }
  setAnchor(style.toLeft ? 0 : 0.5f, 0.5f);
  // The width runs from the first cell's left edge to the last one's right edge: three drops at
  // the default style give 116 * 2 + 109 = 341. No drops give 0.
  setContentSize({cells_.empty() ? 0 : step * float(cells_.size() - 1) + side, side});
}

void MMDropGroup::dark(bool dark) { setColor(dark ? C3_DARK : C3_BRIGHT); }

void MMRewardPanelRender::ctor(const DropList& drops, const RewardRowStyle& style) {
  float x = 0, height = std::max(style.iconHeight, style.fontSize * 1.4f);
  for (auto& drop : drops) {
    bool asset = ClientPlayer::checkTypeIsAsset(drop.drop_type);
    Ref<Node> icon;
    // Currencies use their plain icon. Other things get an item icon whose record keeps the
    // default amount 1, so the icon has no number of its own beside the text.
    if (asset) icon = createSprite(ClientPlayer::getCostIcon(drop.drop_type));
    else icon = make<MMDropItem>(DropRecord{drop.drop_type, drop.item_id});
    icon->setAnchor(0, 0.5f);
    if (icon->height() > 0) icon->setScale(style.iconHeight / icon->height());
    icon->setPosition(x, height / 2);
    addChild(icon);
    x += icon->width() * icon->scale() + 5;
    auto amount = createMMLabel((asset ? "" : "x") + getShowNum(drop.amount), style.fontSize, {x, height / 2},
                                {.anchor = {0, 0.5f}});
    addChild(amount);
    // The chosen width is a least width: shorter amounts are padded to it, so that several lines
    // can align, and longer ones push the rest to the right.
    float width = !asset ? style.itemWidth : drop.drop_type == COST_COIN_TYPE ? style.coinWidth : style.otherWidth;
    x += std::max(width, amount->width()) + style.gap;
  }
  // The gap after the last entry is taken off again; without entries that would be negative, hence
  // the 0.
  setContentSize({std::max(0.f, x - style.gap), height});
  setAnchor(0, 0.5f);
}

}  // namespace zaro
