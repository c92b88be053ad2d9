// The rules of all shops, by the rows of store_info, merchandise_info, item_info and mall.
#pragma once
#include <algorithm>
#include <cstdint>
#include <string>

#include "base/text.h"
#include "tables/row.h"
#include "tables/row_kinds.h"

namespace zaro {

// When a list was renewed last, and when it is the next time: "9:00,21:00", in the time of the day that began at
// `midnight`. 0 for a shop that is never renewed.
struct Renewal {
  int64_t last = 0, next = 0;
  std::string clock;  // the next hour as the table writes it

  Renewal(const std::string& times, int64_t midnight, int64_t now) {
    constexpr int64_t day = 86400;
    if (times.empty()) return;
    for (auto& time : split(times, ",")) {
      auto parts = split(time, ":");
      int64_t at = midnight + toInt(parts[0]) * 3600 + (parts.size() > 1 ? toInt(parts[1]) * 60 : 0);
      last = std::max(last, at <= now ? at : at - day);
      int64_t comes = at > now ? at : at + day;
      if (!next || comes < next) {
        next = comes;
        clock = time;
      }
    }
  }
};

// What a slot costs: money, with its discount in percent, or so many of the `coin` that the legends merchant takes (a
// row of item_diamond_info). -1 for goods or coins that nobody knows.
inline int64_t goodsPrice(const Row& goods, int discount, const Row* coin = nullptr) {
  if (!goods) return -1;
  int64_t price = goods.integer("price");
  if (coin) {
    int64_t worth = coin->integer("diamond");
    return worth > 0 ? (price + worth - 1) / worth : -1;
  }
  return discount > 0 ? price * discount / 100 : price;
}

inline bool isExpired(const Row& item, int64_t now) {
  int64_t expires = item.integer("expire_time");
  return expires > 0 && expires <= now;
}

// Whether a shopkeeper takes it off the player's hands: junk, and what expires or has expired.
inline bool isBargain(const Row& item, int64_t now) {
  constexpr int before = 1, after = 2;
  return item.integer("class") == ItemClass::Junk ||
         (item.integer("expire_time") > 0 && item.integer("auto_sell") == (isExpired(item, now) ? after : before));
}
inline constexpr int kMostBargains = 5;

// What a product of the table mall brings on top: more for its first and its second purchase, unless these are off.
inline int64_t rebateOf(const Row& product, int bought, bool first = true, bool second = true) {
  if (bought == 0 && first) return product.integer("first_rebates");
  return product.integer(bought <= 1 && second ? "second_rebates" : "rebates");
}

}  // namespace zaro
