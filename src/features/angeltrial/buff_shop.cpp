#include "features/angeltrial/buff_shop.h"

#include <algorithm>
#include <cmath>

#include "engine/action.h"
#include "features/angeltrial/trial_hero_picker.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"

namespace zaro {

constexpr Size kCard{300, 400};

static bool isToAllBuff(const Row& buff) {
  int64_t effect = buff.integer("effect");
  return effect >= BlessingEffect::Attack && effect <= BlessingEffect::MagicDefence;
}

void AngelTrainSceneBuyBuffPanel::ctor(const proto::TrialShop& shop, Taken taken) {
  FloorPanel::ctor("d00068");
  taken_ = std::move(taken);
  add_txt(24, getTxt("d00069"), 0, 244, this, {.color = C3_WHITE2});
  auto caption = add_txt(26, getTxt("d00070"), -120, -262, this);
  add_img(g_load_ui + "star_big.png", "", caption->x() + caption->width() / 2 + 28, -262, this);
  stars_ = add_txt(30, "", caption->x() + caption->width() / 2 + 58, -262, this,
                   {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
  leave_ = add_btn(g_load_ui + "common_big2.png", "btn_trial_leave", 270, -262, this, getTxt("c00222"));
  leave_->setOnClickHandlerWithSound([this] { leave(); });
  for (int i = 0; i < shop.angeltrialsbuffs_size(); ++i) {
    cards_.push_back({.buff = g_dataManager->getRow("angeltrials_buff_info", shop.angeltrialsbuffs(i)),
                      .sold = i < shop.sold_size() && shop.sold(i)});
  }
  for (size_t i = 0; i < cards_.size(); ++i) {
    if (!cards_[i].buff) continue;
    auto button = createCard(i);
    button->setScale(0);
    float x = 350 * (float(i) - float(cards_.size() - 1) / 2);
    // They whirl in one after the other.
    button->runAction(
        act::sequence({act::delay(0.3f * float(i)),
                       act::spawn({act::moveTo(0.3f, {x, -10}), act::scaleTo(0.3f, 1), act::rotateTo(0.3f, 1800)}),
                       act::call([button = button.get()] { button->setRotation(0); })}));
  }
  updateStars();
  addEventListener(TRIAL_TOLD, this, &AngelTrainSceneBuyBuffPanel::updateStars);
}

Ref<MMSButton> AngelTrainSceneBuyBuffPanel::createCard(size_t index) {
  Card& card = cards_[index];
  float x = kCard.width / 2;
  card.button =
      createButton(g_load_ui + "angel_train_scene_buffBg.png", "", {0, -10}, "trial_buff_card_" + toText(index));
  card.button->setMargins({50, 50, 50, 50});
  card.button->setContentSize(kCard);
  card.button->setPressScale(1.03f);
  addChild(card.button);
  auto add = [&](const Ref<Node>& node) { card.button->addChild(node); };
  add(createMMLabel(card.buff.text("name"), 36, {x, 358}, {.color = C3_YELLOW_GOLD}));
  auto picture = createSprite(g_load_ui + "angelTrainBuff/" + card.buff.text("icon") + ".png", x, 250);
  if (picture->width() > 0) picture->setScale(150 / picture->width());
  add(picture);
  add(createSprite(g_load_ui + "star_big.png", x - 26, 146));
  card.price = createMMLabel(card.buff.text("cost_star"), 30, {x + 2, 146}, {.anchor = {0, 0.5f}});
  add(card.price);
  add(createMMLabel(card.buff.text("desc"), 22, {x, 92},
                    {.dimensions = {kCard.width - 50, 0}, .hAlign = HAlign::Center}));
  double percent = std::round(card.buff.number("effect_value") * 10000) / 100;
  add(createMMLabel("+" + toText(percent) + "%", 26, {x, 38}, {.color = C3_GREEN}));
  card.button->setOnClickHandlerWithSound([this, index] { onCard(index); });
  if (card.sold) markSold(card);
  return card.button;
}

void AngelTrainSceneBuyBuffPanel::markSold(Card& card) {
  card.button->setEnabled(false);
  card.button->addChild(createSprite(g_load_ui + "img/img_hadSold.png", kCard.width / 2, kCard.height / 2));
}

void AngelTrainSceneBuyBuffPanel::update(const proto::TrialShop& shop) {
  for (size_t i = 0; i < cards_.size() && int(i) < shop.sold_size(); ++i)
    if (shop.sold(int(i))) onSold(cards_[i]);
  updateStars();
}

void AngelTrainSceneBuyBuffPanel::onSold(Card& card) {
  if (!card.button || card.sold) return;
  card.sold = card.bought = true;
  markSold(card);
}

void AngelTrainSceneBuyBuffPanel::updateStars() {
  int stars = g_angelTrain->state->stars();
  stars_->setText(toText(stars));
  for (auto& card : cards_)
    if (card.price) card.price->setColor(card.buff.integer("cost_star") <= stars ? C3_WHITE1 : C3_RED);
}

bool AngelTrainSceneBuyBuffPanel::isBuyAll() const {
  return std::ranges::none_of(cards_, [](auto& card) {
    return card.buff && !card.sold && card.buff.integer("cost_star") <= g_angelTrain->state->stars();
  });
}

void AngelTrainSceneBuyBuffPanel::onCard(size_t index) {
  Card& card = cards_[index];
  if (card.buff.integer("cost_star") > g_angelTrain->state->stars())
    return g_alertManager->floatMsg(getTxt("c00017"), C3_YELLOW);
  if (isToAllBuff(card.buff)) return buy(index, *card.button, 0, {});
  auto& units = g_angelTrain->myHeroLeftUnits;
  if (units) return pickHero(index);
  units.ask([panel = Weak<AngelTrainSceneBuyBuffPanel>(this), index] {
    if (panel && panel->isRunning()) panel->pickHero(index);
  });
}

void AngelTrainSceneBuyBuffPanel::pickHero(size_t index) {
  auto picker = make<AngelTrainBuffBuyUseSelectPanel>(int(cards_[index].buff.integer("effect")));
  picker->onPicked([this, index, picker = picker.get()](int hero, MMSButton& button) {
    buy(index, button, hero,
        [picker = Weak<AngelTrainBuffBuyUseSelectPanel>(picker)](const proto::AngeltrialsBuyBuffRes& reply) {
          if (!picker) return;
          if (reply.has_unit()) picker->setBuyEffectHdr(reply.unit());
          else picker->close();
        });
  });
  title_->setVisible(false);  // it would stand out above the list
  picker->onClosed([this] { title_->setVisible(true); });
  picker->show(*this);
  picker->setPosition(0, 0);
}

void AngelTrainSceneBuyBuffPanel::buy(size_t index, MMSButton& button, int hero,
                                      std::function<void(const proto::AngeltrialsBuyBuffRes&)> done) {
  proto::AngeltrialsBuyBuffReq request;
  request.set_index(int(index));
  if (hero) {
    request.set_unitentry(hero);
    request.set_unittype(int(UnitKind::Hero));
  }
  spend<proto::AngeltrialsBuyBuffRes>(button, request, this,
                                      [this, index, done = std::move(done)](const proto::AngeltrialsBuyBuffRes& reply) {
                                        onSold(cards_[index]);
                                        g_mediaManager->playEffect("heroSkillActivte");
                                        g_alertManager->floatMsg(getTxt("c00016"), C3_YELLOW);
                                        if (done) done(reply);
                                      });
}

void AngelTrainSceneBuyBuffPanel::leave() {
  if (isBuyAll()) return sendLeave();
  MMAlert::show(getTxt("d00072"), {.ok = [this] { sendLeave(); }, .isCancel = true, .target = this});
}

// The screen closes the shop when the trial has left its floor.
void AngelTrainSceneBuyBuffPanel::sendLeave() {
  auto left = [this](const proto::AngeltrialsEndBuyBuffRes&) {
    for (auto& card : cards_)
      if (card.bought && isToAllBuff(card.buff)) taken_(int(card.buff.integer("id")), card.button);
  };
  spend<proto::AngeltrialsEndBuyBuffRes>(*leave_, proto::AngeltrialsEndBuyBuffReq(), this, left);
}

}  // namespace zaro
