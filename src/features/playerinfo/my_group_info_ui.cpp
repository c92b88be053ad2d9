/*
 * Lays out the player's own page in two columns and keeps it up to date. The fixed parts, buttons
 * and settings, are built once; what depends on the player's data hangs under facts_ or is set in
 * refresh(), which runs at opening and again on each INFO_CHANGE_NTF_PLAYER. Taps open dialogs
 * over this page, or leave it for the nobility screen or the platform's centre. The head dialog
 * may first need a request for the special heads.
 */
#include "features/playerinfo/my_group_info_ui.h"

#include "features/playerinfo/head_choice.h"
#include "features/playerinfo/setting_panels.h"
#include "model/my_group_info_data.h"
#include "model/role_data.h"
#include "proto/profile.pb.h"
#include "services/config.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/sdk_manager.h"
#include "shell/function_type.h"
#include "shell/open/guild_open.h"
#include "shell/open/player_card_open.h"
#include "widgets/game_ui_tools.h"
#include "widgets/spend.h"
#include "widgets/star_panel.h"

namespace zaro {
namespace {

constexpr Size kWindow{940, 600};
constexpr float kLeft = 44, kSettings = 590;  // where the columns begin

// The numbers do double duty: buildSettings makes the icon's file name and the button's name from
// them, and GiftCode is also the function id that isFunctionBlack is asked about.
enum Setting { UserCentre = 10100, Sounds = 10200, Reminders = 10300, GiftCode = GIFT_EXCHANGE };

// Gives two to four entries in the order they are shown. An app pack stops at sounds and
// reminders; otherwise the user centre goes to the front and the gift code to the end, each on its
// own condition.
std::vector<int> settings() {
  std::vector<int> entries{Sounds, Reminders};
  if (g_config.IS_APP_PACK) return entries;
  if (g_sdkManager->hasFloatWindow()) entries.insert(entries.begin(), UserCentre);
  if (!g_roleData->isFunctionBlack(GiftCode)) entries.push_back(GiftCode);
  return entries;
}

std::string experience() {
  const ClientPlayer& player = g_roleData->player;
  // Answered before the table is read, since at the highest level there is no next one to count
  // towards.
  if (player.level >= g_dataManager->getVariableInt("PLAY_MAX_LEVEL")) return "0/0";
  return toText(player.xp) + "/" +
         g_dataManager->getRow("xp_for_level", player.level, "lvl").text("player_xp_for_next_level");
}

}  // namespace

void MyGroupInfoUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.background = "group_bg", .backgroundSize = kWindow});
  buildPlayer();
  buildSettings();
  // Needs buildPlayer to have run, because it writes into the name label made there.
  refresh();
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &MyGroupInfoUI::onPlayerChange);
}

void MyGroupInfoUI::buildPlayer() {
  add_txt(24, g_roleData->player.server_name, 200, 490, this, {.anchor = {0, 0.5f}, .color = C3_YELLOW_2});
  groupNameTfd_ = add_txt(32, "", 200, 540, this, {.anchor = {0, 0.5f}, .maxWidth = 340});
  // Places 0, 1 and 2 put the buttons at x = 126, 300 and 474.
  auto add = [this](int place, const char* title, const char* name, std::function<void()> click) {
    auto button =
        add_btn(g_load_ui + "btn/btn_blue.png", name, kLeft + 82 + 174 * float(place), 372, this, getTxt(title));
    button->setOnClickHandlerWithSound(std::move(click));
    return button;
  };
  headBtn_ = add(0, "c00102", "btn_head", [this] { openHeadImgSelectPanel(); });
  add(1, "c00103", "btn_name", [this] { make<ChangeNamePanel>()->show(*this); });
  add(2, "f00188", "btn_nobility", [] { g_functionType->openUIByIdNotCheck(Sociaty_RANK); });
}

void MyGroupInfoUI::buildNobility() {
  Row title = g_dataManager->getRow("nobility_level_info", g_roleData->player.nobility_level, "level");
  // Without a row for this level the page simply shows no nobility; the counts are built all the
  // same.
  if (!title) return;
  int64_t stars = title.integer("star");
  add_img(g_load_ui + "sociaty/" + title.text("icon") + ".png", "", 226, 440, facts_.get());
  auto name = add_txt(24, title.text("name") + (stars > 0 ? toText(stars) + getTxt("m00501") : ""), 262, 440,
                      facts_.get(), {.anchor = {0, 0.5f}, .color = C3_GOLD});
  auto row = make<MMStarPanel>(int(stars), StarStyle{.light = g_load_ui + "hero_train_star_light.png", .step = 30});
  row->setScale(0.6f);
  // A step of 30 at scale 0.6 is 18 a star, so 9 a star is half the row: three stars put it 16 +
  // 27 = 43 behind the end of the name.
  row->setPosition(name->x() + name->width() + 16 + 9 * float(stars), 440);  // in stars of 18 each
  facts_->addChild(row);
}

void MyGroupInfoUI::buildCounts() {
  const ClientPlayer& player = g_roleData->player;
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {20, 20, 20, 20}, {514, 280}, {0, 0});
  ground->setPosition(kLeft, 40);
  facts_->addChild(ground);
  // Rows 0 to 3 lie at y = 240, 174, 108 and 42. The value starts 6 behind the measured caption,
  // so the gap stays the same however long the translated caption is.
  auto line = [&](float x, int row, const char* key, const std::string& value) {
    float y = 240 - 66 * float(row);
    auto caption = add_txt(24, getTxt(key), x, y, ground.get(), {.anchor = {0, 0.5f}, .color = C3_WHITE2});
    add_txt(24, value, x + caption->width() + 6, y, ground.get(), {.anchor = {0, 0.5f}, .color = C3_GREEN});
  };
  constexpr float first = 24, second = 262;
  // One level cap, taken from the row of the player's level, is shown beside both the heroes and
  // the angels.
  std::string levelCap = g_dataManager->getRow("xp_for_level", player.level, "lvl").text("hero_max_level");
  // A guild id whose name is still empty is treated like no guild, so the line is not left blank.
  line(first, 0, "f00178", player.guild_id && !player.guild_name.empty() ? player.guild_name : getTxt("f00177"));
  line(first, 1, "d00274", experience());
  line(first, 2, "d00275", toText(g_roleData->getHeroNum()));
  line(second, 2, "d00277", levelCap);
  line(first, 3, "d00276", toText(g_roleData->angelManager.getCalledAngelNum()));
  line(second, 3, "d00278", levelCap);
}

void MyGroupInfoUI::buildSettings() {
  constexpr Size area{306, 480};
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {20, 20, 20, 20}, area, {0, 0});
  ground->setPosition(kSettings, 40);
  addChild(ground);
  add_txt(28, getTxt("f00179"), area.width / 2, area.height - 36, ground.get(), {.color = C3_GOLD});
  std::vector<int> entries = settings();
  for (size_t i = 0; i < entries.size(); ++i) {
    // Entries go in pairs, and a last one without a partner is centred: of three, the first two
    // stand at x = 85 and 221, y = 330, the third at x = 153, y = 160.
    bool alone = i + 1 == entries.size() && i % 2 == 0;
    float x = alone ? area.width / 2 : area.width / 2 + (i % 2 ? 68.f : -68.f);
    int entry = entries[i];
    auto button = add_btn(g_load_ui + "groupinfo/icon/" + toText(entry) + ".png", "setting_" + toText(entry), x,
                          330 - 170 * float(i / 2), ground.get());
    button->setOnClickHandlerWithSound([this, entry] { onCellBtnClick(entry); });
  }
}

// Replaces instead of updating: the old facts_ and head are removed first, or they would pile up
// with each change. The new facts_ must exist before buildNobility and buildCounts, which add
// their parts to it.
void MyGroupInfoUI::refresh() {
  if (facts_) facts_->removeFromParent();
  facts_ = make<Node>();
  addChild(facts_);
  buildNobility();
  buildCounts();
  const ClientPlayer& player = g_roleData->player;
  groupNameTfd_->setText(player.nickname);
  if (headImg_) headImg_->removeFromParent();
  headImg_ = createHeadImg(player.getGroupHeadUrl(), int(player.level));
  headImg_->setPosition(kLeft + 68, 490);
  addChild(headImg_);
}

void MyGroupInfoUI::onCellBtnClick(int entry) {
  switch (entry) {
    case UserCentre: return g_sdkManager->enterPlatformCenter();
    case Sounds: return make<AudioSettingPanel>()->show(*this);
    case Reminders: return make<SystemSetPanel>()->show(*this);
    case GiftCode: return make<ExchangePanel>()->show(*this);
  }
}

// The special heads are asked for once.
void MyGroupInfoUI::openHeadImgSelectPanel() {
  // Holds nothing but `this`, so the reply's handler can keep a copy and call it after this method
  // has returned.
  auto open = [this] { make<GroupHeadImgSetPanel>()->show(*this); };
  // An empty list counts as not fetched yet: a reply without heads leaves it empty, and the next
  // tap asks again.
  if (!g_groupInfo->specialHeadList.empty()) return open();
  spend<proto::SpecialAvatarsRes>(*headBtn_, proto::SpecialAvatarsReq(), this,
                                  [open](const proto::SpecialAvatarsRes& reply) {
                                    // Stored before the dialog opens, since the dialog reads the
                                    // list while it is being built.
                                    g_groupInfo->specialHeadList.assign(reply.avatars().begin(), reply.avatars().end());
                                    open();
                                  });
}

}  // namespace zaro
