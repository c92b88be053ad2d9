/*
 * Builds the panels that explain rewards, heroes, skills and plain text, and shows one at a time.
 * A panel's ctor adds its labels from the lower edge upwards and calls initBg last, when the
 * height is known. The finished panel goes to showTipAt, which looks for room around the target,
 * and on to showTip, which clamps it to the scene and wraps it in a ground that catches the next
 * touch. The manager remembers panel and ground in tip_ and ground_, and hideTip clears both
 * before another tip appears.
 */
#include "widgets/tips.h"

#include "base/text.h"
#include "engine/button.h"
#include "engine/touch.h"
#include "model/attr_manager.h"
#include "model/reward_name.h"
#include "model/role_data.h"
#include "qx/keypad_handler.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "tables/hero_quality.h"
#include "tables/row_kinds.h"
#include "widgets/gui_creator.h"
#include "widgets/portrait.h"

namespace zaro {

static TipsManager manager;
TipsManager* const g_tipsManager = &manager;

// The panel is built anew at every touch-down, so it tells what holds at that moment. Moves change
// nothing, and the end of the touch, however it comes, hides the tip. The handler holds the node
// by plain pointer and must not outlive it.
void setPressTip(Node& node, std::function<Ref<Node>()> panel) {
  auto follow = [at = &node, panel = std::move(panel)](TouchPhase phase, Vec2) {
    if (phase == TouchPhase::Moved) return true;
    if (phase != TouchPhase::Began) g_tipsManager->hideTip();
    else if (Ref<Node> tip = panel()) g_tipsManager->showTipAt(tip, at->worldRect(), at);
    return phase == TouchPhase::Began;
  };
  if (auto* button = dynamic_cast<Button*>(&node)) return button->onTouch(follow);
  node.setTouchHandler(follow);
}

// Removing the ground takes the tip along, since the tip is its child. Without a tip on show this
// does nothing, so showTip can call it first without asking.
void TipsManager::hideTip() {
  if (Node* ground = ground_.get()) ground->removeFromParent();
  ground_ = {};
  tip_ = {};
}

// The tips' own layer, or the one that the node is on if that lies in front.
static Node& layerOver(const Node* node) {
  // Climbs from the node to its ancestor among the drag layer's siblings, then sees which of the
  // two comes first in the child list. With children A, drag, B, a node on A gives drag and a node
  // on B gives B. A null node, or one outside this parent, ends as null and gives the drag layer.
  Node* usual = g_LayerManager->dragLayer.get();
  while (node && node->parent() != usual->parent()) node = node->parent();
  for (auto& layer : usual->parent()->children()) {
    if (layer.get() == node) return *usual;
    if (layer.get() == usual) break;
  }
  return node ? *const_cast<Node*>(node) : *usual;
}

// x and y are in the layer's coordinates. The ground has to be added before the function ends,
// because ground_ and tip_ are weak: the layer owns the ground, and the ground owns the tip.
void TipsManager::showTip(const Ref<Node>& tip, float x, float y, const Node* over) {
  hideTip();
  Size scene{g_gameManager->sceneWidth, g_gameManager->sceneHeight};
  float width = tip->width() * tip->scaleX(), height = tip->height() * tip->scaleY();
  tip->setAnchor(0, 0);
  // The upper limit is applied first and 0 last. In a scene 1000 wide, a tip 200 wide asked for at
  // 900 lands at 800, while one wider than the scene starts at 0 and runs out on the right.
  tip->setPosition(std::max(0.f, std::min(x, scene.width - width)), std::max(0.f, std::min(y, scene.height - height)));
  auto ground = make<MMNode>();  // takes the next touch anywhere
  ground->setPosition(g_gameManager->getLeftBottomPos());
  ground->setContentSize(g_gameManager->winSize);
  ground->setTouchHandler([this](TouchPhase phase, Vec2) {
    // The first phase after Began hides the tip, a move included.
    if (phase != TouchPhase::Began) hideTip();
    return true;
  });
  TouchDispatcher::setCovering(*ground, false);
  onBackKey(ground.get(), [this] {
    hideTip();
    return true;
  });
  // The tip becomes a child of the ground, so the ground's own offset is taken off: with the
  // ground at -50, a tip meant for 100 gets 150.
  tip->setPosition(tip->position() - ground->position());
  ground->addChild(tip);
  layerOver(over).addChild(ground, LayerDepth::Tip);
  ground_ = ground.get();
  tip_ = tip;
}

// Takes the place in world coordinates and works in the drag layer's. In a scene 960 by 640, a
// place from (400, 300) to (480, 380) puts a tip of 200 by 150 at (340, 392). One 300 high would
// end at 692, so it goes beside: 480 are free on the right and 400 on the left, which gives (492,
// 190). showTip does the final clamping.
void TipsManager::showTipAt(const Ref<Node>& tip, const Rect& place, const Node* over) {
  constexpr float gap = 12;
  Node& layer = *g_LayerManager->dragLayer;
  Vec2 low = layer.toLocal({place.x, place.y}), high = layer.toLocal({place.x + place.width, place.y + place.height});
  float x = (low.x + high.x - tip->width()) / 2, y = high.y + gap;
  if (y + tip->height() > g_gameManager->sceneHeight) {  // no room above: beside, where there is more room
    y = (low.y + high.y - tip->height()) / 2;
    x = low.x > g_gameManager->sceneWidth - high.x ? low.x - gap - tip->width() : high.x + gap;
    // A tip too wide for that leaves the finger below it.
    if (x < 0 || x + tip->width() > g_gameManager->sceneWidth) y = g_gameManager->sceneHeight - tip->height();
  }
  showTip(tip, x, y, over);
}

void TipsManager::showTextTip(const std::string& text, float x, float y, float width, float fontSize) {
  showTip(make<TipText>(text, width, fontSize), x, y);
}

// Call this once the content is laid out. Depth -1 puts the picture behind labels that are already
// there, and the content size set here is what showTip and showTipAt measure.
void Tip::initBg(float width, float height, const std::string& picture) {
  addChild(createScale9Sprite(picture.empty() ? g_load_ui + "bg/tip_bg.png" : picture, {15, 15, 15, 15},
                              {width, height}, {0, 0}),
           -1);
  setContentSize({width, height});
}

void TipText::ctor(const std::string& text, float width, float fontSize) {
  // A short text gets a narrow panel, a long one wraps at the given width. With a width of 200, a
  // text measured at 90 gets 92 and one measured at 350 gets 200.
  float needed = std::min(width, Label::measure(text, std::max(fontSize, 20.f)) + 2);
  auto label = createMMLabel(text, fontSize, {20, 16}, {.dimensions = {needed, 0}, .anchor = {0, 0}});
  addChild(label);
  initBg(label->width() + 40, label->height() + 32);
}

// What the kinds of reward without a table row of their own tell about themselves.
static std::string describeKind(int dropType) {
  struct Kind {
    int type;
    const char* text;
  };
  constexpr Kind kinds[] = {
      {COST_COIN_TYPE, "d00253"},       {COST_SPRITE_TYPE, "d00254"},         {COST_CASH_TYPE, "d00255"},
      {COST_ARENA_COIN_TYPE, "d00256"}, {COST_ANGEL_TRY_COIN_TYPE, "d00257"}, {COST_BAN_PICK_TYPE, "d00258"},
      {PLAYER_EXP_TYPE, "d00259"},      {COST_KUA_ARENA_TYPE, "d00260"},      {COST_SOCIATYSHOP_TYPE, "b00099"},
      {COST_TOP_ARENA_TYPE, "f00260"},  {COST_ATRIFACT_TYPE, "f00264"},       {GUILD_XZ_TYPE, "b00002"}};
  // A type that isn't listed gives an empty text, and TipDrop then leaves the description out.
  for (auto& kind : kinds)
    if (kind.type == dropType) return getTxt(kind.text);
  return {};
}

// An empty column and one that holds "0" both count as no text. The line break goes in just
// between two texts, so a lone second description doesn't start with an empty line.
static std::string describeItem(const Row& item) {
  std::string text;
  for (const char* column : {"description0", "description1"}) {
    if (const std::string& line = item.text(column); !line.empty() && line != "0")
      text += (text.empty() ? "" : "\n") + line;
  }
  return text;
}

// Types other than items, heroes and angels leave the row empty, which selects the texts by kind
// further down. From the lower edge up come the description, an equipment's attributes, then the
// icon with name and worth beside it; y carries the height used so far.
void TipDrop::ctor(int dropType, int id) {
  constexpr float width = 440, left = 22, icon = 84;
  Row row;
  if (dropType == ITEM_TYPE) row = g_dataManager->getItemData(id);
  if (dropType == HERO_TYPE) row = g_dataManager->getRow("npc_info", id, "entry");
  if (dropType == ANGEL_TYPE) row = g_dataManager->getRow("angel_info", id, "angel_entry");
  bool item = dropType == ITEM_TYPE && row;
  float y = 18;  // upwards from the lower edge
  auto add = [&](const std::string& text, float size, Vec2 at, Color color, Size box = {}) {
    auto label = createMMLabel(text, size, at, {.dimensions = box, .anchor = {0, 0}, .color = color});
    addChild(label);
    return label;
  };

  std::string description = !row ? describeKind(dropType) : item ? describeItem(row) : row.text("description1");
  if (!description.empty() && description != "0")
    y += add(description, 22, {left, y}, C3_WHITE2, {width - 2 * left, 0})->height() + 10;
  if (item && row.integer("tag") == ItemTag::Equipment) {  // equipment: two attributes a line
    auto lines = g_attrManager->getItemAttributes(row);
    // Rounds up to whole lines and fills them from the top. Three attributes from y 18 give a top
    // of 78: the first two stand at 48, the third at 18, and the icon follows from 86.
    float step = 30, top = y + step * float((lines.size() + 1) / 2);
    for (size_t i = 0; i < lines.size(); ++i)
      add(lines[i], 22, {left + float(i % 2) * 200, top - step * float(i / 2 + 1)}, C3_GREEN_2);
    y = top + (lines.empty() ? 0 : 8);
  }

  auto picture = make<MMDropItem>(DropRecord{dropType, id}, DropItemStyle{.tips = false});
  picture->setScale(icon / MMDropItem::kSize);
  picture->setPosition(left, y);
  addChild(picture);
  float x = left + icon + 16;
  RewardName name = row ? getitemstring(dropType, id) : RewardName{ClientPlayer::getAssetName(dropType)};
  int64_t quality = row.integer("quality");
  // Heroes and angels take their colour from the row's quality, which replaces the one that came
  // with the name.
  if (dropType == HERO_TYPE) name.color = getHeroColor(quality);
  if (dropType == ANGEL_TYPE) name.color = getQualityColor(int(quality));
  auto title = add(name.text, 24, {x, y + icon - 36}, name.color);
  title->setMaxWidth(width - x - left);
  if (item || !row) {
    float under = y + 8;
    if (row.integer("required_level") > 0)
      add(getTxt("all11001") + row.text("required_level"), 22, {x, under}, C3_WHITE);
    Ref<Node> worth;
    // The first case that fits decides what stands on the right: souls owned and needed, such as
    // "(12/30)", then the text for soul and angel stones, then the price, then the text for things
    // without one.
    int64_t needed = item ? g_roleData->getNeededSouls(id) : 0;
    if (needed > 0) {
      worth = add("(" + toText(g_roleData->getItemNum(id)) + "/" + toText(needed) + ")", 22, {}, C3_WHITE1);
    } else if (row.integer("class") == ItemClass::SoulStone || row.integer("class") == ItemClass::AngelStone) {
      worth = add(getTxt("d00030"), 22, {}, C3_RED);
    } else if (row.integer("price") > 0) {
      worth = make<ResIconNum>(COST_COIN_TYPE, row.integer("price"), 22.f);
      addChild(worth);
    } else {
      worth = add(getTxt("all11002"), 20, {}, C3_RED);
    }
    // Set last because the width is known just now. Something 60 wide goes to 440 - 22 - 60 = 358
    // and so ends at the right margin.
    worth->setPosition(width - left - worth->width(), under);
  }
  initBg(width, y + icon + 18);
}

void explainDrop(const DropRecord& drop, const Node& cell) {
  g_tipsManager->showTipAt(make<TipDrop>(drop.drop_type, drop.item_id), cell.worldRect(), &cell);
}

// An unknown entry leaves the panel without children or background. descIndex is appended to the
// column's name, so 2 reads "description2".
void TipHero::ctor(int npcEntry, int descIndex) {
  constexpr float width = 400, left = 20, side = 105;
  Row row = g_dataManager->getRow("npc_info", npcEntry, "entry");
  if (!row) return;
  auto description = createMMLabel(row.text("description" + toText(descIndex)), 22, {left, 16},
                                   {.dimensions = {width - 2 * left, 0}, .anchor = {0, 0}});
  addChild(description);
  float y = 16 + description->height() + 12;
  auto portrait = make<MMHeroItem>(HeroFace::npc(npcEntry));
  portrait->setScale(side / MMPortrait::kSize);
  // The portrait is placed by its centre, unlike the labels, hence the half side added both ways.
  portrait->setPosition(left + side / 2, y + side / 2);
  addChild(portrait);

  int64_t quality = row.integer("quality"), job = row.integer("vocation_id");
  std::string name = row.text("name") + (marksOf(quality) > 0 ? "+" + toText(marksOf(quality)) : "");
  float x = left + side + 16;
  addChild(createMMLabel(name, 28, {x, y + 70},
                         {.anchor = {0, 0.5f}, .color = getHeroColor(quality), .maxWidth = width - x - left}));
  addChild(createMMLabel(getTxt(job == VOCATION_FS   ? "all01002"
                                : job == VOCATION_SS ? "all01003"
                                                     : "all01001"),
                         24, {x, y + 30},
                         {.anchor = {0, 0.5f},
                          .color = job == VOCATION_FS   ? C3_BLUE
                                   : job == VOCATION_SS ? C3_GREEN
                                                        : C3_ORANGE}));
  initBg(width, y + side + 16);
}

// Texts are stacked upwards, so the calls run in the reverse of reading order: the name comes last
// and stands on top. An unknown entry leaves the panel empty.
void RoleUISkillTipsPanel::ctor(int spellEntry) {
  constexpr float width = 380;
  Row spell = g_dataManager->getRow("spell_info", spellEntry, "entry");
  if (!spell) return;
  float y = 16;
  auto tell = [&](const std::string& text, Color color) {
    // Skipped before y moves, so a missing description leaves no gap.
    if (text.empty() || text == "0") return;
    auto label = createMMLabel(text, 22, {20, y}, {.dimensions = {width - 40, 0}, .anchor = {0, 0}, .color = color});
    addChild(label);
    y += label->height() + 10;
  };
  tell(spell.text("description3"), C3_ORANGE);
  tell(spell.text("description2"), C3_ORANGE);
  tell(spell.text("description1"), C3_WHITE);
  tell(spell.text("name"), C3_YELLOW_GOLD);
  initBg(width, y + 4);
}

}  // namespace zaro
