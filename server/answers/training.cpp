// Training slots: opened and raised for diamonds; what trains in them gains experience all the time.
#include "tables/training.h"

#include <algorithm>

#include "proto/guild_state.pb.h"
#include "proto/training.pb.h"
#include "proto/training_state.pb.h"
#include "proto/unit_kind.h"
#include "server/game_server.h"
#include "server/rules/status.h"
#include "server/training.h"
#include "tables/row_kinds.h"
#include "tables/store_types.h"

namespace zaro::server {

using namespace proto;

namespace {

// Turns elapsed time, diamonds and training scrolls into slots and experience kept in a player's
// TrainingState. A Training is built for one request and works directly on that state. passTime
// pays the experience owed since counted_at and opens slots that cost nothing. Gains go through
// gain, which grows the unit and adds to the slot's addxp; tell hands that sum to the client and
// sets it back to zero. A slot is found by its train number, and refer_type with refer_id name the
// hero or angel in it, a refer_id of 0 meaning an empty slot.
class Training {
 public:
  Training(GameServer& server, Player& player)
      : server_(server), player_(player), state_(player.state<TrainingState>()) {}

  // The experience since the last time, and slots that came with a level: those of the nobility, and free ones.
  void passTime() {
    // At least 1, because the period is a divisor below.
    int64_t period = std::max<int64_t>(1, server_.variable("TRAIN_MIN_DURATION"));
    // The first call starts the clock at the present, so nothing is paid for the time before it.
    if (!state_.counted_at()) state_.set_counted_at(server_.now());
    // Rounds down to whole periods. With a period of 60, counted_at 1000 and now 1150, until
    // becomes 1120, and the other 30 seconds count towards the next call.
    int64_t from = state_.counted_at(), until = from + (server_.now() - from) / period * period;
    state_.set_counted_at(until);
    for (auto& slot : *state_.mutable_trains()) {
      // Counted from one fixed moment, so that no fraction is lost, however often somebody looks.
      auto learned = [each = hourly(slot)](int64_t time) { return int64_t(each * double(time) / 3600); };
      // The difference of two rounded totals is paid. At 100 an hour, the times 1000, 1060, 1120
      // and 1180 give totals of 27, 29, 31 and 32, so three minutes pay 2, 2 and 1, exactly 5.
      // Both ends must use the same rate for this to hold.
      if (slot.refer_id() && until > from) gain(slot, learned(until) - learned(from));
    }
    for (auto& row : server_.table("train_info")) {
      int entry = int(row.integer("entry"));
      // Quality 1 is the state in which a slot opens, so a price of 0 diamonds there means that
      // the slot needs no purchase.
      bool free = isNobleSlot(row) || !server_.row("train_quality", "train", entry, "quality", 1).integer("diamond");
      // This runs on each call, so find keeps a slot that is already open from being added twice.
      if (free && lacks(row) == SlotLacks::Nothing && !find(entry)) open(entry);
    }
  }

  // Tells which requirement of the slot the player misses, if any. Both the free opening and the
  // purchase ask here, so they follow the same rule.
  SlotLacks lacks(const Row& slot) {
    auto& info = player_.info();
    return slotLacks(slot, info.level(), info.vip(), info.nobility_level());
  }
  // Points into the player's state, so changes through it are kept. Null means that the slot has
  // not been opened.
  TrainSlot* find(int train) {
    for (auto& slot : *state_.mutable_trains())
      if (slot.train() == train) return &slot;
    return nullptr;
  }
  // Checks nothing: callers make sure that the requirements are met, the price is paid and no slot
  // with this number exists. The new slot is empty, since refer_id stays 0.
  TrainSlot& open(int train) {
    TrainSlot& slot = *state_.add_trains();
    slot.set_train(train);
    slot.set_quality(1);
    slot.set_refer_type(int(UnitKind::Hero));
    return slot;
  }
  // Any type other than hero or angel counts as not owned, which also refuses unknown types sent
  // by a client.
  bool owns(int type, int unit) {
    return type == UnitKind::Hero ? player_.hero(unit) != nullptr
                                  : type == UnitKind::Angel && player_.angel(unit) != nullptr;
  }
  // Type and id are compared together, so hero 5 in training does not block angel 5.
  bool isTraining(int type, int unit) {
    return std::any_of(state_.trains().begin(), state_.trains().end(),
                       [&](auto& slot) { return slot.refer_type() == type && slot.refer_id() == unit; });
  }
  Row quality(const TrainSlot& slot, int quality) {
    return server_.row("train_quality", "train", slot.train(), "quality", quality);
  }

  // How many of so many scrolls the unit can use: those beyond its highest level would be wasted.
  int usable(const TrainSlot& slot, int64_t amount, double each) {
    ServerHero* hero = slot.refer_type() == UnitKind::Hero ? player_.hero(slot.refer_id()) : nullptr;
    ServerAngel* angel = slot.refer_type() == UnitKind::Angel ? player_.angel(slot.refer_id()) : nullptr;
    // An empty slot, or one whose unit the player no longer has, can use nothing.
    if (!hero && !angel) return 0;
    auto& units = server_.units();
    auto after = [&](int64_t scrolls) {
      // Tries the growth out on a copy of level and experience; the unit itself is not touched.
      auto then = units.grow(hero ? UnitRules::Grows::Hero : UnitRules::Grows::Angel,
                             {hero ? hero->level() : angel->level(), hero ? hero->xp() : angel->exp()},
                             int64_t(double(scrolls) * each), units.highestLevel(player_.info().level()));
      // Pairs compare by level first and by experience second, so a higher level wins even with
      // less experience in it.
      return std::pair(then.level, then.xp);
    };
    // Binary search for the smallest number of scrolls that brings the unit as far as all of them
    // would. If 7 of 10 are enough, it tries 5 (too few), 8, 7 and 6 (too few) and ends at 7. If
    // even the full amount changes nothing, the answer is 0. It relies on more scrolls never
    // leading to a lower result.
    int64_t least = 0;
    for (int64_t most = amount; least < most;) {
      int64_t middle = (least + most) / 2;
      if (after(middle) < after(amount)) least = middle + 1;
      else most = middle;
    }
    return int(least);
  }

  // addxp collects the gains of several calls until tell reports them.
  void gain(TrainSlot& slot, int64_t xp) {
    if (slot.refer_type() == UnitKind::Hero) {
      if (ServerHero* hero = player_.hero(slot.refer_id())) player_.growHero(*hero, xp);
    } else if (ServerAngel* angel = player_.angel(slot.refer_id())) {
      player_.growAngel(*angel, xp);
    }
    slot.set_addxp(int(slot.addxp() + xp));
  }

  // As the client sees it; what was gained is told once.
  TrainSlot tell(TrainSlot& slot) {
    ServerHero* hero = slot.refer_type() == UnitKind::Hero ? player_.hero(slot.refer_id()) : nullptr;
    ServerAngel* angel = slot.refer_type() == UnitKind::Angel ? player_.angel(slot.refer_id()) : nullptr;
    // Level and experience in the slot are copies, refreshed from the unit whenever the slot is
    // told.
    slot.set_level(hero ? hero->level() : angel ? angel->level() : 0);
    slot.set_exp(hero ? hero->xp() : angel ? angel->exp() : 0);
    Row level = server_.row("xp_for_level", "lvl", slot.level());
    slot.set_maxexp(int(level.integer(angel ? "angel_xp_for_next_level" : "hero_xp_for_next_level")));
    // Copied before addxp is cleared, otherwise the client would be told a gain of 0.
    TrainSlot told = slot;
    slot.set_addxp(0);
    return told;
  }

 private:
  // The rate depends on the player's level as well as on the slot's quality.
  double hourly(const TrainSlot& slot) {
    Row more = server_.row("train_level_xp", "level", player_.info().level(), "quality", slot.quality());
    return trainedInAnHour(quality(slot, slot.quality()), more, server_.variable("TRAIN_MIN_DURATION"));
  }

  GameServer& server_;
  Player& player_;
  TrainingState& state_;
};

}  // namespace

// Asks whether a single point of experience would still change the unit. An empty slot gives
// false.
bool canLearn(GameServer& server, Player& owner, const TrainSlot& slot) {
  return Training(server, owner).usable(slot, 1, 1) > 0;
}

void answerTraining(GameServer& server) {
  // When the last answer got lost, `reply` holds it again: the gains that it told are added to the new ones.
  auto tellSlots = [&](Session& session, TrainInfoRes& reply) {
    Training training(server, *session.player);
    training.passTime();
    TrainInfoRes unheard;
    // Moves the unheard slots out, which leaves the reply's list empty to be filled afresh.
    unheard.mutable_trains()->Swap(reply.mutable_trains());
    for (auto& slot : *session.player->state<TrainingState>().mutable_trains()) {
      // A copy in the reply, so adding the unheard gains below leaves the stored slot alone.
      TrainSlot& told = *reply.add_trains() = training.tell(slot);
      for (auto& before : unheard.trains()) {
        // Matched by unit and not by slot: an unheard 50 and a new 30 are told as 80, even if the
        // unit has changed slots since.
        if (before.refer_type() == told.refer_type() && before.refer_id() == told.refer_id())
          told.set_addxp(told.addxp() + before.addxp());
      }
    }
  };
  server.tellOnce<TrainInfoReq, TrainInfoRes>(
      [&server, tellSlots](Session& session, const TrainInfoReq& request, TrainInfoRes& reply) {
        tellSlots(session, reply);
        for (auto& item : server.table("item_info"))
          if (item.integer("class") == ItemClass::TrainingScroll) reply.add_items(int(item.integer("entry")));
        // The swap takes the news out of the stored state, so it is shown once. Requests with
        // another op leave it waiting.
        if (request.op() == TrainInfoReq::SCREEN_OPENED)
          reply.mutable_logs()->Swap(session.player->state<GuildLife>().mutable_news());
        return 0;
      },
      tellSlots);

  server.on<TrainUpgradeReq, TrainUpgradeRes>(
      [&](Session& session, const TrainUpgradeReq& request, TrainUpgradeRes& reply) {
        Player& player = *session.player;
        Training training(server, player);
        Row info = server.row("train_info", "entry", request.train());
        if (!info) return status::kNotFound;
        TrainSlot* slot = training.find(request.train());
        if (!slot) {
          // Slots of the nobility can't be bought; passTime opens them once the rank is reached.
          if (isNobleSlot(info)) return status::kNotReached;
          if (SlotLacks lacks = training.lacks(info); lacks != SlotLacks::Nothing)
            return lacks == SlotLacks::Vip ? status::kVipTooLow : status::kLevelTooLow;
        }
        // The price stands in the row of the quality to be reached: a slot at quality 3 pays what
        // row 4 says, an unopened one what row 1 says.
        Row next = server.row("train_quality", "train", request.train(), "quality", slot ? slot->quality() + 1 : 1);
        if (!next) return status::kAtTop;
        // Payment is the last step that can refuse, so a refused request changes no slot.
        if (int refused = player.pay(COST_CASH_TYPE, next.integer("diamond"))) return refused;
        if (slot) slot->set_quality(slot->quality() + 1);
        else slot = &training.open(request.train());
        *reply.mutable_train() = training.tell(*slot);
        return 0;
      });

  server.on<TrainUseReq, TrainUseRes>([&](Session& session, const TrainUseReq& request, TrainUseRes& reply) {
    Player& player = *session.player;
    Training training(server, player);
    // Must come before the unit changes. All slots share one counted_at, so a unit put in first
    // would be paid for time before it came.
    training.passTime();
    TrainSlot* slot = training.find(request.train());
    if (!slot) return status::kNotFound;
    bool in = request.op() == TrainUseReq::PUT_IN;
    if (in && !training.owns(request.refer_type(), request.refer_id())) return status::kNotFound;
    bool here = slot->refer_type() == request.refer_type() && slot->refer_id() == request.refer_id();
    // A unit may be put again into the slot where it is, but not into a second one, where it would
    // gain twice.
    if (in && !here && training.isTraining(request.refer_type(), request.refer_id())) return status::kInTraining;
    slot->set_refer_id(in ? request.refer_id() : 0);
    slot->set_refer_type(request.refer_type());
    // The next unit must not be shown the gains of the one before it.
    slot->set_addxp(0);
    *reply.mutable_train() = training.tell(*slot);
    return 0;
  });

  server.on<TrainItemReq, TrainItemRes>([&](Session& session, const TrainItemReq& request, TrainItemRes& reply) {
    Player& player = *session.player;
    Training training(server, player);
    TrainSlot* slot = training.find(request.train());
    Row item = server.row("item_info", "entry", request.item());
    if (!slot || !slot->refer_id() || !item || item.integer("class") != ItemClass::TrainingScroll)
      return status::kNotFound;
    if (request.amount() < 1) return status::kBadRequest;
    double each = double(item.integer("arg0")) * training.quality(*slot, slot->quality()).number("effect");
    // Cut down before paying: if 10 are asked for and 7 suffice, 7 are taken from the player.
    int amount = training.usable(*slot, request.amount(), each);
    if (!amount) return status::kAtTop;
    if (int refused = player.payItem(request.item(), amount)) return refused;
    // Multiplied first and rounded once, just as usable reckons it, so the unit gets to the level
    // that was foreseen.
    training.gain(*slot, int64_t(amount * each));
    *reply.mutable_train() = training.tell(*slot);
    return 0;
  });

  server.on<BuyMerchandiseReq, BuyMerchandiseRes>(
      [&](Session& session, const BuyMerchandiseReq& request, BuyMerchandiseRes&) {
        Player& player = *session.player;
        Row goods = server.row("merchandise_info", "entry", request.merchandise());
        if (goods.integer("store") != STORE_TYPE_TRAINING) return status::kNotFound;
        // An amount below 1 would turn the price into zero or a negative sum.
        if (request.amount() < 1) return status::kBadRequest;
        if (player.info().level() < goods.integer("min_level")) return status::kLevelTooLow;
        if (int refused = player.pay(int(goods.integer("price_type")), goods.integer("price") * request.amount()))
          return refused;
        player.give(ITEM_TYPE, goods.integer("amount") * request.amount(), int(goods.integer("item")));
        return 0;
      });
}

}  // namespace zaro::server
