/*
 * Shows which guild members the player can help with training and who has helped the player.
 * SociatyTrainData turns the reply into sorted, filtered lists, and SociatyTrainUI draws them as
 * rows beside the two counts. If g_guild->help is already known it is drawn at once, otherwise it
 * is asked for; GUILD_HELP_TOLD redraws everything. A tap on a member's button fetches that
 * member's training and then opens another screen with it.
 */
#include "features/guild/sociaty_train.h"

#include <algorithm>

#include "features/guild/member_list.h"
#include "features/guild/own_guild.h"
#include "features/guild/train_view.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/time_text.h"
#include "shell/function_type.h"
#include "shell/open/guild_open.h"
#include "widgets/game_ui_tools.h"
#include "widgets/list_refresh.h"

namespace zaro {

constexpr Size kWindow{1080, 604}, kMember{620, 112}, kLog{316, 132};

// Works on copies of the lists, so changing a status and sorting leave the stored reply as it was.
SociatyTrainData::SociatyTrainData(const proto::HelpInfoRes& reply)
    : trainTimes(reply.train_times()),
      traineeTimes(reply.trainee_times()),
      trainees(reply.trainees().begin(), reply.trainees().end()) {
  std::vector<proto::HelpLog> helps(reply.traineelogs().begin(), reply.traineelogs().end());
  // Sorts while the times are still raw values, since the log keeps them only as text. Helps at
  // the same time are ordered by the helper's id, so their order stays the same from one refresh
  // to the next.
  std::sort(helps.begin(), helps.end(), [](auto& a, auto& b) {
    return std::pair(a.train_time(), a.trainer_id()) < std::pair(b.train_time(), b.trainer_id());
  });
  for (auto& help : helps) {
    // Leaves out the player's own entries and those without a unit or a helper's name, as the
    // log's sentences need both names.
    if (help.trainer_id() == g_roleData->player.id || !help.trainee_refer_id() || help.trainer_name().empty()) continue;
    // Heroes and angels lie in different tables under different key columns, so the type has to
    // choose both together.
    bool hero = help.trainee_refer_type() == UnitKind::Hero;
    Row unit = g_dataManager->getRow(hero ? "hero_info" : "angel_info", help.trainee_refer_id(),
                                     hero ? "entry" : "angel_entry");
    traineeLogs.push_back({getChangeTime(help.train_time()), help.trainer_name(), unit.text("name")});
  }
  // With no helps left, each member who could still be helped gets a status that disables the
  // button. This must precede the sorting below, which uses the status as its first key.
  if (trainTimes == 0) {
    for (auto& member : trainees) {
      if (member.trainee_status() != proto::Trainee::WAS_HELPED &&
          member.trainee_status() != proto::Trainee::NEEDS_NONE)
        member.set_trainee_status(proto::Trainee::NO_HELP_LEFT);
    }
  }
  // Orders by status, then role, then level from high to low: the level is negated, so 40 comes
  // before 25 because -40 is less than -25. Members equal in all three keep the order of the
  // reply.
  std::stable_sort(trainees.begin(), trainees.end(), [](auto& a, auto& b) {
    return std::tuple(a.trainee_status(), a.trainee_role(), -a.trainee_level()) <
           std::tuple(b.trainee_status(), b.trainee_role(), -b.trainee_level());
  });
}

namespace {

class SociatyTrainHeroRender : public MMWidget {
 public:
  // Builds one member's row. Someone already helped, or in need of nothing, gets a green text and
  // no button, and `help` is then dropped. The others get a button, which is disabled when the
  // player has no helps left.
  void ctor(const proto::Trainee& member, int index, std::function<void(MMSButton&)> help) {
    setContentSize(kMember);
    const float middle = kMember.height / 2;
    auto ground = createScale9Sprite(g_load_ui + "sociatytrainHeroRenderBg.png", {30, 30, 30, 30},
                                     {kMember.width, kMember.height - 8}, {0, 0});
    ground->setY(4);
    addChild(ground);
    addPlayer(*this,
              {member.trainee_name(), member.trainee_level(), member.trainee_avatar(), member.trainee_avatar_type()});
    constexpr float x = kMember.width - 110;
    int status = member.trainee_status();
    if (status == proto::Trainee::WAS_HELPED || status == proto::Trainee::NEEDS_NONE) {
      add_txt(24, getTxt(status == proto::Trainee::WAS_HELPED ? "f00103" : "f00104"), x, middle, this,
              {.color = C3_GREEN});
      return;
    }
    auto button =
        add_btn(g_load_ui + "btn_green.png", "btn_help_" + toText(index), x, middle, this, getTxt("f00102"), 24);
    button->setEnabled(status != proto::Trainee::NO_HELP_LEFT);
    // Captures the bare pointer because the button owns this handler; a Ref in it would make the
    // button keep itself alive. The pointer is good whenever the handler runs, as the button
    // itself calls it.
    button->setOnClickHandlerWithSound([help = std::move(help), button = button.get()] { help(*button); });
  }
};

class SociatyTrainLogRender : public MMWidget {
 public:
  void ctor(const SociatyTrainData::Log& log) {
    setContentSize(kLog);
    add_txt(20, log.trainTime, 14, 112, this, {.anchor = {0, 0.5f}, .color = C3_GRAY});
    line({{.text = log.trainerName, .fontSize = 22, .color = C3_YELLOW_GOLD, .gap = 4},
          {.text = getTxt("f00105"), .fontSize = 22}},
         82);
    line({{.text = log.objName, .fontSize = 22, .color = C3_YELLOW_GOLD, .gap = 4},
          {.text = getTxt("f00106"), .fontSize = 22}},
         52);
    add_txt(20, getTxt("m00300"), 14, 24, this, {.anchor = {0, 0.5f}, .color = C3_GRAY});
  }

 private:
  // Puts pieces of different colours on one line, starting at the same left edge of 14 as the
  // other texts of the entry.
  void line(const std::vector<ContentItem>& items, float y) {
    auto content = createContentNode(items);
    content->setAnchor(0, 0.5f);
    content->setPosition(14, y);
    addChild(content);
  }
};

}  // namespace

void SociatyTrainUI::ctor(const OpenArgs& data) {
  GuildUI::ctor(data, kWindow, getTxt("c00251"));
  auto ground = [this](float x, float y, Size size) {
    auto made = createScale9Sprite(g_load_ui + "store_innerBg1.png", {30, 30, 30, 30}, size, {0, 0});
    made->setPosition(x, y);
    addChild(made);
  };
  ground(30, 434, {340, 90});
  ground(30, 36, {340, 386});
  ground(386, 36, {660, 488});
  auto list = [this](float x, float width, float height, Size cell) {
    auto made = createListView(x, 44, width, height);
    made->setCellSize(cell);
    addChild(made);
    return made;
  };
  // Each list stays inside its plate: the log runs from 42 to 358 on a plate from 30 to 370, the
  // members from 406 to 1026 on one from 386 to 1046.
  logs_ = list(42, kLog.width, 370, kLog);
  members_ = list(406, kMember.width, 472, kMember);
  noLogs_ = add_txt(22, getTxt("f00115"), 200, 230, this,
                    {.dimensions = {250, 0}, .hAlign = HAlign::Center, .color = C3_GRAY});
  noMembers_ = add_txt(22, getTxt("f00114"), 716, 280, this, {.color = C3_GRAY});
  // Registered before asking, so the answer finds its listener. The lists and the labels for empty
  // lists must exist by now, because updateAllInfo uses them without checking.
  addEventListener(GUILD_HELP_TOLD, this, &SociatyTrainUI::updateAllInfo);
  if (g_guild->help) updateAllInfo();
  else g_guild->help.ask();
}

void SociatyTrainUI::updateAllInfo() {
  SociatyTrainData info(*g_guild->help);
  // The counts hang on a node of their own, which is replaced as a whole; otherwise new numbers
  // would be drawn over the old ones. On the first call there is none yet.
  if (counts_) counts_->removeFromParent();
  counts_ = make<Node>();
  addChild(counts_);
  auto count = [this](const char* key, int value, Color color, float y) {
    add_txt(24, getTxt(key), 52, y, counts_.get(), {.anchor = {0, 0.5f}});
    add_txt(26, toText(value), 280, y, counts_.get(), {.color = color})->setName(key);
  };
  count("c00252", info.trainTimes, C3_GREEN, 500);
  count("c00253", info.traineeTimes, C3_YELLOW_GOLD, 460);

  noMembers_->setVisible(info.trainees.empty());
  // The row's handler keeps its own copy of the member, since `info` is gone when this method
  // returns and a tap comes later.
  refreshList(*members_, info.trainees, [this](const proto::Trainee& member, int index) {
    return make<SociatyTrainHeroRender>(member, index,
                                        [this, member](MMSButton& button) { openMember(button, member); });
  });
  noLogs_->setVisible(info.traineeLogs.empty());
  refreshList(*logs_, info.traineeLogs,
              [](const SociatyTrainData::Log& log, int) { return make<SociatyTrainLogRender>(log); });
  logs_->scrollToPercent(100, 0.1f);  // to the latest help
}

// Asks for the member's training and opens the screen from the callback. The button's hold travels
// in that callback as `off` and lasts as long as it does. The member is copied too, and nothing in
// there refers to this screen.
void SociatyTrainUI::openMember(MMSButton& button, const proto::Trainee& member) {
  proto::MemberTrainingReq request;
  request.set_trainee(member.trainee_id());
  g_guild->training.askFor(request, [member, off = button.hold()] {
    g_functionType->openUIById(Sociaty_Trian_Others, TrainViewOpen{.member = member});
  });
}

}  // namespace zaro
