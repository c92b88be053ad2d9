// What a store sells: the slots that the server has filled for this player, joined with the tables. The last list of
// every store is kept from login to logout, so that a shop opens without asking again.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "model/told.h"
#include "proto/shop.pb.h"
#include "tables/row.h"
#include "tables/store.h"
#include "tables/store_types.h"

namespace zaro {

// One slot.
struct NormalShopItemData {
  // `specialEntry` is the item that the legends merchant takes in place of money.
  explicit NormalShopItemData(const proto::StoreGood& good, int specialEntry = 0);

  int merchandise;
  bool buy;      // sold to the player
  int discount;  // percent to pay; 0 for none
  Row shopVo;    // its merchandise_info row, and what that sells: empty for goods that the tables don't know
  Row itemVo;
  int specialEntry;
  bool isUnlock = false;  // can only be looked at: it isn't on sale now

  static constexpr int64_t kNoPrice = -1;
  int64_t price() const;  // after the discount
  int64_t owned() const;  // of what it is paid in
  bool isAffordable() const { return price() != kNoPrice && owned() >= price(); }
  std::string costPicture() const;
};

struct NormalShopAllItemData {
  explicit NormalShopAllItemData(const proto::StoreRecord& record);

  int store;
  int64_t lastupdate;
  int specialEntry;
  std::optional<bool> isShowRefreshBtn;         // unless the server leaves it as it was
  std::vector<NormalShopItemData> merchandise;  // by the server's slots; but for merchants, up to the first empty one

  // The server renews every list at certain times of the day.
  static Renewal renewal(int store);
  static std::string nextRefresh(int store);  // "今天12:00"
  bool isOutdated() const { return lastupdate < renewal(store).last; }
};

// Each store tells its own news, so that only those are asked for that somebody looks at.
Event<> goodsTold(int store);

class StoreGoods : public Told<proto::StoreReq, proto::StoreRes> {
 public:
  explicit StoreGoods(int store);
  void onPurchase() { ++purchases_; }  // call it with each purchase: the answer doesn't name the store
  void onSold(int slot, int merchandise);

 private:
  void onList(const proto::StoreRes& reply);
  int store_, purchases_ = 0;
};

class NormalShopData {
 public:
  NormalShopData();
  StoreGoods& of(int store) { return stores_.try_emplace(store, store).first->second; }
  std::optional<NormalShopAllItemData> find(int store);  // none before its first list

 private:
  std::map<int, StoreGoods> stores_;
};

extern NormalShopData* g_normalShopData;  // from login to logout

}  // namespace zaro
