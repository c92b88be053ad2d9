// The two travelling merchants, who visit the city for a while: when they come and go, and what the player has seen of
// it. The city shows them, their shops sell; both hear of it here and ask the server for nothing.
#pragma once
#include <cstdint>
#include <string>

#include "engine/scheduler.h"
#include "proto/shell.pb.h"
#include "qx/event_manager.h"
#include "tables/store_types.h"

namespace zaro {

namespace proto {
class StoreRes;
}

class Merchant {
 public:
  enum Kind { Mystery = STORE_TYPE_RANDOM, Legends = STORE_TYPE_LEGENDS };
  enum class Visit {
    Away,
    Waits,  // to be called in, or he walks in
    Here,   // stands at his place
  };

  explicit Merchant(Kind kind) : kind(kind) {}
  const Kind kind;
  Visit visit = Visit::Away;
  bool known = false;     // the player has seen that he came
  bool met = false;       // somebody has spoken to him
  bool farewell = false;  // he went unseen: the city says good-bye when it is in sight again

  // Of the visit that the server told last.
  bool byEnergy = false;
  int64_t appearTime = 0, stayTime = 0;  // server seconds; without a stayTime he waits for the player to be there
  int item = 0;                          // what the legends merchant trades
  int64_t remaining() const;

 private:
  friend class Merchants;
  Timer endOfStay_;
};

// One of them came, went or was met: look at him again.
inline constexpr Event<Merchant*> MERCHANT_CHANGE_EVENT{"MERCHANT_CHANGE_EVENT"};
// A merchant came while the player was elsewhere: he should be announced.
inline constexpr Event<Merchant*> MERCHANT_ANNOUNCE_EVENT{"MERCHANT_ANNOUNCE_EVENT"};
// Raised by screens that the player leaves towards the city: time to hear of a merchant who came meanwhile.
inline constexpr Event<> MYSTERY_IS_COME_EVENT{"MYSTERY_IS_COME_EVENT"};

// The mystery merchant has been called for diamonds: he walks in. The panel that asks for it is a screen of its own.
inline constexpr Event<> PURCHASE_MYSTERY_SUCCESS_EVENT{"PURCHASE_MYSTERY_SUCCESS_EVENT"};
inline constexpr char UI_CALL_MERCHANT[] = "mystery.PurchasePanel";

class Merchants : public EventTarget {
 public:
  Merchants();
  Merchant mystery{Merchant::Mystery}, legends{Merchant::Legends};
  Merchant* of(int storeType);      // null for other shops
  void playerIsBack();              // called when a screen opens or the game comes to the front
  void callIn(Merchant& merchant);  // who waited is here from now on
  void sendAway(Merchant& merchant);

 private:
  void onCome(const proto::MerchantComeNtf& message);
  void onGo(const proto::MerchantGoNtf& message);
  void onStore(const proto::StoreRes& reply);
  void stay(Merchant& merchant, const proto::StoreRecord& store);
  void ask(Merchant& merchant);
  void checkArrivals();
};

extern Merchants* g_merchants;  // from login to logout

}  // namespace zaro
