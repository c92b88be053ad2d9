// The tavern's kinds of draws: what each costs the player right now, and which card it belongs to.
#pragma once
#include <functional>

#include "model/told.h"
#include "proto/tavern.pb.h"
#include "tables/row.h"
#include "widgets/mm_button.h"

namespace zaro {

inline constexpr Event<> TAVERN_TOLD{"TAVERN_TOLD"};

struct Tavern : Told<proto::GachaInfoReq, proto::GachaInfoRes> {
  Tavern() : Told(TAVERN_TOLD) {
    changedBy<proto::GachaRes>({"next", "gold_next", "gold_gacha", "diamond_gacha", "diamond_ten_gacha"});
  }
};
extern Tavern* g_tavern;  // from login to logout

enum TavernCard { GoldCard = 1, DiamondCard = 2, VipCard = 3 };

// Asks the server for a draw; the button waits for the answer.
using DrawHandler = std::function<void(int gacha, MMSButton& button)>;

TavernCard cardOf(int gacha);
Row gachaInfo(int gacha);
bool isFree(const proto::GachaInfoRes& tavern, int gacha);
int64_t ticketsOwned();         // of those that pay for gold draws
int64_t ticketsFor(int gacha);  // that the draw takes; 0: the player has too few, and it costs money

// "Free", so many tickets, or the price on its plate. Its position is its middle.
Ref<MMNode> createDrawPrice(const proto::GachaInfoRes& tavern, int gacha, bool withCaption = false);

}  // namespace zaro
