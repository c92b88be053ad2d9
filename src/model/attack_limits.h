// How often a player may attack in an arena, and what more of it costs, as the server told it last. The constants begin
// with the arena's name: ARENA_ATTACK_COUNT and TOP_ARENA_ATTACK_COUNT, ..._BUY_ATTACK_COUNT, ..._MAX_ATTACK_COUNT,
// ..._ATTACK_COST, ..._REFRESH_ENEMY_COST, ..._ATTACK_CD_COST.
#pragma once
#include <cstdint>
#include <string>

namespace zaro {

struct AttackLimits {
  std::string arena{};
  int64_t done = 0, bought = 0;  // attacks and purchases today
  int64_t refreshed = 0;         // how often others were asked for today
  int64_t ready = 0;             // when the next attack may begin, by the server's clock
  int64_t bonus = 0;             // free attacks beyond the common ones

  AttackLimits() = default;
  template <class Reply>
  AttackLimits(const char* arena, const Reply& reply, int64_t bonus = 0)
      : arena(arena),
        done(reply.daily_count()),
        bought(reply.paid_count()),
        refreshed(reply.refresh_count()),
        ready(reply.cd_time()),
        bonus(bonus) {}

  int64_t usual() const;  // a day, without purchases
  int64_t left() const;
  bool isCooling() const;
  bool mayBuy() const;
  int64_t perPurchase() const;
  int64_t attackPrice() const;
  int64_t refreshPrice() const;  // 0: free
  int64_t clearPrice() const;    // of the rest of the cool-down

 private:
  std::string constant(const char* name) const;
};

}  // namespace zaro
