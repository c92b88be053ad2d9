/*
 * Shows the guild's applicants, a row each, with an accept and a refuse button. The panel decides
 * nothing itself: a press hands the button, the player's id and the choice to the callback given
 * to ctor(), which each row copies. The applications are read from g_guild again at every
 * updateData(), so that has to be called whenever they may have changed, and only after ctor() has
 * made the list and the text for an empty one.
 */
#include "features/guild/examine_panel.h"

#include "features/guild/member_list.h"
#include "features/guild/own_guild.h"
#include "services/language_manager.h"
#include "widgets/list_refresh.h"

namespace zaro {

constexpr Size kRow{880, 100};
constexpr float kRankX = 430;

class SociatyMainExamineBox : public MMWidget {
 public:
  void ctor(const proto::GuildApplicant& applicant, const SociatyMainExaminePanel::Decide& decide) {
    // From this rank on a text stands in place of the number: 999999 is still printed, 1000000 is
    // not.
    constexpr int noRank = 1000000;
    setContentSize(kRow);
    const float middle = kRow.height / 2;
    auto ground = createScale9Sprite(g_load_ui + "sociaty_main_selected_box_btn_bg.png", {30, 30, 30, 30},
                                     {kRow.width - 4, kRow.height - 6});
    ground->setPosition(kRow.width / 2, middle);
    addChild(ground);
    addPlayer(*this, {applicant.name(), applicant.level(), applicant.avatar(), applicant.avatar_type()});
    add_txt(24, applicant.arena_rank() >= noRank ? getTxt("w10033") : toText(applicant.arena_rank()), kRankX, middle,
            this);
    auto button = [&](const char* picture, const char* name, const char* key, float x, bool accepted) {
      auto made = add_btn(g_load_ui + picture, name, x, middle, this, getTxt(key), 24);
      made->setScale(0.9f);
      // The id is copied because the click comes long after `applicant` may be gone. The button
      // goes in as a plain pointer, since a Ref held by its own handler would keep it alive.
      made->setOnClickHandlerWithSound(
          [decide, accepted, player = applicant.player_id(), made = made.get()] { decide(*made, player, accepted); });
    };
    button("btn_green.png", "btn_accept", "w10034", 605, true);
    button("btn_red.png", "btn_refuse", "w10035", 780, false);
  }
};

void SociatyMainExaminePanel::ctor(Decide decide) {
  decide_ = std::move(decide);
  Size size = SociatyMainSelectedPanel::kSize;
  setContentSize(size);
  add_txt(22, getTxt("c00294"), 180, size.height - 18, this, {.color = C3_GOLD});
  // The list begins at x = 10, so the heading adds 10 to meet the column in the rows.
  add_txt(22, getTxt("c00295"), kRankX + 10, size.height - 18, this, {.color = C3_GOLD});
  list_ = createListView(10, 0, kRow.width, size.height - 36);
  list_->setCellSize(kRow);
  addChild(list_);
  none_ = add_txt(34, getTxt("w10036"), size.width / 2, size.height / 2, this, {.color = C3_WHITE2});
}

void SociatyMainExaminePanel::updateData() {
  auto& applications = g_guild->guild().applications();
  none_->setVisible(applications.empty());
  refreshList(
      *list_, std::vector(applications.begin(), applications.end()),
      [this](const proto::GuildApplicant& applicant, int) { return make<SociatyMainExamineBox>(applicant, decide_); });
}

}  // namespace zaro
