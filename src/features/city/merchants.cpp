/*
 * Brings two merchants into the city, lets them speak and sends them off again. Their state is
 * kept in g_merchants; updateMystery() and updateLegends() compare it with what is on show, when
 * the panel enters and at each change, and start what is missing. Entrances and farewells wait in
 * whenCityIsFree() until no screen is open, except that the mystery merchant enters when his
 * button is tapped or a purchase succeeds. While a merchant walks out, his leaves flag holds back
 * updates, and the update is run again once he has gone.
 */
#include "features/city/merchants.h"

#include "base/text.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "engine/touch.h"
#include "features/city/city_figures.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "services/media_player.h"
#include "shell/function_type.h"
#include "shell/system_event_manager.h"
#include "tables/row_kinds.h"
#include "widgets/gui_creator.h"
#include "widgets/main_scene_role_box.h"

namespace zaro {
using enum Merchant::Visit;
namespace {

constexpr Vec2 kMysteryStand{1005, 170}, kMysteryAway{1400, 170};
constexpr Vec2 kLegendsStand{560, 370}, kLegendsCorner{740, 234}, kLegendsAway{1340, 234};

// The number is padded to five digits: 76 becomes the key f00076.
std::string anyOf(int firstKey, int lastKey) { return getTxt(format("f%05d", randomBetween(firstKey, lastKey))); }

// From a certain VIP level on players may call the mystery merchant when he is away.
bool mayCallMystery() {
  Row store = g_dataManager->getRow("store_info", int(Merchant::Mystery), "entry");
  // Without a row for the store nobody may call him.
  return store && g_roleData->player.vip >= store.integer("vip_buy_level");
}

}  // namespace

void GameSceneOtherPanel::ctor() {
  MMNode::ctor();
  mysteryButton_ = createButton(g_load_ui + "mysteryisComeIcon.png", "", {725, 565}, "SECREATE_CLICK");
  mysteryButton_->setOnClickHandlerWithSound([this] { mysteryButtonClicked(); }, "");
  breath(mysteryButton_.get(), {.forever = true, .scale = 1.1f});
  addChild(mysteryButton_, 1);
  build(legends_, "313000", [] { g_functionType->openUIById(FunctionType::LEGENDS_TYPE); });
  build(mystery_, "10120", [] {
    Merchant& merchant = g_merchants->mystery;
    // The first tap only marks him as met; from the second on his voice is heard as well. The
    // store opens either way.
    if (merchant.met) g_mediaManager->playEffect("mysterychatone");
    merchant.met = true;
    g_functionType->openUIById(FunctionType::MYSTERYSTORE_TYPE);
  });
  addEventListener(MERCHANT_CHANGE_EVENT, this, &GameSceneOtherPanel::onMerchantChange);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &GameSceneOtherPanel::onPlayerChange);
  addEventListener(SUVO_GAME_CLOSE_CHAT_EVENT, this, &GameSceneOtherPanel::onChatClosed);
  addEventListener(level_selector_onBackHandler_event, this, &GameSceneOtherPanel::showLegendsOffer);
  addEventListener(PURCHASE_MYSTERY_SUCCESS_EVENT, this, &GameSceneOtherPanel::mysteryEnters);
}

void GameSceneOtherPanel::onEnter() {
  updateLegends();
  updateMystery();
}

void GameSceneOtherPanel::onExit() {
  // These timers run in the engine's scheduler, not on a node, so they would go on calling into
  // this panel after it has left the scene.
  for (Visitor* visitor : {&mystery_, &legends_}) visitor->waiting.cancel();
  MMNode::onExit();
}

void GameSceneOtherPanel::build(Visitor& visitor, const std::string& avt, std::function<void()> tapped) {
  visitor.place = make<MMNode>();
  visitor.bubble = make<MMChatBubble>();
  visitor.figure = make<MainSceneRoleBox>(FigureKind::Hero, avt);
  // Taps are taken by the place around the figure, not by the figure itself.
  visitor.figure->setTouchEnableHdr(false);
  visitor.figure->setFlip(true);
  visitor.place->addChild(visitor.figure);
  visitor.place->setTouchRect({-80, 0, 160, 190});
  // The place owns this handler, so it is captured as a plain pointer and does not keep itself
  // alive.
  visitor.place->setTouchHandler([place = visitor.place.get(), tapped = std::move(tapped)](TouchPhase phase, Vec2) {
    if (phase == TouchPhase::Began && engine().touches().isRead(*place)) tapped();
    return true;
  });
  addChild(visitor.place);
}

void GameSceneOtherPanel::say(Visitor& visitor, const std::string& line, float seconds) {
  // The legends merchant stands below the activities' buttons: he speaks to his side. Each speaks away from the other.
  constexpr int left = 1, right = 2;
  bool aside = &visitor == &legends_;
  Vec2 at = visitor.place->position() + (aside ? Vec2{-50, 18} : Vec2{-50, 165});
  visitor.bubble->show(parent(), line, at.x, at.y,  // in front of everybody who stands around
                       {.seconds = seconds, .arrow = aside ? right : left, .room = bubbleRoom(), .leads = true});
}

void GameSceneOtherPanel::walk(Visitor& visitor, const std::vector<std::pair<float, Vec2>>& way,
                               std::function<void()> arrived) {
  // The last point of the way is compared with where he stands now, so he must be in position
  // before the call, and the way needs at least one point. From 1340 to 560 he is flipped, from
  // 560 to 1340 not.
  visitor.figure->setFlip(way.back().second.x < visitor.place->x());
  visitor.figure->playMove(true);
  act::ActionList steps;
  for (auto& [seconds, to] : way) steps.push_back(act::moveTo(seconds, to));
  steps.push_back(act::call([&visitor, arrived = std::move(arrived)] {
    visitor.figure->setFlip(true);
    visitor.figure->playIdle();
    arrived();
  }));
  // A walk still under way is dropped, and what was to happen on its arrival with it.
  visitor.place->stopAllActions();
  visitor.place->runAction(act::sequence(std::move(steps)));
}

// Calls at once if no screen is open, otherwise looks again every second. Each visitor has one
// wait: a new one replaces the old.
void GameSceneOtherPanel::whenCityIsFree(Visitor& visitor, std::function<void()> call) {
  visitor.waiting.cancel();
  if (!g_systemEventManager->getFirstUI()) return call();
  visitor.waiting = engine().scheduler().every(1, [&visitor, call = std::move(call)] {
    if (g_systemEventManager->getFirstUI()) return;
    // Cancelling may destroy the lambda that holds the call, so a copy is taken first. The cancel
    // comes before the call because the call may set a new wait, as legendsLeaves() does.
    auto now = call;
    visitor.waiting.cancel();
    now();
  });
}

// --- the mystery merchant

void GameSceneOtherPanel::showMysteryButton(bool wanted) {
  // A blocked store function hides the button, whatever the caller wants.
  mysteryButton_->setVisible(wanted && !g_roleData->isFunctionBlack(FunctionType::MYSTERYSTORE_TYPE));
}

void GameSceneOtherPanel::updateMystery() {
  const Merchant& merchant = g_merchants->mystery;
  if (mystery_.leaves) return;  // this runs again when he is out
  mystery_.waiting.cancel();
  // Until he has said farewell he stays on his stand, even if his visit is already over.
  bool present = merchant.visit == Here || merchant.farewell;
  if (!present) mystery_.place->stopAllActions();
  // While he is walking his position is left alone, or he would jump.
  if (!mystery_.place->hasActions()) mystery_.place->setPosition(present ? kMysteryStand : kMysteryAway);
  // The button shows when he waits to be let in, or when the player's VIP level allows calling
  // him.
  showMysteryButton(!present && (merchant.visit == Waits || mayCallMystery()));
  if (merchant.farewell) whenCityIsFree(mystery_, [this] { mysteryLeaves(); });
}

void GameSceneOtherPanel::mysteryButtonClicked() {
  // If he is away, the button opens the screen for calling him; if he waits, he comes in directly.
  if (g_merchants->mystery.visit == Away) {
    if (mayCallMystery()) g_systemEventManager->openUI(UI_CALL_MERCHANT);
    return;
  }
  mysteryEnters();
}

void GameSceneOtherPanel::mysteryEnters() {
  g_merchants->callIn(g_merchants->mystery);
  mystery_.leaves = false;
  showMysteryButton(false);
  // The walk starts from wherever he stands, so he is first put outside.
  mystery_.place->setPosition(kMysteryAway);
  dispatchEvent(MYSTERY_COMEACTION_EVENT);
  walk(mystery_, {{1.f, kMysteryStand}}, [this] {
    // The bubble opens as the gesture begins; his voice follows when the gesture has ended.
    mystery_.figure->playAction2(ActionType::SKILL, false, [](MainSceneRoleBox& figure) {
      figure.playIdle();
      g_mediaManager->playEffect("mysterychatone");
    });
    say(mystery_, anyOf(76, 84), 2.5f);
  });
}

void GameSceneOtherPanel::mysteryLeaves() {
  constexpr float seconds = 2;
  // Cleared first so that the farewell is said once. From here leaves holds back updateMystery()
  // until he is out, and the call at the end catches up on what changed meanwhile.
  g_merchants->mystery.farewell = false;
  mystery_.leaves = true;
  showMysteryButton(false);
  say(mystery_, anyOf(94, 101), seconds);
  mystery_.figure->playUserAction(ActionType::SKILL1);
  dispatchEvent(ENSURE_MYSTERY_GO_EVENT);
  mystery_.place->performWithDelay(
      [this] {
        walk(mystery_, {{1.f, kMysteryAway}}, [this] {
          mystery_.leaves = false;
          updateMystery();
        });
      },
      seconds);
}

// --- the legends merchant

void GameSceneOtherPanel::updateLegends() {
  const Merchant& merchant = g_merchants->legends;
  Merchant::Visit visit = merchant.visit;
  legends_.place->setVisible(visit != Away || merchant.farewell || legends_.leaves);
  // He is already walking out and may finish. Any other visit state ends the leaving and places
  // him anew.
  if (visit == Away && legends_.leaves) return;
  legends_.leaves = false;
  legends_.waiting.cancel();
  legends_.place->stopAllActions();  // he has turned round, or goes before he has arrived
  legends_.place->setPosition(visit == Waits ? kLegendsAway : kLegendsStand);
  if (visit == Waits) whenCityIsFree(legends_, [this] { legendsEnters(); });
  if (visit == Here) whenCityIsFree(legends_, [this] { showLegendsOffer(); });
  // The farewell comes last because each wait replaces the one before: if he is also Here, he says
  // goodbye instead of making his offer.
  if (merchant.farewell) whenCityIsFree(legends_, [this] { legendsLeaves(); });
}

void GameSceneOtherPanel::legendsEnters() {
  walk(legends_, {{2.f, kLegendsCorner}, {1.5f, kLegendsStand}}, [this] {
    // He counts as called in only on arrival; a walk broken off before that leaves this undone.
    g_merchants->callIn(g_merchants->legends);
    showLegendsOffer();
  });
}

void GameSceneOtherPanel::legendsLeaves() {
  constexpr float seconds = 4;
  g_merchants->legends.farewell = false;
  legends_.leaves = true;
  say(legends_, getTxt("f00116"), seconds);
  // Kept in waiting, so that leaving the scene or a new visit cancels the walk out.
  legends_.waiting = engine().scheduler().after(seconds, [this] {
    walk(legends_, {{1.5f, kLegendsCorner}, {1.5f, kLegendsAway}}, [this] {
      // Must be cleared before the update, which otherwise would keep him visible and return
      // early.
      legends_.leaves = false;
      updateLegends();
    });
  });
}

void GameSceneOtherPanel::showLegendsOffer() {
  const Merchant& merchant = g_merchants->legends;
  if (merchant.visit != Here || merchant.item == 0) return;
  int64_t kind = g_dataManager->getItemData(merchant.item).integer("class");
  // The item's class decides where its name is looked up, with the item's number as the key. For
  // other classes the row stays empty and he says nothing.
  const char* table = kind == ItemClass::SoulStone    ? "hero_info"
                      : kind == ItemClass::AngelStone ? "angel_info"
                                                      : nullptr;
  Row offered = table ? g_dataManager->getRow(table, merchant.item, "entry") : Row();
  if (offered)
    say(legends_, getTxt("f00117") + getTxt("f00118") + "(" + offered.text("name") + ")" + getTxt("f00119"), 10);
}

// --- news

void GameSceneOtherPanel::onMerchantChange(Merchant* const& merchant) {
  bool isMystery = merchant->kind == Merchant::Mystery;
  if (isMystery) updateMystery();
  else updateLegends();
}

void GameSceneOtherPanel::onPlayerChange(const FieldChanges& changes) {
  // Of the player's data only the VIP level matters here, as it decides whether he may be called.
  if (changes.has("vip")) updateMystery();
}

}  // namespace zaro
