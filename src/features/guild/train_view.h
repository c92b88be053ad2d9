// What a member of the guild trains. One of the units can be helped: it learns, and the helper earns gold.
#pragma once
#include <optional>

#include "features/guild/guild_ui.h"
#include "model/level_help.h"
#include "proto/guild.pb.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {

struct TrainViewOpen {
  proto::Trainee member{};
};

class MemberTrainCell : public MMWidget {
 public:
  static constexpr Size kSize{480, 178};
  void ctor(const proto::MemberTraining& unit, int playerLevel, std::function<void(MMSButton& slot)> help);
  int train() const { return unit_.train(); }
  void addExpCall();              // the unit's owner thanks, and coins drop
  void floatExp(int64_t amount);  // the experience comes in

 private:
  bool isFull() const { return levels_->isFull({unit_.refer_level(), unit_.refer_exp()}); }
  void showLevel();

  proto::MemberTraining unit_;
  std::optional<LevelHelp> levels_;
  Ref<MMSButton> slot_;
  Ref<MMProgressBar> bar_;
  Ref<MMLabel> level_, full_;
  Vec2 touchStart_;
  bool hasMoved_ = false;  // the finger was dragged: no click when it leaves
  int dots_ = 0;
};

class TrainView : public GuildUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void showUnits();
  bool hasHelped() const;  // today, as the server knows
  void help(MMSButton& slot, const proto::MemberTraining& unit);
  void onHelped(const proto::HelpTrainingRes& reply);

  TrainViewOpen open_;
  Ref<MMListView> list_;
  Ref<MMLabel> nobody_;
};

}  // namespace zaro
