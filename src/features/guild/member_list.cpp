/*
 * Lists a guild's members and offers the actions that the viewer may take on them. updateData()
 * sorts the members, finds the viewer's role and either refreshes the rows in place or builds them
 * anew. A tap on a row comes back to the panel by player id; onRow() checks the right to act,
 * arrange() makes room and the row opens its strip, whose buttons end in the callback given to
 * ctor(). The rows stand in the order of members_, and opened_ is an index into both, so it holds
 * only as long as that order does.
 */
#include "features/guild/member_list.h"

#include <algorithm>

#include "engine/action.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/function_type.h"
#include "shell/open/guild_open.h"
#include "shell/open/player_card_open.h"
#include "shell/system_event_manager.h"
#include "widgets/list_refresh.h"
#include "widgets/portrait.h"

namespace zaro {

constexpr float kStrip = 76, kSlide = 0.25f, kTopGap = 10;
// Middles of the columns within a row. The headings use them too, with 10 added because the list
// begins at x = 10.
constexpr float kRoleX = 390, kLoginX = 545, kActivityX = 712;

static std::string lastLogin(int64_t time) {
  // A time of 0 has a text of its own, which basicFace() paints green instead of grey.
  if (!time) return getTxt("w10037");
  auto [amount, unit] = getApproximateTime(g_timeManager->getTime() - time);
  return getTxt("c00296") + toText(amount) + getTxt(unit == 1 ? "c00172" : unit == 2 ? "c00171" : "c00162");
}

// Everything is placed from the row's height, so rows of 88 and of 100 both work: the name stands
// at 62 or 68, the level at 26 or 32. The row must have its content size before this is called.
void addPlayer(Node& row, const RowPlayer& player) {
  const float middle = row.height() / 2;
  auto head = make<MMPlayerHeadBox>(player.avatar, player.avatarType);
  head->setScale(0.62f);
  head->setPosition(58, middle);
  row.addChild(head);
  add_txt(24, player.name, 112, middle + 18, &row, {.anchor = {0, 0.5f}, .maxWidth = 210});
  add_txt(22, "Lv." + toText(player.level), 112, middle - 18, &row, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
}

void SociatyMainVigourBarBox::ctor(const std::string& caption, int value) {
  add_txt(24, caption, 0, 20, this, {.color = C3_WHITE2});
  add_txt(26, toText(value), 0, -18, this, {.color = C3_GREEN});
}

// --- a row

void SociatyMainSelectedBox::ctor(const proto::GuildMember& member, std::function<void()> tapped, bool ownDistrict) {
  member_ = member;
  tapped_ = std::move(tapped);
  ownDistrict_ = ownDistrict;
  setContentSize(kSize);
  showFace();
}

// Swaps the face at once, without the turning. It builds whichever side activity_ names from
// member_, so both have to be set before.
void SociatyMainSelectedBox::showFace() {
  if (face_) face_->removeFromParent();
  face_ = activity_ ? activityFace() : basicFace();
  addChild(face_);
}

static Ref<Node> createFace(const char* picture, std::function<void()> tapped) {
  auto face = make<Node>();
  // The anchor in the middle makes turn() fold the face about its centre line instead of its lower
  // edge.
  face->setAnchor(0.5f, 0.5f);
  face->setContentSize(SociatyMainSelectedBox::kSize);
  face->setPosition(face->width() / 2, face->height() / 2);
  auto ground = createButton(g_load_ui + picture, "", {face->width() / 2, face->height() / 2});
  ground->setMargins({30, 30, 30, 30});
  ground->setContentSize({face->width() - 4, face->height() - 6});
  // The ground is as large as the row, so it should not shrink under the finger while the texts on
  // it stay.
  ground->setPressScale(1);
  ground->setOnClickHandlerWithSound(std::move(tapped));
  face->addChild(ground);
  return face;
}

Ref<Node> SociatyMainSelectedBox::basicFace() {
  bool self = player() == g_roleData->player.id;
  auto face =
      createFace(self ? "sociaty_main_selected_box2_btn_bg.png" : "sociaty_main_selected_box_btn_bg.png", tapped_);
  const float middle = kSize.height / 2;
  addPlayer(*face, {member_.name(), member_.level(), member_.avatar(), member_.avatar_type()});
  // An unseen button over the head that addPlayer() draws at the same place. The player himself
  // and members of a guild of another district have no card to open.
  if (ownDistrict_ && !self) {
    auto touch = createTransparentButton(58, middle, 80, 80);
    touch->setName("btn_member_card");
    touch->setOnClickHandlerWithSound([this] { openCard(); });
    face->addChild(touch);
  }
  add_txt(24, SociatyMainSelectedPanel::getSociatyRoleName(role()), kRoleX, middle, face.get());
  add_txt(22, lastLogin(member_.last_login_time()), kLoginX, middle, face.get(),
          {.color = member_.last_login_time() ? C3_GRAY : C3_GREEN, .maxWidth = 170});
  add_txt(24, toText(member_.activity_val()), kActivityX, middle, face.get(), {.color = C3_GREEN});
  auto button = add_btn(g_load_ui + "sociaty_main_btn_1.png", "btn_activity", 822, middle, face.get());
  button->setScale(0.72f);
  button->setOnClickHandlerWithSound([this] { turn(true); });
  return face;
}

// After a friendly fight the player comes back to this window.
void SociatyMainSelectedBox::openCard() const {
  PlayerCardOpen card{
      .player_id = player(), .nickname = member_.name(), .level = member_.level(), .rank = member_.rank()};
  card.avatar = member_.avatar();
  card.avatar_type = member_.avatar_type();
  // Captures nothing, as the row may be long gone when the player returns; his guild is looked up
  // at that moment.
  card.back = [] {
    if (g_roleData->player.guild_id <= 0) return;  // sent away meanwhile: the city
    g_functionType->openUIById(FunctionType::FRACTION_TYPE, ConsortiaOpen{.isShowHall = true});
  };
  g_systemEventManager->openUI(UI_CHALLENGE_ROLEDETAILINFO, card);
}

Ref<Node> SociatyMainSelectedBox::activityFace() {
  auto face = createFace("sociaty_main_selected_box1_bg.png", tapped_);
  const float middle = kSize.height / 2;
  add_txt(24, member_.name(), 40, middle, face.get(), {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD, .maxWidth = 200});
  // `box` moves this on by 165 after each value: 340, 505, 670. That leaves the button at 822
  // free.
  float x = 340;
  auto box = [&](const char* key, int value) {
    auto made = make<SociatyMainVigourBarBox>(getTxt(key), value);
    made->setPosition(x, middle);
    face->addChild(made);
    x += 165;
  };
  box("w10041", member_.level_activity_val());
  box("w10042", member_.angel_activity_val());
  box("w10043", member_.arena_activity_val());
  auto button = add_btn(g_load_ui + "sociaty_main_btn_2.png", "btn_basic", 822, middle, face.get());
  button->setScale(0.72f);
  button->setOnClickHandlerWithSound([this] { turn(false); });
  return face;
}

// The old face folds flat in 0.15 seconds and removes itself, while the new one waits as long at
// height 0 and then unfolds. turning_ refuses a second turn until both are done, since two faces
// are children of the row in between.
void SociatyMainSelectedBox::turn(bool activity) {
  constexpr float half = 0.15f;
  if (turning_) return;
  turning_ = true;
  face_->runAction(act::sequence({act::scaleTo(half, 1, 0), act::removeSelf()}));
  activity_ = activity;
  face_ = activity ? activityFace() : basicFace();
  face_->setScaleY(0);
  addChild(face_);
  face_->runAction(act::sequence({act::delay(half), act::scaleTo(half, 1, 1), act::call([this] {
                                    turning_ = false;
                                    showFace();  // what was told meanwhile
                                  })}));
}

void SociatyMainSelectedBox::setMember(const proto::GuildMember& member) {
  // Comparing the serialized bytes covers all fields at once and spares rebuilding a face on which
  // nothing has changed.
  if (member.SerializeAsString() == member_.SerializeAsString()) return;
  member_ = member;
  // During a turn the record is only stored; the showFace() at the end of the turn draws it.
  if (!turning_) showFace();
}

// SociatyMainDetailedPanel: what a president, or a vice-president, may do with this member.
void SociatyMainSelectedBox::openDetailed(int viewerRole, std::function<void(MemberAction)> act) {
  // A strip that is still there goes first, so a row has one at most.
  closeDetailed();
  auto strip =
      createScale9Sprite(g_load_ui + "store_innerBg1.png", {30, 30, 30, 30}, {kSize.width - 60, kStrip}, {0.5f, 0});
  strip->setPosition(kSize.width / 2, 0);
  // The strip is anchored at its lower edge and 76 high, so at -70 its top 6 pixels stay tucked
  // under the row. With the z order of -1 it slides out from behind the face.
  strip->runAction(act::ease(Ease::SineOut, act::moveTo(kSlide, {kSize.width / 2, -kStrip + 6})));
  addChild(strip, -1);
  detailed_ = strip;
  // The strip is 820 wide. A president gets three buttons at 180, 410 and 640; anyone else gets
  // the kick button alone, in the middle at 410.
  float x = strip->width() / 2 - (viewerRole == proto::GUILD_PRESIDENT ? 230 : 0);
  auto button = [&](const char* picture, const char* name, const char* key, MemberAction action) {
    auto made = add_btn(g_load_ui + picture, name, x, kStrip / 2, strip.get(), getTxt(key), 24);
    made->setScale(0.86f);
    made->setOnClickHandlerWithSound([act, action] { act(action); });
    x += 230;
  };
  if (viewerRole == proto::GUILD_PRESIDENT) {
    button("btn_blue.png", "btn_transfer", "c00292", MemberAction::Transfer);
    if (role() == proto::GUILD_VICE_PRESIDENT) button("btn_green.png", "btn_demote", "w10028", MemberAction::Demote);
    else button("btn_green.png", "btn_promote", "w10027", MemberAction::Promote);
  }
  button("btn_red.png", "btn_kick", "c00293", MemberAction::Kick);
}

void SociatyMainSelectedBox::closeDetailed() {
  // Goes at once, without sliding back. isOpen() reads the pointer, so it has to be cleared along
  // with the node.
  if (detailed_) detailed_->removeFromParent();
  detailed_ = nullptr;
}

// --- the list

std::string SociatyMainSelectedPanel::getSociatyRoleName(int role) {
  // Every role other than the two presidents', 0 included, is named as a plain member.
  return getTxt(role == proto::GUILD_PRESIDENT ? "w10038" : role == proto::GUILD_VICE_PRESIDENT ? "w10039" : "w10040");
}

void SociatyMainSelectedPanel::ctor(Act act) {
  act_ = std::move(act);
  setContentSize(kSize);
  auto header = [this](const char* key, float x) {
    add_txt(22, getTxt(key), x, kSize.height - 18, this, {.color = C3_GOLD});
  };
  header("w10044", 180);
  header("w10045", kRoleX + 10);
  header("w10046", kLoginX + 10);
  header("w10047", kActivityX + 10);
  list_ = createListView(10, 0, SociatyMainSelectedBox::kSize.width, kSize.height - 36);
  list_->setCellSize(SociatyMainSelectedBox::kSize);
  // Rows that come while a strip is open make room for it as well.
  list_->onAddChildComplete([this](Node& cell, int index) {
    if (opened_ >= 0 && index > opened_) cell.setY(cell.y() - kStrip);
  });
  addChild(list_);
}

int SociatyMainSelectedPanel::updateData(std::vector<proto::GuildMember> members, bool own, bool ownDistrict) {
  // By role, the smaller number first, then by level from high to low, which is why the level is
  // negated: (1, -30) comes before (1, -20). Equal members keep the order they came in.
  std::stable_sort(members.begin(), members.end(),
                   [](auto& a, auto& b) { return std::pair(a.role(), -a.level()) < std::pair(b.role(), -b.level()); });
  own_ = own;
  // Stays 0 when the player is not among the members or the guild is of another district, where
  // his id is not looked for.
  viewerRole_ = 0;
  for (auto& member : members)
    if (ownDistrict && member.player_id() == g_roleData->player.id) viewerRole_ = member.role();
  // Compares the ids in order, before members_ is replaced. A new level that moves nobody
  // refreshes the rows in place, while a member who overtakes another, joins or leaves has the
  // list rebuilt. Lists of different length are never the same.
  bool same = std::equal(members.begin(), members.end(), members_.begin(), members_.end(),
                         [](auto& a, auto& b) { return a.player_id() == b.player_id(); });
  members_ = std::move(members);
  if (same) {  // whom he looks at stays where he is
    for (int i = 0; i < list_->count(); ++i)
      if (auto* row = list_->cell<SociatyMainSelectedBox>(i)) row->setMember(members_[size_t(i)]);
    return viewerRole_;
  }
  // Has to come before the rows are made, as the handler in ctor() shifts new rows according to
  // opened_.
  opened_ = -1;
  // Reads members_ and not the record passed in: a row made late then shows what a later
  // updateData() has stored. The id may come from the argument, because members_ is only replaced
  // without a rebuild when the ids stand in the same order.
  refreshList(*list_, members_, [this, ownDistrict](const proto::GuildMember& member, int index) {
    return make<SociatyMainSelectedBox>(
        members_[size_t(index)], [this, player = member.player_id()] { onRow(player); }, ownDistrict);
  });
  return viewerRole_;
}

// Gives null when the player has no row, or none yet. `index` is written only when the row is
// found.
SociatyMainSelectedBox* SociatyMainSelectedPanel::row(int64_t player, int* index) const {
  for (int i = 0; i < list_->count(); ++i) {
    if (auto* row = list_->cell<SociatyMainSelectedBox>(i); row && row->player() == player) {
      if (index) *index = i;
      return row;
    }
  }
  return nullptr;
}

// A president may act on everybody but himself, a vice-president on plain members only, and others
// on nobody. In a guild that is not the player's own nothing is offered, whatever the role.
bool SociatyMainSelectedPanel::mayActOn(const SociatyMainSelectedBox& row) const {
  if (!own_ || row.player() == g_roleData->player.id) return false;
  return viewerRole_ == proto::GUILD_PRESIDENT ||
         (viewerRole_ == proto::GUILD_VICE_PRESIDENT && row.role() == proto::GUILD_MEMBER);
}

void SociatyMainSelectedPanel::onRow(int64_t player) {
  int index = 0;
  auto* tapped = row(player, &index);
  if (!tapped || !mayActOn(*tapped)) return;
  // A second tap on the open row closes it.
  if (tapped->isOpen()) return arrange(-1);
  // Comes first: it closes the strips of the other rows and sets opened_ before this one opens.
  arrange(index);
  tapped->openDetailed(viewerRole_, [this, player](MemberAction action) {
    // Kick leaves the strip open; the other actions close it before the callback runs. Since their
    // buttons depend on the member's role, they are chosen anew at the next opening.
    if (action != MemberAction::Kick) arrange(-1);
    act_(action, player);
  });
}

// Makes room below the opened row (-1: none), brings its strip into view and closes those of the others.
void SociatyMainSelectedPanel::arrange(int opened) {
  opened_ = opened;
  Node& inner = list_->inner();
  float before = inner.height(), step = SociatyMainSelectedBox::kSize.height;
  // Ten rows need 10 * 88 + 10 = 890, and 966 with a strip open.
  list_->setInnerSize({list_->width(), float(list_->count()) * step + kTopGap + (opened < 0 ? 0 : kStrip)});
  for (int i = 0; i < list_->count(); ++i) {
    auto* row = list_->cell<SociatyMainSelectedBox>(i);
    if (!row) continue;
    if (i != opened) row->closeDetailed();
    // A slide still under way would pull the row towards its former place.
    row->stopAllActions();
    row->setY(row->y() + inner.height() - before);  // where it was, in a content of another height
    // y counts from the bottom of the content. With ten rows and row 2 open, row 2 rests at 966 -
    // 10 - 264 = 692 and row 3 at 528, which leaves 692 - 528 - 88 = 76 between them for the
    // strip.
    float rest = inner.height() - kTopGap - float(i + 1) * step - (opened >= 0 && i > opened ? kStrip : 0);
    row->runAction(act::ease(Ease::SineOut, act::moveTo(kSlide, {row->x(), rest})));
  }
  list_->stop();
  // `below` is the lower edge of the strip, `room` how far the content can scroll. The list moves
  // only if that edge lies under the visible part. With the last of ten rows open, `below` is 966
  // - 10 - 880 - 76 = 0, which scrolls to 100 percent, the very end.
  float below = inner.height() - kTopGap - float(opened + 1) * step - kStrip, room = inner.height() - list_->height();
  if (opened >= 0 && below < -inner.y()) list_->scrollToPercent(100 - below / room * 100, kSlide);
}

}  // namespace zaro
