// What the store has sold: diamonds, the month card, and VIP experience for every one of them; and the reward for the
// first payment.
#include "base/log.h"
#include "proto/player.pb.h"
#include "proto/signin.pb.h"
#include "server/game_server.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "tables/row_kinds.h"
#include "tables/store.h"
#include "tables/vip.h"

namespace zaro::server {

using namespace proto;

// Books what the store has sold and pays the reward for the first payment. A purchase gives
// diamonds with a rebate, may extend the month card, adds VIP experience and raises the level. It
// leaves a record, by which later purchases of the same goods are counted, and sets paid_user,
// which opens the reward.
void answerRecharge(GameServer& server) {
  server.onPurchase([&](Session& session, const std::string& product) {
    Player& player = *session.player;
    // product may be a row's entry or its product_id; a match by product_id wins.
    Row goods = server.row("mall", "entry", toInt(product));
    for (auto& row : server.table("mall"))
      if (row.text("product_id") == product) goods = row;
    if (!goods) return trace("nobody sells %s", product.c_str());
    int entry = int(goods.integer("entry"));
    int before = 0;
    // Counted before this purchase is recorded, so the first one passes 0 to rebateOf.
    for (auto& record : player.record().records()) before += record.entry() == entry;
    player.give(COST_CASH_TYPE, goods.integer("amount") + rebateOf(goods, before));

    auto& info = player.info();
    // A card with 10 days left then runs for 40, while one that has run out starts from now.
    if (entry == kMonthCard) info.set_vvip1(std::max(info.vvip1(), server.now()) + 30 * 86400);
    info.set_paid_user(1);
    info.set_paycount(info.paycount() + int(goods.integer("price")));
    // The rebate brings no experience.
    info.set_vip_xp(info.vip_xp() + int(goods.integer("amount")));
    Row levels = server.row("vip_info", "entry", VipRow::Experience);
    // One purchase can climb several levels. The test for kTopVip comes first, so no column beyond
    // the top level is read.
    while (info.vip() < kTopVip && info.vip_xp() >= levels.integer(vipColumn(info.vip() + 1)))
      info.set_vip(info.vip() + 1);

    player.record().add_records()->set_entry(entry);
    RechargeNtf told;
    told.mutable_record()->set_entry(entry);
    session.push(told);
  });

  server.on<FirstRechargeRewardReq, FirstRechargeRewardRes>(
      [](Session& session, const FirstRechargeRewardReq&, FirstRechargeRewardRes& reply) {
        auto& waiting = *session.player->record().mutable_first_recharge_reward();
        if (!session.player->info().paid_user()) return status::kNotReached;
        if (waiting.empty()) return status::kAlreadyDone;
        append(reply.mutable_prizes(), session.player->give({waiting.begin(), waiting.end()}));
        // The empty list is the mark that the reward has been taken.
        waiting.Clear();
        return 0;
      });
}

}  // namespace zaro::server
