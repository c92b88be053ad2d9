// The rankings of both wars: players and guilds, by day and by season. A ranking is asked for once, page after page.
#pragma once
#include <map>

#include "features/guildwar/war_window.h"
#include "net/net_manager.h"
#include "proto/guildwar.pb.h"
#include "widgets/mm_tab_group.h"
#include "widgets/rank_row.h"

namespace zaro {

class WarRankUI : public WarWindow {
 protected:
  struct Tab {
    int type;
    const char *title, *who, *value;  // text keys: on the tab, and above two columns
  };
  void ctor(const OpenArgs& data, bool season, const std::vector<Tab>& tabs, const char* prizes);
  virtual void ask(int type, int page) = 0;  // answers with add

  struct Row {
    RankEntry entry;
    std::function<void()> tapped{};
  };
  struct Ranking {
    std::vector<Row> rows{};
    std::string own{};  // the line below the list
    int64_t ownRank = 0;
    bool award = false;  // waits to be taken
    double prizeFactor = 1;
    bool isComplete = true;  // no further page
  };
  void add(int type, int page, Ranking ranking);
  virtual void takeAward(int, MMSButton&) {}
  void awardTaken(int type);

  // A player's row; a tap leads to his card.
  Row playerRow(const proto::WarPlayerRank& player, size_t rank) const;
  static std::string rankText(int64_t rank);
  std::function<void(const RequestFailure&)> refused(int type);  // shows that there is nothing

 private:
  void showRanking(int type);
  void showHelp();
  void askAgain();

  std::vector<Tab> tabs_;
  const char* prizes_ = "";
  bool season_ = false;  // its prizes come by letter only
  std::map<int, Ranking> rankings_;
  int type_ = 0;
  Ref<MMSTabGroup> group_;
  Ref<Node> content_;
};

// The first war: of the day, or of the season.
struct WarRankOpen {
  bool season = false;
};
class SociatyRankUI : public WarRankUI {
 public:
  void ctor(const OpenArgs& data);  // a WarRankOpen

 protected:
  void ask(int type, int page) override;
  void takeAward(int type, MMSButton& button) override;

 private:
  int totalMines_ = 0;  // of the war
};

// The second war: of its season.
class GuildBattleRankUI : public WarRankUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void ask(int type, int page) override;

 private:
  enum RankType { Players, Guilds };
};

}  // namespace zaro
