/*
 * Lists the kinds of banquets from guild_picnic_info for which the server has named a price, and
 * lets the player hold one at a free table. SociatyParty asks for the prices and builds a row for
 * each kind; the row shows what host and guests get, and either a button or the reason why there
 * is none. A click goes through a confirmation in the row and then back to SociatyParty::create(),
 * which looks for the table again and sends the request. isFree_ remembers what the rows were
 * built with, so that news from the hall redraws them when that has changed.
 */
#include "features/guild/sociaty_party.h"

#include "features/guild/consortia_scene.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"
#include "widgets/tips.h"

namespace zaro {

constexpr Size kWindow{960, 604};

std::string PartyKind::name() const { return getTxt(mode() == proto::Banquet::GREAT ? "c00300" : "c00299"); }
std::string PartyKind::food() const { return getTxt(mode() == proto::Banquet::GREAT ? "c00304" : "c00303"); }

// With no hall running there is no table to be had either, so the answer is false.
static bool isTableFree() {
  auto* hall = ConsortiaScene::running();
  return hall && hall->getNoPartyBuild();
}

// --- one kind

bool SociatyPartyRenderBox::hostGetsNothing(const proto::BanquetPrice& price) const {
  // The count is of banquets already held, so with a limit of 2 the counts 0 and 1 still reward
  // the host, and from 2 on the next one brings him nothing.
  return price.join_count() >= g_dataManager->getVariableInt("GUILD_PAID_BANQUETS");  // in a day
}

void SociatyPartyRenderBox::ctor(const PartyKind& kind, const proto::BanquetPrice& price,
                                 std::function<void(MMSButton&)> create) {
  // Must come first, since addFood() and checkbtns() read the mode from kind_.
  kind_ = kind;
  setContentSize(kSize);
  auto ground =
      createScale9Sprite(g_load_ui + "row_large.png", {30, 30, 30, 30}, {kSize.width, kSize.height - 8}, {0, 0});
  ground->setY(4);
  addChild(ground);
  add_txt(28, kind.name(), 116, kSize.height - 36, this,
          {.color = kind.mode() == proto::Banquet::GREAT ? C3_ORANGE1 : C3_YELLOW_5});
  add_img(g_load_ui + "sociaty/sociaty_fire_" + toText(kind.mode()) + ".png", "", 116, 108, this)->setScale(0.62f);
  add_txt(22, getTxt("c00301") + kind.row.text("capacity"), 116, 32, this);

  std::string guest = getTxt("p00105", kind.food(), kind.row.text("cooking_effect_guest"));
  std::string host =
      hostGetsNothing(price) ? getTxt("p00106") : getTxt("p00105", kind.food(), kind.row.text("cooking_effect_host"));
  addFood("guild_party_host", C3_ORANGE1, 290, host, hostGetsNothing(price));
  addFood("c00326", C3_GREEN, 430, guest, false);
  auto treasure = make<MMPropItem>(int(kind.row.integer("treasure")));
  treasure->setPosition(530, 68);
  treasure->setScale(0.92f);
  addChild(treasure);
  add_txt(22, getTxt("c00302"), 580, 40, this, {.color = C3_WHITE2});
  checkbtns(price, std::move(create));
}

// Draws one portion with its caption. The mask marks a portion that the host will not get, in step
// with the tip that says so.
void SociatyPartyRenderBox::addFood(const char* captionKey, Color color, float x, const std::string& tip, bool masked) {
  auto food = add_img(g_load_ui + "sociaty/sociaty_food_" + toText(kind_.mode()) + ".png", "", x, 118, this);
  food->setScale(0.55f);
  if (masked)
    food->addChild(createSprite(g_load_ui + "sociaty/sociaty_food_mask.png", food->width() / 2, food->height() / 2));
  // The tip is copied into the closure, which runs on a press, long after the caller's string is
  // gone.
  setPressTip(*food, [tip] { return make<TipText>(tip, 260.f, 22.f); });
  add_txt(22, getTxt(captionKey), x, 40, this, {.color = color});
}

// A button with its price, or why there is none.
void SociatyPartyRenderBox::checkbtns(const proto::BanquetPrice& price, std::function<void(MMSButton&)> create) {
  constexpr float x = 764;
  const char* refusal = nullptr;
  // The later test wins: if no table is free and the player's VIP level is too low for the great
  // banquet, he reads about the VIP level.
  if (!isTableFree()) refusal = "c00307";
  if (kind_.mode() == proto::Banquet::GREAT &&
      g_roleData->player.vip < g_dataManager->getVariableInt("VIP_REQUEST_OF_DELUXE_BANQUET"))
    refusal = "c00324";
  if (refusal) {
    add_txt(22, getTxt(refusal), x, kSize.height / 2, this,
            {.dimensions = {190, 0}, .hAlign = HAlign::Center, .color = C3_RED1});
    return;
  }
  auto cost = make<ResIconNum>(COST_CASH_TYPE, price.price());
  cost->markIfMissing();
  cost->setPosition(x - 10, 148);
  add_txt(22, getTxt("c00306"), x - 34, 148 + cost->height() / 2, this, {.anchor = {1, 0.5f}, .color = C3_WHITE2});
  addChild(cost);
  auto button =
      add_btn(g_load_ui + "bigBtn_green.png", "btn_party_" + toText(kind_.mode()), x, 86, this, getTxt("c00305"));
  button->setScale(0.82f);
  // The price is copied because the click comes after this call has ended. The button is held by
  // plain pointer, as it owns this very handler.
  button->setOnClickHandlerWithSound([this, price, create = std::move(create), button = button.get()] {
    // The confirmation appears when goToOwnParty() returns false; otherwise the click ends there.
    if (!goToOwnParty(this)) confirm(*button, price, create);
  });
}

void SociatyPartyRenderBox::confirm(MMSButton& button, const proto::BanquetPrice& price,
                                    const std::function<void(MMSButton&)>& create) {
  // Affects the colour of the price alone. OK hands on to `create` either way.
  bool enough = g_roleData->player.diamond >= price.price();
  auto lines = make<MMNode>();
  auto cost =
      createContentNode({{.text = getTxt("p00107")},
                         {.text = toText(price.price()) + getTxt("d00245"), .color = enough ? C3_GREEN : C3_ORANGE}});
  std::vector<Ref<Node>> all{createContentNode({{.text = getTxt("p00108")}}), cost};  // from below
  if (hostGetsNothing(price)) all.push_back(createContentNode({{.text = getTxt("p00109")}}));
  // Centres the lines around 0 at a distance of 40: two lines stand at -20 and 20, three at -40, 0
  // and 40. std::exchange gives the present height and moves y on for the next line.
  for (float y = -20 * float(all.size() - 1); auto& line : all) {
    line->setAnchor(0.5f, 0.5f);
    line->setPosition(0, std::exchange(y, y + 40));
    lines->addChild(line);
  }
  MMAlert::show(lines, {.ok = [&button, create] { create(button); }, .isCancel = true, .target = this});
}

// --- the window

void SociatyParty::ctor(const OpenArgs& data) {
  GuildUI::ctor(data, kWindow, getTxt("c00297"));
  table_ = data.getOr<int>();
  list_ = createListView((kWindow.width - SociatyPartyRenderBox::kSize.width) / 2, 76,
                         SociatyPartyRenderBox::kSize.width, 446);
  list_->setCellSize(SociatyPartyRenderBox::kSize);
  addChild(list_);
  add_txt(22,
          getTxt("p00103", g_dataManager->getVariables("GUILD_GUEST_MEALS"),
                 g_dataManager->getVariables("GUILD_PAID_BANQUETS")),
          kWindow.width / 2, 48, this, {.color = C3_WHITE2});
  // Both listeners are in place before the question goes out, so its answer is not missed.
  addEventListener(GUILD_PARTY_PRICES_TOLD, this, &SociatyParty::onTold);
  addEventListener(GUILD_HALL_TOLD, this, &SociatyParty::onHallTold);
  g_guild->partyPrices.ask();
}

void SociatyParty::onHallTold() {
  // The hall can report many things. The rows depend on it just for whether a table is free, so
  // they are rebuilt when that answer flips.
  if (isFree_ != isTableFree()) onTold();
}

void SociatyParty::onTold() {
  // Recorded together with the rebuild, so that onHallTold() compares with what the rows really
  // show.
  isFree_ = isTableFree();
  list_->reloadByData(g_dataManager->getWholeTable("guild_picnic_info"), [this](const Row& row, int) -> Ref<Node> {
    PartyKind kind{row};
    // Prices are matched to table rows by mode, not by position.
    for (auto& price : g_guild->partyPrices->prices()) {
      if (price.mode() == kind.mode()) {
        return make<SociatyPartyRenderBox>(kind, price,
                                           [this, mode = kind.mode()](MMSButton& button) { create(button, mode); });
      }
    }
    return nullptr;  // not offered
  });
}

void SociatyParty::create(MMSButton& button, int mode) {
  auto* hall = ConsortiaScene::running();
  // Looked up again, since the table may have been taken while the player was reading the
  // confirmation. The request names the table found here, which is why its own index is sent and
  // not table_. If there is none, nothing is sent.
  auto* free = hall ? hall->getNoPartyBuild(table_) : nullptr;
  if (!free) return;
  proto::HoldBanquetReq request;
  request.set_picnic_idx(free->getIdx());
  request.set_mode(mode);
  // The table's number is taken along, not the pointer, because the hall may have changed by the
  // time the reply comes.
  spend<proto::HoldBanquetRes>(button, request, this, [this, table = free->getIdx()](const proto::HoldBanquetRes&) {
    onCloseHandler();
    openParty(table);
    g_alertManager->floatMsg(getTxt("c00298"), C3_YELLOW);
  });
}

}  // namespace zaro
