// A logged-in player whose record a test changes on the server, and who asks the server without screens.
#pragma once
#include "engine/clock.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "proto/login.pb.h"
#include "support/game_test.h"

namespace zaro {

class PlayerTest : public GameTest {
 protected:
  void edit(const std::function<void(server::Player&)>& change) {
    server_->perform([&] { change(*server_->sessionOf(g_roleData->player.id)->player); });
    ask<proto::HeartbeatRes>(proto::HeartbeatReq());
    play(0.1f);
  }
  template <class Reply>
  Reply ask(const Message& request) {
    Reply got;
    bool done = false;
    g_socketManager->request<Reply>(
        request, nullptr, [&](const Reply& reply) { got = reply, done = true; },
        [&](const RequestFailure& failure) { refusal = failure.status, done = true; }, {.ownErrors = true});
    refusal = 0;
    for (int i = 0; i < 300 && !done; ++i) frame();
    EXPECT_TRUE(done);
    return got;
  }

  // A login now would bring the same as what the client holds.
  void expectSame() {
    proto::PlayerRes record;
    server_->perform([&] { record = server_->sessionOf(g_roleData->player.id)->player->record(); });
    auto& player = record.player();
    auto& mine = g_roleData->player;
    EXPECT_EQ(mine.gold, player.gold());
    EXPECT_EQ(mine.diamond, player.diamond());
    EXPECT_EQ(mine.energy, player.energy());
    EXPECT_EQ(mine.level, player.level());
    EXPECT_EQ(mine.xp, player.xp());
    EXPECT_EQ(mine.last_level, player.last_level());
    ASSERT_EQ(int(g_roleData->heroes.size()), record.heroes_size());
    for (auto& hero : record.heroes()) {
      ClientHero fresh;
      fresh.updateData(hero);
      ClientHero* held = g_roleData->getHeroByEntry(hero.entry());
      ASSERT_TRUE(held);
      EXPECT_EQ(held->unit.values(), fresh.unit.values()) << hero.entry();
      EXPECT_EQ(held->base_unit.values(), fresh.base_unit.values());
      EXPECT_EQ(held->items, fresh.items);
      EXPECT_EQ(held->spells, fresh.spells);
      EXPECT_EQ(held->runes.size(), fresh.runes.size());
      EXPECT_EQ(std::tuple(held->level, held->star, held->quality, held->ability, held->xp),
                std::tuple(fresh.level, fresh.star, fresh.quality, fresh.ability, fresh.xp));
    }
    EXPECT_EQ(int(g_roleData->inventory.size()), record.inventory_size());
    for (auto& stock : record.inventory())
      EXPECT_EQ(g_roleData->getItemNum(stock.entry()), stock.amount()) << stock.entry();
    for (auto& angel : record.angels())
      EXPECT_EQ(g_roleData->getAngelByEntry(angel.angel_entry())->serverInfo->SerializeAsString(),
                angel.SerializeAsString());
  }

  int refusal = 0;
};

}  // namespace zaro
