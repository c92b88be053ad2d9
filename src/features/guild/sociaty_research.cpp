/*
 * Shows the guild's research and lets the player donate gold or diamonds to it. A grid of
 * buildings leads to a panel with a card for each technology of the tapped building, and a card's
 * button opens a popup that asks, sends the donation and plays its effects. Progress is read from
 * g_guild->research, again whenever GUILD_RESEARCH_TOLD comes, while prices, levels and texts come
 * from the tables; TechState joins the two. No panel can open before the first answer has come,
 * and an open panel isn't refreshed while a popup covers it.
 */
#include "features/guild/sociaty_research.h"

#include <algorithm>

#include "engine/action.h"
#include "features/guild/nobility.h"
#include "features/guild/own_guild.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "widgets/armature_box.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"

namespace zaro {

constexpr Size kPanel{900, 540};
constexpr int kGuildShop = 16000;  // has nothing to learn

static std::string picture(const std::string& name) { return g_load_ui + "sociaty/research/" + name + ".png"; }
// The key is built from the building's number, so each building in the grid needs a "title" text,
// and its panel needs "desc" and "tips" as well.
static std::string buildingText(int building, const char* what) {
  return getTxt("ad0_" + toText(building) + "_" + what);
}

// --- a technology

static std::string techEffect(const Row& row) { return replaceAll(row.text("des"), "$", toText(row.number("value"))); }

// Finds the table row for a technology at one level. Building and effect type together name the
// technology, and the level then picks one of its rows. Without a match the result is an empty
// Row.
static Row techRow(const proto::GuildTech& tech, int level) {
  for (auto& row : g_dataManager->getTableByTwo("guild_technology_info", "building", tech.building(), "effect_type",
                                                tech.effect_type()))
    if (row.integer("level") == level) return row;
  return {};
}

// The member `row` is looked up first because isTop() reads it. A level whose row asks for no
// experience is the last one, so `next` stays empty there, and setData of the card tests exactly
// that.
TechState::TechState(const proto::GuildTech& tech) : tech(tech), row(techRow(tech, tech.level())) {
  if (!isTop()) next = techRow(tech, tech.level() + 1);
}

// At the top there is no positive amount to measure against, so a text takes the place of the
// percentage. Below it, 30 experience in a level that needs 120 fills a quarter of the bar.
void TechState::showIn(MMProgressBar& bar) const {
  if (isTop()) bar.setBarText(getTxt("w10022"));
  else bar.setPercent(tech.exp(), row.integer("exp"));
}

// --- a building

void SociatyResearchBox::ctor(int building, std::function<void()> tapped) {
  building_ = building;
  setContentSize({kSize, kSize});
  setAnchor(0.5f, 0.5f);
  button_ = add_btn(picture("research_box"), "research_" + toText(building), kSize / 2, kSize / 2, this);
  add_img(picture(toText(building)), "", kSize / 2, kSize / 2 + 16, button_.get())->setScale(0.86f);
  title_ = add_txt(24, "", kSize / 2, 28, button_.get(), {.dimensions = {kSize - 12, 0}, .hAlign = HAlign::Center});
  // Without a handler the box is only a picture, as at the head of the donate panel. This locks
  // the button itself and not the box, so the title keeps its normal text and size.
  if (tapped) button_->setOnClickHandlerWithSound(std::move(tapped));
  else button_->setLocked(true);
  title_->setText(buildingText(building, "title"));
}

// Switches both ways and may be called again with each new answer: the font size and the title are
// set in either case, so unlocking fully undoes what locking did. The level comes from the
// building's row in the technology table and is named in the locked title.
void SociatyResearchBox::setLocked(bool locked) {
  int64_t level = g_dataManager->getRow("guild_technology_info", building_, "building").integer("unlock_level");
  button_->setEnabled(!locked);
  setGrey(locked);
  title_->setFontSize(locked ? 20 : 24);
  title_->setText(locked ? getTxt("ad0_lock", buildingText(building_, "title"), level)
                         : buildingText(building_, "title"));
}

// --- one card

void SociatyResearchDonateBox::ctor(const TechState& state, std::function<void()> donate) {
  effectType_ = state.tech.effect_type();
  setContentSize(kSize);
  const float middle = kSize.width / 2;
  addChild(createScale9Sprite(g_load_ui + "sociaty_card.png", {30, 30, 30, 30}, kSize, {0, 0}));
  add_txt(26, state.row.text("name"), middle, kSize.height - 32, this, {.color = C3_YELLOW_5});
  add_img(picture(toText(state.tech.building()) + "_" + toText(effectType_)), "", middle, kSize.height - 104, this);
  levelText_ = add_txt(24, "", middle, kSize.height - 172, this);
  bar_ = make<MMProgressBar>(g_load_ui + "progress_long_bg.png", g_load_ui + "progress_long.png", middle,
                             kSize.height - 202);
  bar_->setScale(0.82f);
  addChild(bar_);
  // Adds a caption and returns the empty label beneath it for setData to fill. The label hangs
  // from its top edge, 18 below the caption, so a description that wraps grows downwards and never
  // into its own caption.
  auto effect = [&](const char* captionKey, float y) {
    add_txt(22, getTxt(captionKey), middle, y, this, {.color = C3_GOLD});
    return add_txt(
        20, "", middle, y - 18, this,
        {.dimensions = {kSize.width - 40, 0}, .hAlign = HAlign::Center, .anchor = {0.5f, 1}, .color = C3_WHITE2});
  };
  now_ = effect("ad0_curLv", kSize.height - 236);
  next_ = effect("ad0_nextLv", kSize.height - 318);
  add_btn(g_load_ui + "btn_green.png", "btn_donate_" + toText(effectType_), middle, 46, this, getTxt("ad0_donate"))
      ->setOnClickHandlerWithSound(std::move(donate));
  // Comes last because setData writes to the labels and the bar made above.
  setData(state);
}

// Also serves as the first filling, called from ctor. level_ is still -1 then, so no effect plays
// for a card that has just appeared. Later, going from 3 to 4 plays it once, and a repeated 4
// doesn't, because level_ is stored right after the comparison.
void SociatyResearchDonateBox::setData(const TechState& state) {
  if (level_ >= 0 && state.tech.level() > level_)
    playEffect(*this, "science_ui_up", "effect", {kSize.width / 2, kSize.height - 104}, 5);
  level_ = state.tech.level();
  levelText_->setText("LV." + toText(level_));
  state.showIn(*bar_);
  now_->setText(techEffect(state.row));
  next_->setText(state.next ? techEffect(state.next) : getTxt("ad0_topLv"));
}

// --- a building's cards

void SociatyResearchDonatePanel::ctor(int building, Size size, std::function<void(const proto::GuildTech&)> donate) {
  building_ = building;
  donate_ = std::move(donate);
  setContentSize(size);
  auto box = make<SociatyResearchBox>(building);
  box->setPosition(130, size.height - 110);
  addChild(box);
  auto ground = createScale9Sprite(g_load_ui + "sociaty_card.png", {30, 30, 30, 30}, {240, 280}, {0, 0});
  ground->setPosition(10, 30);
  addChild(ground);
  add_txt(22, buildingText(building, "desc"), 130, 290, this,
          {.dimensions = {205, 0}, .anchor = {0.5f, 1}, .color = C3_WHITE2});
  add_txt(22, buildingText(building, "tips"), 130, 160, this,
          {.dimensions = {205, 0}, .anchor = {0.5f, 1}, .color = {255, 168, 5}});
  // With the 900 wide panel the strip gets 610. Two cards of 276 with a gap of 10 take 562, and a
  // third would need 848, so from then on the strip has to scroll.
  strip_ = make<MMScrollPanel>(280.f, 30.f, size.width - 290, SociatyResearchDonateBox::kSize.height, false);
  addChild(strip_);
}

// Takes the whole list and picks out this building's technologies. A card that exists is updated
// in place, because it remembers the level it last showed and could not notice a gain if it were
// made anew. Cards aren't removed when a technology is absent from the list.
void SociatyResearchDonatePanel::setData(const std::vector<proto::GuildTech>& techs) {
  std::vector<proto::GuildTech> own;
  std::copy_if(techs.begin(), techs.end(), std::back_inserter(own),
               [this](auto& tech) { return tech.building() == building_; });
  // Orders the cards by effect type whatever the order of the answer. This holds among the cards
  // made in one call; one that turns up later is appended at the end.
  std::sort(own.begin(), own.end(), [](auto& a, auto& b) { return a.effect_type() < b.effect_type(); });
  for (auto& tech : own) {
    auto known = std::find_if(cards_.begin(), cards_.end(),
                              [&](auto& card) { return card->effectType() == tech.effect_type(); });
    if (known != cards_.end()) {
      (*known)->setData(tech);
      continue;
    }
    // The handler keeps a copy of the technology as it was when the card was made. It serves only
    // to identify it, and the callback from openDonate looks up the current state.
    cards_.push_back(make<SociatyResearchDonateBox>(tech, [this, tech] { donate_(tech); }));
    strip_->addScrollNode(cards_.back(), cards_.size() > 1 ? 10 : 0);
  }
}

// --- a donation

static bool isCooling() { return g_timeManager->getTime() < g_guild->research->donate_cooldown(); }

// Both donations must be laid out before updateData runs, since it writes to the price, gain and
// left labels of each.
void SociatyResearchDonatePopup::ctor(const proto::GuildTech& tech) {
  constexpr Size size{760, 540};
  tech_ = tech;
  MMDialog::ctor(size, TechState(tech).row.text("name"));
  level_ = add_txt(26, "", 150, size.height - 116, this, {.color = C3_YELLOW_5});
  bar_ = make<MMProgressBar>(g_load_ui + "vip_bar_img2.png", g_load_ui + "vip_bar_img1.png", 430.f, size.height - 116);
  addChild(bar_);
  addDonation(gold_, proto::DonateReq::GOLD, 205);
  addDonation(diamonds_, proto::DonateReq::DIAMONDS, size.width - 205);
  addEventListener(GUILD_RESEARCH_TOLD, this, &SociatyResearchDonatePopup::onTold);
  updateData();
}

// Takes over the new state of its own technology, matched by building and effect type. While a
// star is flying only tech_ changes; the closing step in showDonate then draws whatever is newest.
void SociatyResearchDonatePopup::onTold() {
  for (auto& tech : g_guild->research->techs())
    if (tech.building() == tech_.building() && tech.effect_type() == tech_.effect_type()) tech_ = tech;
  if (!flying_) updateData();
}

// The terms say how many donations a day allows and the research how many were made. If 5 are
// allowed and 7 counted, the result is 0 and not -2.
int64_t SociatyResearchDonatePopup::left(const Donation& donation) {
  const proto::ResearchRes& research = *g_guild->research;
  int given = donation.type == proto::DonateReq::GOLD ? research.gold_donate_times() : research.diamond_donate_times();
  return std::max<int64_t>(donation.times - given, 0);
}

// Fills one of the two kinds and builds its column around x. The label for the gain stays empty
// here, as does the one for the remaining times; updateData writes both.
void SociatyResearchDonatePopup::addDonation(Donation& donation, int type, float x) {
  bool gold = type == proto::DonateReq::GOLD;
  // Assigns only the DonationTerms part, which carries the cost, times, experience and nobility.
  // The kind, the place and the widgets belong to Donation and are set one by one below.
  static_cast<DonationTerms&>(donation) =
      DonationTerms(g_dataManager->getVariables(gold ? "GUILD_TECH_DONATE_GOLD" : "GUILD_TECH_DONATE_DIAMOND"));
  donation.type = type;
  donation.currency = gold ? COST_COIN_TYPE : COST_CASH_TYPE;
  // The star starts from here in showDonate.
  donation.place = {x, 250};

  constexpr Size box{330, 360};
  auto ground = createScale9Sprite(g_load_ui + "sociaty_card.png", {30, 30, 30, 30}, box, {0.5f, 0});
  ground->setPosition(x, 30);
  addChild(ground);
  add_txt(26, getTxt(gold ? "ad0_goldDonate" : "ad0_diamondDonate"), x, 358, this, {.color = C3_GOLD});
  donation.price = make<ResIconNum>(donation.currency, donation.cost, 26.f);
  donation.price->setPosition(x - 50, 302);
  addChild(donation.price);
  add_img(g_load_ui + "img/costIcon11.png", "", x - 92, 262, this);
  donation.gain = add_txt(26, "", x - 62, 262, this, {.anchor = {0, 0.5f}});
  add_img(g_load_ui + "img/costIcon60.png", "", x + 36, 262, this);
  // With no further nobility level to reach, a donation adds no nobility, so +0 is shown in red.
  bool risesOn = bool(nobilityLevel(g_roleData->player.nobility_level + 1));
  add_txt(26, "+" + toText(risesOn ? donation.nobility : 0), x + 70, 262, this,
          {.anchor = {0, 0.5f}, .color = risesOn ? C3_GREEN : C3_RED1});
  donation.left = add_txt(22, "", x, 196, this, {.color = C3_WHITE2});
  donation.button = add_btn(g_load_ui + (gold ? "btn_green.png" : "btn_blue.png"), gold ? "btn_gold" : "btn_diamonds",
                            x, 110, this, getTxt("ad0_donate"));
  // The handler refers to the donation itself, so it must be gold_ or diamonds_, which live as
  // long as the popup. A local Donation would leave a dangling reference.
  donation.button->setOnClickHandlerWithSound([this, &donation] { ask(donation); });
  if (!isCooling()) return;
  auto tip = add_btn(g_load_ui + "btn/helpBtn.png", "btn_cooling", x + 136, 358, this);
  tip->setScale(0.7f);
  tip->setOnClickHandlerWithSound([] {
    MMAlert::show(getTxt("ad0_alert_donateCoolTime"),
                  {.alertAlign = HAlign::Left, .emptyClose = true, .target = nullptr});
  });
}

// Checks the money first and the remaining times second, and each failure ends with its own
// message. Only when both pass is the player asked, and donate runs from the OK button.
void SociatyResearchDonatePopup::ask(Donation& donation) {
  bool gold = donation.type == proto::DonateReq::GOLD;
  auto tell = [](const char* key) { MMAlert::show(getTxt(key), {.emptyClose = true, .target = nullptr}); };
  // Exactly the cost is enough: with a price of 100, 100 passes and 99 doesn't.
  if (g_roleData->player.getAssetNum(donation.currency) < donation.cost)
    return tell(gold ? "ad0_alert_goldNotEnough" : "ad0_alert_diamondNotEnough");
  if (left(donation) <= 0) return tell("ad0_alert_donateNoTimes");
  std::string question = getTxt(gold ? "ad0_alert_goldDonateConfirm" : "ad0_alert_diamondDonateConfirm", donation.cost);
  // Neither case forbids the donation. The question only gains a line, since the experience would
  // be 0, as updateData shows. The top level goes first, so a single note appears even when both
  // apply.
  if (TechState(tech_).isTop()) question += "\n" + getTxt("ad0_alert_topLv");
  else if (isCooling()) question += "\n" + getTxt("ad0_alert_donateCoolTime");
  MMAlert::show(question,
                {.ok = [this, &donation] { donate(donation); }, .isCancel = true, .emptyClose = true, .target = this});
}

void SociatyResearchDonatePopup::donate(Donation& donation) {
  proto::DonateReq request;
  request.set_building(tech_.building());
  request.set_effect_type(tech_.effect_type());
  request.set_donate_type(donation.type);
  // One at a time, whatever the kind.
  auto other = (donation.type == proto::DonateReq::GOLD ? diamonds_ : gold_).button->hold();
  // The callback carries `other`, so the hold on the second button lasts as long as the callback
  // is kept. tech_ is replaced before showDonate, so that the update at the end of the flight
  // draws the state from the reply.
  spend<proto::DonateRes>(*donation.button, request, this, [this, other, &donation](const proto::DonateRes& reply) {
    tech_ = reply.tech();
    showDonate(donation);
  });
}

// What was given flies up into the bar.
void SociatyResearchDonatePopup::showDonate(const Donation& donation) {
  std::string name = donation.type == proto::DonateReq::GOLD ? "contribute_gold" : "contribute_diamond";
  auto star = playEffect(*this, name + "_star", "effect", donation.place, 5);
  star->runAction(act::ease(Ease::SineIn, act::moveTo(0.6f, bar_->position())));
  // Keeps onTold from filling the bar before the star has reached it. The delay below equals the
  // 0.6 seconds of the movement, so the two have to be changed together.
  flying_ = true;
  performWithDelay(
      [this, name] {
        // Cleared on arrival, so that later news is drawn at once again.
        flying_ = false;
        playEffect(*this, name + "_up", "effect", bar_->position(), 5)->setScale(1.2f);
        updateData();
      },
      0.6f);
}

void SociatyResearchDonatePopup::updateData() {
  TechState state(tech_);
  level_->setText("LV." + toText(tech_.level()));
  state.showIn(*bar_);
  for (Donation* donation : {&gold_, &diamonds_}) {
    // While cooling or at the top a donation brings no experience. A donation worth 30 then reads
    // +0 in red instead of +30 in green.
    int64_t exp = isCooling() || state.isTop() ? 0 : donation->exp, times = left(*donation);
    donation->gain->setText("+" + toText(exp));
    donation->gain->setColor(exp ? C3_GREEN : C3_RED1);
    donation->price->markIfMissing();
    donation->left->setText(getTxt("ad0_dailyDonate", times, donation->times));
    donation->left->setColor(times ? C3_WHITE2 : C3_RED1);
  }
}

// --- the screen

void SociatyResearch::ctor(const OpenArgs& data) {
  uiLayerBg = "sociaty/research/research_bg";
  // The caller may pass a title; otherwise the name in the building table is used.
  std::string title =
      data.getOr<std::string>(g_dataManager->getRow("guild_building_info", 19000, "entry").text("name"));
  BaseUI::ctor(data, {.backButton = true,
                      .closeButton = false,
                      .showResources = true,
                      .alwaysOpen = true,
                      .resources = {true, true, false, true, true}});
  auto plate = add_img(g_load_ui + "ui_title_bg.png", "", width() / 2, height() - 88, this);
  plate->addChild(createMMLabel(title, 30, {plate->width() / 2, plate->height() / 2}, {.strokeColor = {52, 32, 18}}));
  auto glow = [this](const char* name, float x, float y) {
    auto effect = createEffect(name);
    effect->playAnimation("effect", true);
    effect->setPosition(x, y);
    addChild(effect, -1);
  };
  glow("science_ui_ball", width() / 2, 44);
  glow("science_ui_lineL", width() / 2 - 490, height() / 2);
  glow("science_ui_lineL", width() / 2 + 490, height() / 2);
  // The grid comes before the listener because onTold goes through boxes_. The listener in turn
  // comes before the request, so the answer can't be missed. Until then the boxes look open, but
  // openDonate ignores taps.
  buildGrid();
  addEventListener(GUILD_RESEARCH_TOLD, this, &SociatyResearch::onTold);
  g_guild->research.ask();
}

void SociatyResearch::buildGrid() {
  constexpr int columns = 3;
  grid_ = make<Node>();
  grid_->setContentSize(kPanel);
  grid_->setPosition((width() - kPanel.width) / 2, 70);
  addChild(grid_);
  std::vector<int> buildings;
  // The table has a row for each level of each technology, so a building turns up many times. The
  // search keeps the first occurrence, and thereby the order of the table.
  for (auto& row : g_dataManager->getWholeTable("guild_technology_info")) {
    int building = int(row.integer("building"));
    if (building != kGuildShop && std::find(buildings.begin(), buildings.end(), building) == buildings.end())
      buildings.push_back(building);
  }
  // Rounds up: 7 buildings give (7 + 2) / 3 = 3 rows, and 6 give 2.
  const int rows = int(buildings.size() + columns - 1) / columns;
  const float size = SociatyResearchBox::kSize;
  for (int i = 0; i < int(buildings.size()); ++i) {
    auto box = make<SociatyResearchBox>(buildings[size_t(i)],
                                        [this, building = buildings[size_t(i)]] { openDonate(building); });
    // Spreads the centres between margins of 60. With boxes of 190 in a panel of 900 they lie at
    // 155, 450 and 745.
    float x = size / 2 + 60 + float(i % columns) * (kPanel.width - size - 120) / (columns - 1);
    // A single row is centred, which also avoids dividing by rows - 1 = 0. Two rows lie at 395 and
    // 145, each 50 from the edge of the panel.
    float y = rows < 2
                  ? kPanel.height / 2
                  : kPanel.height - 50 - size / 2 - float(i / columns) * (kPanel.height - 100 - size) / float(rows - 1);
    box->setPosition(x, y);
    grid_->addChild(box);
    boxes_.emplace_back(buildings[size_t(i)], box);
  }
}

// A building counts as locked when the answer holds no technology for it. The boxes are updated
// even while the grid is hidden, so they are right when the player comes back.
void SociatyResearch::onTold() {
  auto& techs = g_guild->research->techs();
  for (auto& [building, box] : boxes_) {
    box->setLocked(
        std::none_of(techs.begin(), techs.end(), [id = building](auto& tech) { return tech.building() == id; }));
  }
  if (donate_ && !isDonating_) donate_->setData({techs.begin(), techs.end()});
}

// While a donation is open the cards wait, so that what has risen is celebrated before the player's eyes.
void SociatyResearch::openPopup(const proto::GuildTech& tech) {
  auto popup = make<SociatyResearchDonatePopup>(tech);
  isDonating_ = true;
  popup->onClosed([this] {
    // Has to be cleared before onTold, which would otherwise skip the cards once more and leave
    // them as they were before the donation.
    isDonating_ = false;
    onTold();
  });
  popup->show(*this);
}

void SociatyResearch::openDonate(int building) {
  if (!g_guild->research) return;  // nothing is known of it yet
  // Looks the technology up again by building and effect type, since the card hands over an old
  // copy. The popup thus starts from the present level and experience.
  donate_ = make<SociatyResearchDonatePanel>(building, kPanel, [this](const proto::GuildTech& known) {
    for (auto& tech : g_guild->research->techs())
      if (tech.building() == known.building() && tech.effect_type() == known.effect_type()) return openPopup(tech);
  });
  donate_->setPosition(grid_->position());
  auto& techs = g_guild->research->techs();
  donate_->setData({techs.begin(), techs.end()});
  addChild(donate_);
  // The grid is only hidden, so onBackHandler can show it again without building it anew.
  grid_->setVisible(false);
}

void SociatyResearch::onBackHandler() {
  if (!donate_) return onCloseHandler();
  donate_->removeFromParent();
  // Besides holding the panel, donate_ tells whether one is open: onTold and the next step back
  // both test it.
  donate_ = nullptr;
  grid_->setVisible(true);
}

}  // namespace zaro
