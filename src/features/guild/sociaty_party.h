// The banquets that the player can hold at a free table of the guild's hall. Opens with the table's number (int).
#pragma once
#include <vector>

#include "features/guild/guild_ui.h"
#include "proto/guild.pb.h"
#include "tables/row.h"

namespace zaro {

// What texts and rules call the two kinds of banquets.
struct PartyKind {
  Row row;  // of guild_picnic_info
  int mode() const { return int(row.integer("mode")); }
  std::string name() const;
  std::string food() const;
};

class SociatyPartyRenderBox : public MMWidget {
 public:
  static constexpr Size kSize{880, 216};
  // `price` tells the cost, and how often the player has held one today.
  void ctor(const PartyKind& kind, const proto::BanquetPrice& price, std::function<void(MMSButton& button)> create);

 private:
  void addFood(const char* captionKey, Color color, float x, const std::string& tip, bool masked);
  void checkbtns(const proto::BanquetPrice& price, std::function<void(MMSButton&)> create);
  bool hostGetsNothing(const proto::BanquetPrice& price) const;
  void confirm(MMSButton& button, const proto::BanquetPrice& price, const std::function<void(MMSButton&)>& create);

  PartyKind kind_;
};

class SociatyParty : public GuildUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void onTold();
  void onHallTold();
  void create(MMSButton& button, int mode);

  int table_ = 0;
  bool isFree_ = false;  // a table, as the rows show it
  Ref<MMListView> list_;
};

}  // namespace zaro
