#include "features/angeltrial/owned_buffs.h"

#include <algorithm>
#include <cmath>

#include "engine/action.h"
#include "features/angeltrial/trial_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/tips.h"

namespace zaro {

constexpr float kStep = 92, kWidth = 116;
constexpr Vec2 kStars{-96, -46};

// A binary fraction like 0.29 is a little less than it says.
std::string BuffGroup::percent() const { return "+" + toText(int64_t(std::floor(value * 100 + 1e-6))) + "%"; }

std::vector<BuffGroup> groupBuffs(const std::vector<int>& buffs) {
  std::vector<BuffGroup> groups;
  for (int id : buffs) {
    Row buff = g_dataManager->getRow("angeltrials_buff_info", id);
    if (!buff) continue;
    auto same =
        std::ranges::find_if(groups, [&](auto& group) { return group.vo.integer("effect") == buff.integer("effect"); });
    if (same == groups.end()) same = groups.insert(groups.end(), {buff});
    same->value += buff.number("effect_value");
  }
  return groups;
}

static std::string iconOf(const Row& buff) {
  return g_load_ui + "angelTrainBuff/angelTrainBuffIcon/" + buff.text("icon") + ".png";
}

static Ref<Node> createTip(const BuffGroup& group) {
  return make<TipText>(
      group.vo.text("name") + "\n" + group.vo.text("desc2") + "\n" + group.percent() + group.vo.text("desc3"), 300, 22);
}

void AngelTrainWishShowPanel::ctor() {
  plate_ = add_img(g_load_ui + "angelTrainShowStarBg.png", "", kStars.x, kStars.y, this);
  star_ = add_img(g_load_ui + "hero_train_progress_star.png", "", 30, plate_->height() / 2, plate_.get());
  stars_ =
      add_txt(28, "", 58, plate_->height() / 2, plate_.get(), {.anchor = {0, 0.5f}, .maxWidth = plate_->width() - 70});
  badge_ = add_img(g_load_ui + "angelTrainShowStarBg1.png", "btn_trial_stars", kStars.x - 26, kStars.y - 14, this);
  badge_->setScale(0.1f);
  badge_->setVisible(false);
  badgeStars_ = add_txt(38, "", 80, badge_->height() / 2, badge_.get(),
                        {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD, .maxWidth = badge_->width() - 96});
  setStarNum(0);
  list_ = make<MMNode>();
  list_->setPosition(-kWidth / 2 - 14, -88);
  addChild(list_);
  fold_ = add_btn(g_load_ui + "angelTrainSceneWishBtn.png", "btn_trial_buffs", -208, -46, this);
  fold_->setScale(0.62f);
  fold_->setOnClickHandlerWithSound([this] { showBuffHdr(); });
  setBuff();
  addEventListener(TRIAL_BUFFS_TOLD, this, &AngelTrainWishShowPanel::setBuff);
}

void AngelTrainWishShowPanel::setStarNum(int stars, bool animated) {
  for (auto& label : {stars_, badgeStars_}) label->setText("x " + toText(stars));
  if (!animated) return;
  for (Node* node : {static_cast<Node*>(stars_.get()), star_.get()})
    node->runAction(act::sequence({act::scaleTo(0.1f, 1.4f), act::scaleTo(0.1f, 1)}));
}

void AngelTrainWishShowPanel::setBuff() {
  if (flying_) return;
  list_->removeAllChildren();
  auto& owned = g_angelTrain->buffs->angeltrialsbuffs();
  auto groups = groupBuffs({owned.begin(), owned.end()});
  float height = groups.empty() ? 120 : kStep * float(groups.size()) + 34;
  auto ground = createScale9Sprite(g_load_ui + "angelTrainBuffBg.png", {40, 40, 40, 40}, {kWidth, height}, {0.5f, 1});
  list_->addChild(ground);
  if (groups.empty()) {
    ground->addChild(createMMLabel(getTxt("c00013"), 20, {kWidth / 2, height / 2},
                                   {.dimensions = {kWidth - 28, 0}, .hAlign = HAlign::Center, .color = C3_GRAY}));
  }
  float y = 68;  // the first kind lies lowest, new ones come on top
  for (auto& group : groups) {
    auto icon = createSprite(iconOf(group.vo), kWidth / 2, y);
    if (icon->width() > 0) icon->setScale(64 / icon->width());
    icon->setName("trial_buff_" + group.vo.text("effect"));
    setPressTip(*icon, [group] { return createTip(group); });
    ground->addChild(icon);
    ground->addChild(createMMLabel(group.percent(), 20, {kWidth / 2, y - 38}, {.color = C3_GREEN_2}));
    y += kStep;
  }
}

void AngelTrainWishShowPanel::addNewBuffHdr(int buff, const Ref<Node>& card) {
  Row row = g_dataManager->getRow("angeltrials_buff_info", buff);
  if (!row) return;
  Vec2 from = toLocal(card->worldRect().center());
  card->removeFromParent();  // the shop closes
  card->setPosition(from);
  addChild(card, 5);
  constexpr float kWhirl = 0.3f;
  card->runAction(
      act::sequence({act::spawn({act::scaleTo(kWhirl, 0.1f), act::rotateBy(kWhirl, 720)}), act::removeSelf()}));
  Node* target = list_->childByName("trial_buff_" + row.text("effect"));
  Vec2 to = target ? toLocal(target->parent()->toWorld(target->position())) : Vec2{list_->x(), list_->y() - 58};
  auto icon = createSprite(iconOf(row), 0, 0);
  icon->setPosition(from);
  icon->setVisible(false);
  icon->runAction(act::sequence({act::delay(kWhirl), act::show(), act::moveTo(0.3f, to), act::call([this] {
                                   --flying_;
                                   setBuff();
                                 }),
                                 act::removeSelf()}));
  ++flying_;
  addChild(icon, 5);
}

void AngelTrainWishShowPanel::showBuffHdr() {
  folded_ = !folded_;
  auto turn = [](Node& part, bool away) {
    part.stopAllActions();
    if (away) part.runAction(act::sequence({act::scaleTo(0.1f, 0.1f), act::hide()}));
    else
      part.runAction(act::sequence({act::delay(0.1f), act::show(), act::ease(Ease::BackOut, act::scaleTo(0.15f, 1))}));
  };
  for (auto& part : {list_, plate_}) turn(*part, folded_);
  turn(*badge_, !folded_);
  fold_->setX(folded_ ? -264 : -208);
  fold_->setScale(folded_ ? -0.62f : 0.62f, 0.62f);
}

}  // namespace zaro
