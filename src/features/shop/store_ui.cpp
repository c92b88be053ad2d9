/*
 * Puts a NormalShop counter into a window: StoreUI for the stores of features, MerchantUI as the
 * base of the two merchants' screens. StoreUI picks title and currency by store type. MerchantUI
 * watches its merchant by event and by a clock, both leading to goAway, and closes once no pop-up
 * is open. MysteryUI and LegendsUI add pictures and sounds, some of them driven by the counter's
 * callbacks.
 */
#include "features/shop/store_ui.h"

#include "engine/action.h"
#include "engine/clip.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "shell/merchants.h"
#include "shell/open/store_open.h"
#include "shell/rpg_game.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_points.h"

namespace zaro {

constexpr Size kWindow{980, 620};
constexpr int kBackStep = 14160;
constexpr int kShop = BaseUI::kButtonDepth + 1;  // its questions cover the back button

// --- the stores of features

struct StoreKind {
  int type;
  const char* title;
  int costType;
};
// A type missing here falls back to the default `kind` in StoreUI::ctor: an empty title and no
// balance.
constexpr StoreKind kStores[] = {
    {STORE_TYPE_NORMAL, "d00267", COST_COIN_TYPE},         {STORE_TYPE_RANDOM, "d00268", COST_CASH_TYPE},
    {STORE_TYPE_ARENA, "d00269", COST_ARENA_COIN_TYPE},    {STORE_TYPE_TRIALS, "d00270", COST_ANGEL_TRY_COIN_TYPE},
    {STORE_TYPE_BAN_PICK, "d00271", COST_BAN_PICK_TYPE},   {STORE_TYPE_KARENA, "d00272", COST_KUA_ARENA_TYPE},
    {STORE_TYPE_SOCIATY, "d01273", COST_SOCIATYSHOP_TYPE}, {STORE_TYPE_TOPARENA, "f00259", COST_TOP_ARENA_TYPE},
    {STORE_TYPE_ARTIFACT, "f00294", COST_ATRIFACT_TYPE},
};

void StoreUI::ctor(const OpenArgs& data) {
  auto open = data.getOr(StoreOpen{.shopType = STORE_TYPE_NORMAL});
  // Opening data may be given and still leave the type at 0, which the default above does not
  // cover.
  if (!open.shopType) open.shopType = STORE_TYPE_NORMAL;
  if (!open.bigBg.empty()) uiLayerBg = open.bigBg;
  StoreKind kind{open.shopType, nullptr, 0};
  for (auto& one : kStores)
    if (one.type == open.shopType) kind = one;
  BaseUI::ctor(data, {.background = "commonBigBg1",
                      .backgroundSize = kWindow,
                      .title = kind.title ? getTxt(kind.title) : "",
                      .backButton = true,
                      .closeButton = false,
                      .showResources = true,
                      .resources = {true, true, false, true, false}});
  // Comes after BaseUI::ctor, so that the window is built even without a counter.
  if (kind.type == STORE_TYPE_LEGENDS) return;  // he sells in his own screen only
  auto shop = make<NormalShop>(kind.type, kind.costType);
  // Centred: (980 - 904) / 2 = 38 at the default width.
  shop->setPosition((kWindow.width - shop->width()) / 2, 18);
  addChild(shop, kShop);
}

void StoreUI::onEnter() {
  BaseUI::onEnter();
  g_newGuideManager->setCheckPoint(kBackStep, childByName("baseUIBackBtn"), "game_ui", [this] { onBackHandler(); });
}

// --- the merchants

void MerchantUI::ctor(const OpenArgs& data, int shopType, const std::string& background, const ShopStyle& style) {
  BaseUI::ctor(data, {.background = background,
                      .backgroundSize = {1000, 620},
                      .backButton = true,
                      .closeButton = false,
                      .showResources = true,
                      .resources = {true, true, false, true, false}});
  shop_ = make<NormalShop>(shopType, 0, style);
  // Right-aligned with a margin of 48: in a window 1000 wide, a counter of 678 starts at 274.
  shop_->setPosition(width() - shop_->width() - 48, 24);
  addChild(shop_, kShop);
  // shopType must belong to a merchant: the clock below uses merchant_ without a check.
  merchant_ = g_merchants->of(shopType);
  addEventListener(MERCHANT_CHANGE_EVENT, this, &MerchantUI::onMerchantChange);
  // The shop closes when the merchant's time is up, without waiting for the server to say so.
  schedule(
      [this] {
        // A stayTime of 0 sets no end, so the clock leaves such a visit alone.
        if (merchant_->stayTime > 0 && merchant_->remaining() <= 0) goAway();
      },
      1);
}

// Merchants are reported away only when a visit ends: a shop that was opened without its merchant stays open.
void MerchantUI::onMerchantChange(Merchant* const& merchant) {
  if (merchant == merchant_ && merchant->visit == Merchant::Visit::Away) goAway();
}

void MerchantUI::goAway() {
  // Event and clock can both call, the clock again each second while leave waits; the exchange
  // lets the first call through, so that one wait runs.
  if (!std::exchange(leaves_, true)) leave();
}

// A pop-up over the shop, where gold is bought, closes first: the player ends that in peace.
void MerchantUI::leave() {
  if (g_RPGGame->popui()) performWithDelay([this] { leave(); }, 0.2f);
  else onCloseHandler();
}

void MysteryUI::ctor(const OpenArgs& data) {
  MerchantUI::ctor(data, STORE_TYPE_RANDOM, "mysteryBg",
                   {.ground = "bg/mysteryItemBg", .frame = false, .curtain = 0.6f});
  setTitle(getTxt("d00268"));
  auto winnower = createEffect("mysteryWinnowerEffect");
  winnower->setPosition(90, height() - 60);
  winnower->playAnimation("effect", true);
  addChild(winnower);
  addMerchant();
  // One depth above the counter, so the picture is drawn in front of it.
  add_img(g_load_ui + "bg/curtain.png", "", width() / 2, height() / 2, this)->setZOrder(kShop + 1);
  curtain_ = createEffect("mysteryCurtainEffect");
  curtain_->setPosition(shop_->width() / 2, shop_->height() / 2);
  curtain_->setScale(1.9f, 1.2f);
  shop_->addChild(curtain_, 50);
  curtain_->playAnimation("effect");
  smile();
  schedule([this] { smile(); }, 10);
  shop_->onBought([this] {
    g_mediaManager->playEffect("mysterychatthree");
    smile();
  });
  shop_->onRefreshed([this] {
    g_mediaManager->playEffect("mysterychattwo");
    // Plays while NormalShop keeps the list hidden for the 0.6 s given above.
    curtain_->playAnimation("effect");
  });
}

// He looks over the goods' upper edge, and a tooth flashes now and then.
void MysteryUI::addMerchant() {
  constexpr float edge = 530, scale = 0.72f;
  // Shows what lies above y = 530. The merchant's foot is at 420, so his lowest 110 are cut off
  // and he seems to stand behind the goods.
  auto place = make<ClipRect>(Rect{0, edge, width(), 200});
  addChild(place);
  Vec2 foot{width() - 150, edge - 110};
  auto merchant = createSprite(g_load_ui + "mystery_icon_head.png", foot.x, foot.y, {0.5f, 0});
  merchant->setScale(scale);
  place->addChild(merchant);
  smile_ = createEffect("mysterySmileEffect");
  smile_->setScale(0.3f);
  // 276 is measured on the unscaled picture: 276 * 0.72 puts the flash about 199 above the foot,
  // near y = 619. It is a child of the window, not of `place`, and so is not clipped.
  smile_->setPosition(foot + Vec2{3, 276 * scale});
  addChild(smile_);
}

void MysteryUI::smile() { smile_->playAnimation("effect"); }

void LegendsUI::ctor(const OpenArgs& data) {
  MerchantUI::ctor(data, STORE_TYPE_LEGENDS, "", {.ground = "legendsStore/legendsItemBg", .width = 678});
  constexpr float frame = 13;
  // With the counter at 274 the strip runs from 13 to 274, which keeps his picture from reaching
  // under the goods.
  auto behind = make<ClipRect>(Rect{frame, frame, shop_->x() - frame, height()});  // his goods
  behind->addChild(createSprite(g_load_ui + "legendsStore/legendsrole.png", frame, frame, {0, 0}));
  addChild(behind);
  add_img(g_load_ui + "legendsStore/legendstitle.png", "", width() / 2, height() - 40, this);
  shop_->onRefreshed([] { g_mediaManager->playEffect("mysterychattwo"); });
}

}  // namespace zaro
