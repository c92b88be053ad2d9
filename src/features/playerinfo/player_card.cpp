/*
 * Shows another player's card and runs the friendly fight that starts from it. The card opens
 * hidden, is filled from g_knownPlayers if the player was seen before, and then asks the server in
 * any case. Replies and pushed line-ups end in showProfile and showDefence, which store the news,
 * fill the labels and uncover the card. Once confirmed, challenge() opens ChallengeBattleLine with
 * the same PlayerCardOpen; that screen sends the team, fetches the record named in the reply and
 * enters the fight with the way back attached.
 */
#include "features/playerinfo/player_card.h"

#include "engine/action.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/time_text.h"
#include "shell/replay.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_alert.h"

namespace zaro {

KnownPlayers* g_knownPlayers = nullptr;

constexpr Size kWindow{940, 580};
constexpr float kSplit = 400;  // between profile and line-up

// The order counts: player_ is read by both build steps, the parts must exist before they are
// hidden or filled, and ask() comes last so that fresh data replaces what was remembered.
void ChallengeRoleDetailInfo::ctor(const OpenArgs& data) {
  player_ = data.getOr<PlayerCardOpen>();
  BaseUI::ctor(data, {.background = "ui_bg", .backgroundSize = kWindow});
  buildProfile();
  buildLineUp();
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &ChallengeRoleDetailInfo::refreshChallenge);
  g_socketListener->addEventListener<proto::LineUpNtf>(this, &ChallengeRoleDetailInfo::onLineUp);
  // Reaches only the children that exist by now, so it has to follow both build steps.
  setShown(false);  // until something is known, or the answer is late
  constexpr float late = 2;
  performWithDelay([this] { setShown(true); }, late);
  // known() adds an empty record when there is none, so the record being there proves nothing;
  // hasProfile tells whether a profile was ever stored.
  if (player_.player_type == proto::PLAYER_WITH_PROFILE && known().hasProfile) {
    // A copy, because showProfile and showDefence write into the very record it is taken from.
    auto before = known();
    showProfile(before.profile);
    if (!before.heroes.empty()) showDefence(before.heroes, before.angel);
  }
  ask();
}

// The screen itself stays visible: it takes the back key.
void ChallengeRoleDetailInfo::setShown(bool shown) {
  for (auto& part : children()) part->setVisible(shown);
}

// Head, level and nickname come from the opening arguments and are there at once. Server, guild
// and nobility wait for showProfile; for a player without a profile the last two keep the
// placeholder text.
void ChallengeRoleDetailInfo::buildProfile() {
  constexpr float middle = kSplit / 2 + 12, left = 50;
  server_ = add_txt(26, "", middle, 524, this, {.color = C3_YELLOW_2, .maxWidth = kSplit - 60});
  auto head = createHeadImg(ClientPlayer::getGroupHeadUrl(player_.avatar, player_.avatar_type), player_.level);
  head->setPosition(middle, 424);
  addChild(head);
  auto line = [&](float y, const char* key) {
    auto caption = add_txt(24, getTxt(key), left, y, this, {.anchor = {0, 0.5f}, .color = C3_WHITE2});
    // A player's profile comes later and fills the line.
    std::string unknown = player_.player_type == proto::PLAYER_WITH_PROFILE ? "" : getTxt("all11004");
    return add_txt(24, unknown, left + caption->width() + 8, y, this, {.anchor = {0, 0.5f}, .maxWidth = 220});
  };
  line(316, "f_nickname")->setText(player_.nickname);
  nobility_ = line(258, "f_nobilityName");
  guild_ = line(200, "f_guildName");
}

void ChallengeRoleDetailInfo::buildLineUp() {
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {20, 20, 20, 20},
                                   {kWindow.width - kSplit - 40, 400}, {0, 0});
  ground->setPosition(kSplit, 130);
  addChild(ground);
  float middle = ground->width() / 2;
  add_txt(26, getTxt("f_defendName"), middle, 366, ground.get(), {.color = C3_GOLD});
  // A rank of 0 or less means none, and the placeholder is shown for it.
  add_txt(24, getTxt("f_rang") + (player_.rank > 0 ? toText(player_.rank) : getTxt("all11004")), 36, 326, ground.get(),
          {.anchor = {0, 0.5f}});
  power_ = add_txt(24, "", ground->width() - 36, 326, ground.get(), {.anchor = {1, 0.5f}});
  lineUp_ = make<MMLineUpCell>(true);
  lineUp_->setScale(1.45f);
  lineUp_->enlargeAngel(1.25f);
  lineUp_->setPosition(middle, 160);
  ground->addChild(lineUp_);
  hint_ = add_txt(22, "", kSplit + middle - 110, 76, this, {.anchor = {1, 0.5f}, .color = C3_RED1});
  challengeBtn_ = add_btn(g_load_ui + "btn/btn_red.png", "btn_challenge", kSplit + middle, 76, this);
  challengeBtn_->setOnClickHandlerWithSound([this] { challenge(); });
  // Uses the hint and the button, so it comes after both. The button starts disabled, since no
  // line-up is known yet.
  refreshChallenge();
}

// Takes one of two ways. A player of another district needs a single request that brings profile
// and defence together; one of the own district needs a request for the defence and, if there is a
// profile, one more for that. The two replies may come in either order, as each show method works
// without the other.
void ChallengeRoleDetailInfo::ask() {
  // Shared by all requests here: if any one of them fails, the card closes, even when the other
  // has been answered.
  auto gone = [this](const RequestFailure&) { onCloseHandler(); };
  constexpr RequestOptions quiet{.noWait = true, .safeToRepeat = true};
  // District 0 stands for the player's own, so it takes the second way.
  if (player_.district && player_.district != g_roleData->player.district) {
    proto::DistrictPlayerReq request;
    request.set_playerid(player_.player_id);
    request.set_district(int(player_.district));
    return g_socketManager->request<proto::DistrictPlayerRes>(
        request, this,
        [this](const proto::DistrictPlayerRes& reply) {
          showProfile(reply.player());
          showDefence(reply.heroes(), reply.angel());
        },
        gone, quiet);
  }
  if (player_.player_type == proto::PLAYER_WITH_PROFILE) {
    proto::PlayerProfileReq request;
    request.set_playerid(player_.player_id);
    g_socketManager->request<proto::PlayerProfileRes>(
        request, this, [this](const proto::PlayerProfileRes& reply) { showProfile(reply.player()); }, gone, quiet);
  } else {
    // With no profile to wait for, the arguments already fill the left side, and the card is
    // uncovered before the defence arrives.
    setShown(true);
  }
  proto::ArenaQueryPlayerReq request;
  request.set_player_id(player_.player_id);
  request.set_player_type(player_.player_type);
  g_socketManager->request<proto::ArenaQueryPlayerRes>(
      request, this, [this](const proto::ArenaQueryPlayerRes& reply) { showDefence(reply.heroes(), reply.angel()); },
      gone, quiet);
}

void ChallengeRoleDetailInfo::showProfile(const proto::PlayerProfile& profile) {
  setShown(true);
  // Kept for the next opening, under district and id.
  known().profile = profile;
  known().hasProfile = true;
  server_->setText(profile.server_name());
  guild_->setText(profile.guild_name().empty() ? getTxt("b00019") : profile.guild_name());
  Row title = g_dataManager->getRow("nobility_level_info", profile.nobility_level(), "level");
  // Level 0 shows the bare title and the icon 9999; higher levels add the stars to the text and
  // take the icon from the table.
  nobility_->setText(profile.nobility_level()
                         ? format(getTxt("f00142").c_str(), title.text("name").c_str(), int(title.integer("star")))
                         : title.text("name"));
  if (nobilityIcon_) nobilityIcon_->removeFromParent();
  std::string icon = profile.nobility_level() ? title.text("icon") : "9999";
  // Placed behind the measured text, so the text has to be set first. The old icon is removed
  // because a new title can have another width and picture.
  nobilityIcon_ = add_img(g_load_ui + "sociaty/" + icon + ".png", "", nobility_->x() + nobility_->width() + 34,
                          nobility_->y(), this);
  nobilityIcon_->setScale(50 / nobilityIcon_->width());
}

// Serves remembered data, replies and pushed line-ups alike, so it may run several times for one
// card and has to replace what an earlier call showed.
void ChallengeRoleDetailInfo::showDefence(const ArenaHeroes& heroes, const proto::ArenaAngel& angel) {
  setShown(true);
  known().heroes = heroes;
  known().angel = angel;
  showLineUp(*lineUp_, heroes, angel);
  lineUp_->showLevels();
  lineUp_->setDirection(-1);
  // The total is the angel's ability plus that of each hero: an angel of 500 with heroes of 1200
  // and 900 gives 2600.
  int64_t power = angel.ability();
  for (auto& hero : heroes) power += hero.ability();
  power_->setText(getTxt("f_fightValue") + toText(power));
  // Set before refreshChallenge, which would otherwise leave the button disabled.
  lineUpKnown_ = true;
  refreshChallenge();
}

void ChallengeRoleDetailInfo::show() {
  BaseUI::show();
  refreshChallenge();
}

// Runs after login, on show and with each line-up, so it sets button and hint anew from the
// current numbers.
void ChallengeRoleDetailInfo::refreshChallenge() {
  int left = g_roleData->stats.challengeNum;
  challengeBtn_->setTitle(getTxt("f_challenge") + (left > 0 ? "(" + toText(left) + ")" : ""));
  // A running cooldown does not disable the button; challenge() answers the tap with a message
  // instead.
  challengeBtn_->setEnabled(left > 0 && lineUpKnown_);
  // A countdown from an earlier call is stopped before the hint gets its new text, and a new one
  // starts only if attempts are left and the cooldown still runs.
  hint_->stopCountDown();
  hint_->setText(left > 0 ? "" : getTxt("f_noChallengeNum"));
  if (left > 0 && !g_roleData->player.checkChallengeNotInCD()) {
    hint_->countDown(g_roleData->player.challengeCD(),
                     {.format = [](int64_t seconds) { return getTxt("f_cDTxt") + getTimeStr5(seconds); },
                      .finished = [this] { hint_->setText(""); }});
  }
}

void ChallengeRoleDetailInfo::challenge() {
  // Tested at the tap, since the cooldown may have started or ended after the button was last
  // refreshed.
  if (!g_roleData->player.checkChallengeNotInCD())
    return g_alertManager->floatMsg(getTxt("f_challengeInCD"), C3_VIP_YELLOW_LIGHT);
  auto question = createContentNode({{.text = getTxt("f_challengeHintPre")},
                                     {.text = player_.nickname, .color = C3_GREEN},
                                     {.text = getTxt("f_challengeHintAfter")}});
  MMAlert::show(question, {.ok = [this] { g_systemEventManager->openUI(UI_CHALLENGE_BATTLELINE, player_); },
                           .isCancel = true,
                           .target = this});
}

// --- the fight

void ChallengeBattleLine::ctor(const OpenArgs& data) {
  player_ = data.getOr<PlayerCardOpen>();
  storeType = LineType::STORE_TYPE_CHALLENGE;
  LineFrame::ctor(LineType::STORE_TYPE_CHALLENGE, data);
  btn_fight->setTitle(getTxt("d00285"));
}

void ChallengeBattleLine::onEnterFight() {
  LineUp team = rightLineInfo();
  proto::ChallengeReq request;
  request.set_player_id(player_.player_id);
  request.set_player_type(player_.player_type);
  // District 0 is replaced by the player's own, so the server gets a real district; ask() reads 0
  // the same way.
  request.set_district_id(int(player_.district ? player_.district : g_roleData->player.district));
  request.mutable_heroes()->Add(team.heroes.begin(), team.heroes.end());
  request.set_angel(team.angel);
  enterBy<proto::ChallengeRes>(request, [this](const proto::ChallengeRes& reply) { watch(reply.report_id()); });
}

// The fight is counted already: should its record not come, the player goes back to the card.
void ChallengeBattleLine::watch(int64_t record) {
  // Neither handler uses `off`; they just keep copies, so it lives until the fight has been
  // fetched or the fetch has failed.
  auto off = holdButtons();
  fetchFight(
      record, this,
      [this, off](const FightInput& fight) {
        fight->isReporter = true;
        // Attached before the fight is entered: when it ends, the handler registered for this
        // fight type takes `back` from here.
        fight->extra = std::make_shared<ChallengeFight>(player_.back);
        EnterFight(fight);
      },
      [this, off](const RequestFailure&) { onBackHandler(); });
}

}  // namespace zaro
