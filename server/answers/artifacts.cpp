// Wearing, feeding, advancing, composing and smelting artifacts. What is worn strengthens every hero.
#include "server/artifacts.h"

#include <set>

#include "proto/player_record.h"
#include "server/bill.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "sim/battle_prototype.h"
#include "tables/growth.h"
#include "tables/row_kinds.h"
#include "tables/smelting.h"

namespace zaro::server {

using namespace proto;

namespace {

// Compares what feeding and advancing can change. The client sends the artifact as it last saw it,
// and a difference means that its picture is out of date.
bool isSame(const Artifact& seen, const Artifact& now) {
  return seen.entry() == now.entry() && seen.level() == now.level() && seen.exp() == now.exp();
}

// Tells the client what an answer has changed for the heroes.
class Strength {
 public:
  // Takes the summary as it is now, so the object must be made before the artifacts change.
  // Otherwise tell() would find no difference.
  Strength(Session& session, Artifacts& own) : session_(session), own_(own), before_(own.summary()) {}

  ArtifactSummary tell() {
    ArtifactSummary now = own_.summary();
    ArtifactStrengthNtf news;
    news.set_ability(now.ability() - before_.ability());
    // New values are added and old ones taken off, by type. 120 now and 100 before give 20; a type
    // that has gone ends up below zero, and a new one keeps its full value.
    std::map<int, int> changes;
    for (auto& attribute : now.base_attrs()) changes[attribute.attr_type()] += attribute.attr_value();
    for (auto& attribute : before_.base_attrs()) changes[attribute.attr_type()] -= attribute.attr_value();
    for (auto& [type, delta] : changes) {
      // Types that came out even are left out of the news.
      if (!delta) continue;
      auto& change = *news.add_attrs();
      change.set_attr_type(type);
      change.set_attr_delta(delta);
    }
    // Finds the sets that are in one summary but not in the other. Called both ways round, it
    // yields first the sets gained and then those lost. Sets are compared by entry alone, so one
    // that merely changed its advance is in neither list.
    auto missing = [](const ArtifactSummary& from, const ArtifactSummary& in, auto add) {
      for (auto& tier : from.set_attrs()) {
        auto same = [&](auto& other) { return other.set_entry() == tier.set_entry(); };
        if (std::none_of(in.set_attrs().begin(), in.set_attrs().end(), same)) add()->set_entry(tier.set_entry());
      }
    };
    missing(now, before_, [&] { return news.add_add(); });
    missing(before_, now, [&] { return news.add_remove(); });
    // The heroes are refreshed before the news goes out, so the server's own values already match
    // what the client is told.
    session_.player->refreshHeroes();
    session_.push(news);
    return now;
  }

 private:
  // These are references, so a Strength must not outlive the request that made it.
  Session& session_;
  Artifacts& own_;
  ArtifactSummary before_;
};

// What the worn artifacts and their sets give to every hero.
void strengthen(GameServer& server, Player& player, proto::UnitAttributes& given) {
  Artifacts own(server, player);
  if (own.worn().empty()) return;
  // Adds to the named attribute instead of replacing it, because other sources of strength may
  // have written there already.
  auto add = [&](const std::string& name, double value) { setNumberIn(given, name, numberIn(given, name) + value); };
  ArtifactSummary all = own.summary();
  for (auto& attribute : all.base_attrs()) {
    // The summary numbers its attributes by type while the unit has named fields; this table joins
    // the two. A type that isn't in it adds nothing.
    for (auto& it : kUnitAttributes)
      if (it.key == typeToKey(attribute.attr_type())) add(it.name, attribute.attr_value());
  }
  for (auto& active : all.set_attrs()) {
    Row tier = server.row("artifact_set", "entry", active.set_entry());
    // An advanced set gives more: 20 percent makes the scale 1.2, so a value of 50 becomes 60.
    double scale = 1 + double(setPercent(server.text("ARTIFACT_SET_ADVANCE_DESCRIPTION"), active.advance())) / 100;
    // One tier may name several attributes, parted by spaces, and each gets the same value.
    for (auto& name : split(tier.text("attributes"), " ")) add(name, tier.number("value") * scale);
  }
}

}  // namespace

void answerArtifacts(GameServer& server) {
  // Hooks the artifacts into the reckoning of a player's strength, so they count wherever the
  // server works it out.
  server.onStrength([&](Player& player, proto::UnitAttributes& given) { strengthen(server, player, given); });

  server.on<ArtifactsReq, ArtifactsRes>([&](Session& session, const ArtifactsReq&, ArtifactsRes& reply) {
    Artifacts own(server, *session.player);
    own.tellWorn(*reply.mutable_equiped());
    *reply.mutable_af_info() = own.summary();
    return 0;
  });

  server.on<ArtifactReq, ArtifactRes>([&](Session& session, const ArtifactReq& request, ArtifactRes& reply) {
    Artifacts own(server, *session.player);
    Artifact* artifact = own.find(request.id());
    if (!artifact) return status::kNotFound;
    *reply.mutable_artifacts() = own.all();
    *reply.mutable_af_info() = own.summary(*artifact);
    *reply.mutable_af_advance_info() = own.nextAdvance(*artifact);
    return 0;
  });

  server.on<ArtifactFeedReq, ArtifactFeedRes>(
      [&](Session& session, const ArtifactFeedReq& request, ArtifactFeedRes& reply) {
        Player& player = *session.player;
        Artifacts own(server, player);
        Artifact* artifact = own.find(request.id());
        if (!artifact) return status::kNotFound;
        // Guards against feeding an artifact that has changed since the client drew it. A client
        // that sends no seen state skips the test.
        if (request.has_seen() && !isSame(request.seen(), *artifact)) return status::kChanged;
        // The bill just gathers costs. Nothing is taken until pay(), so the returns before it
        // leave the player as he was.
        Bill bill(server, player);
        int64_t exp = 0;
        for (auto& stock : request.food().stocks()) {
          // An item is food if it has an exp_score: 3 pieces of 50 bring 150. Amounts below 1 are
          // refused, as they would lower both the sum and the bill.
          int64_t each = server.row("item_info", "entry", stock.entry()).integer("exp_score");
          if (each <= 0 || stock.amount() <= 0) return status::kBadRequest;
          exp += each * stock.amount();
          bill.item(stock.entry(), stock.amount());
        }
        // A set, so that an artifact listed twice is eaten and counted once.
        std::set<int64_t> eaten(request.food().afs().begin(), request.food().afs().end());
        for (int64_t id : eaten) {
          Artifact* food = own.find(id);
          // Worn artifacts can't be eaten, nor can the one being fed, which would vanish under its
          // own pointer.
          if (!food || food->equiped() || food == artifact) return status::kBadRequest;
          // The food passes on the experience put into it, plus its own worth as an item.
          exp += own.totalExp(*food) + server.row("item_info", "entry", food->entry()).integer("exp_score");
        }
        int quality = own.quality(artifact->entry()), cap = player.info().level();
        // No artifact rises above its owner's level. At that cap the need is 0, which tells
        // gainLevels() that there is no next level.
        auto need = [&](int level) { return level < cap ? own.need(level, quality) : 0; };
        LevelGain gain = gainLevels(artifact->level(), artifact->exp(), exp, cap, need);
        // Nothing taken has two reasons: there was food but no room for it, or there was no food
        // at all.
        if (gain.taken <= 0) return exp ? status::kAtTop : status::kBadRequest;
        // Gold is charged for the experience really taken, not for all that was offered: 150 taken
        // at a scale of 2 cost 300. Fractions are cut off.
        bill.gold(int64_t(double(gain.taken) * toNumber(server.text("ARTIFACT_EXP_GOLD_SCALE"))));
        if (int refused = bill.pay()) return refused;
        // Made after the payment and before the first change, so that it holds the old strength.
        Strength strength(session, own);
        artifact->set_level(gain.level);
        artifact->set_exp(int(gain.exp));
        // A copy, because removing the food may move the artifacts in memory; the pointer isn't
        // used after this.
        Artifact fed = *artifact;
        for (int64_t id : eaten) own.remove(id);
        *reply.mutable_af_level_up_info() = own.summary(fed);
        *reply.mutable_af_next_advance_info() = own.nextAdvance(fed);
        *reply.mutable_af_info() = strength.tell();
        own.tellWorn(*reply.mutable_equiped());
        *reply.mutable_artifacts() = own.all();
        return 0;
      });

  server.on<ArtifactAdvanceReq, ArtifactAdvanceRes>(
      [&](Session& session, const ArtifactAdvanceReq& request, ArtifactAdvanceRes& reply) {
        Player& player = *session.player;
        Artifacts own(server, player);
        Artifact* artifact = own.find(request.id());
        if (!artifact) return status::kNotFound;
        if (request.has_seen() && !isSame(request.seen(), *artifact)) return status::kChanged;
        int next = int(own.row(artifact->entry()).integer("next_entry"));
        // A next_entry of 0 marks the last stage. It leaves the recipe empty, which is answered in
        // the same way as a stage without a recipe.
        Row recipe = next ? server.row("item_composite", "item_id", next) : Row();
        if (!recipe) return status::kAtTop;
        // The level asked for stands in the row of the next stage, not in that of the present one.
        if (artifact->level() < own.row(next).integer("needlevel")) return status::kLevelTooLow;
        Bill bill(server, player);  // the first item of the recipe is the artifact itself
        bill.gold(recipe.integer("cost"));
        // The recipe has three numbered columns for further items; those holding 0 are unused.
        for (std::string i : {"1", "2", "3"})
          if (recipe.integer("item" + i)) bill.item(int(recipe.integer("item" + i)), recipe.integer("amount" + i));
        if (int refused = bill.pay()) return refused;
        Strength strength(session, own);
        // Advancing changes the entry alone; level and experience stay as they were.
        artifact->set_entry(next);
        *reply.mutable_af_advance_up_info() = own.summary(*artifact);
        *reply.mutable_af_next_advance_info() = own.nextAdvance(*artifact);
        *reply.mutable_af_info() = strength.tell();
        own.tellWorn(*reply.mutable_equiped());
        *reply.mutable_artifacts() = own.all();
        return 0;
      });

  server.on<ArtifactEquipReq, ArtifactEquipRes>(
      [&](Session& session, const ArtifactEquipReq& request, ArtifactEquipRes& reply) {
        Player& player = *session.player;
        Artifacts own(server, player);
        // Made before anything is added or worn, so that tell() reports the whole change.
        Strength strength(session, own);
        Artifact* artifact = own.find(request.id());
        if (!artifact) {  // one from the bag becomes an artifact of its own
          // The entry is checked before the item is paid, so a wrong one costs nothing.
          if (!own.row(request.entry())) return status::kNotFound;
          if (int refused = player.payItem(request.entry(), 1)) return refused;
          // From here on both ways go on with a pointer to an artifact held by own.
          artifact = &own.add(request.entry());
        }
        own.wear(*artifact);
        *reply.mutable_af_info() = strength.tell();
        own.tellWorn(*reply.mutable_equiped());
        return 0;
      });

  server.on<ArtifactBagReq, ArtifactBagRes>([&](Session& session, const ArtifactBagReq&, ArtifactBagRes& reply) {
    Artifacts own(server, *session.player);
    *reply.mutable_artifacts() = own.all();
    own.tell(*reply.mutable_illustrations());
    return 0;
  });

  server.on<ArtifactComposeReq, ArtifactComposeRes>(
      [&](Session& session, const ArtifactComposeReq& request, ArtifactComposeRes& reply) {
        Player& player = *session.player;
        Row info = server.row("artifact_info", "entry", request.item());
        // Only the first stage can be composed; higher ones are reached by advancing.
        if (!info || info.integer("advance") != 0) return status::kNotFound;
        Bill bill(server, player);
        // Puts the parts that the item is made of on the bill, or fails if that can't be done.
        // They are taken by pay() below.
        if (!bill.combine(request.item())) return status::kNoItems;
        if (int refused = bill.pay()) return refused;
        // The result goes into the bag as a plain item. It becomes an artifact with a level of its
        // own when it is first worn.
        player.give(ITEM_TYPE, 1, request.item());
        *reply.mutable_prize() = makeDrop(ITEM_TYPE, 1, request.item());
        // Read afresh after the gift, so the illustrations can include the new item.
        Artifacts(server, player).tell(*reply.mutable_illustrations());
        return 0;
      });

  server.on<ArtifactSmeltListReq, ArtifactSmeltListRes>(
      [&](Session& session, const ArtifactSmeltListReq&, ArtifactSmeltListRes& reply) {
        *reply.mutable_artifacts() = session.player->state<ArtifactState>().artifacts();
        return 0;
      });

  server.on<ArtifactSmeltReq, ArtifactSmeltRes>(
      [&](Session& session, const ArtifactSmeltReq& request, ArtifactSmeltRes& reply) {
        Player& player = *session.player;
        Artifacts own(server, player);
        own.collect();
        Bill bill(server, player);
        auto scale = [&](const char* name) { return toNumber(server.text(name)); };
        SmeltScales scales{scale("ARTIFACT_SMELT_POINT_SCALE"), scale("ARTIFACT_SMELT_GOLD_SCALE"),
                           scale("ARTIFACT_SMELT_POTION_SCALE"), scale("ARTIFACT_EXP_GOLD_SCALE")};
        SmeltReturn back;
        for (auto& stock : request.food().stocks()) {
          Row item = server.row("item_info", "entry", stock.entry());
          // An item without a smelt_score can't be smelted.
          if (stock.amount() <= 0 || item.integer("smelt_score") <= 0) return status::kBadRequest;
          bill.item(stock.entry(), stock.amount());
          // Items from the bag have never been fed, so they go in with 0 experience and their
          // whole amount. The artifacts below go in one by one with all the experience they hold.
          back.add(item, own.row(stock.entry()), 0, stock.amount(), scales);
        }
        // Duplicates fall away here, so no artifact is paid for twice.
        std::set<int64_t> ids(request.food().afs().begin(), request.food().afs().end());
        for (int64_t id : ids) {
          Artifact* artifact = own.find(id);
          if (!artifact || artifact->equiped()) return status::kBadRequest;
          back.add(server.row("item_info", "entry", artifact->entry()), own.row(artifact->entry()),
                   own.totalExp(*artifact), 1, scales);
        }
        // Refused if smelting would bring neither points nor gold, before anything is lost.
        if (back.points + back.gold <= 0) return status::kBadRequest;
        // Payment can still fail, so the artifacts are removed after it.
        if (int refused = bill.pay()) return refused;
        for (int64_t id : ids) own.remove(id);
        // Puts a reward into the reply and gives it to the player in one step, so the two can't
        // differ. Amounts of 0 are skipped.
        auto give = [&](int category, int64_t amount, int refer = 0) {
          if (amount <= 0) return;
          *reply.add_prizes() = makeDrop(category, amount, refer);
          player.give(category, amount, refer);
        };
        give(COST_ATRIFACT_TYPE, back.points);
        give(COST_COIN_TYPE, back.gold);
        RowList food;
        // The rows of all artifact food, from which items() makes up the part that is returned as
        // items.
        server.tables().getRecords("item_info", "class", toText(ItemClass::ArtifactFood), food);
        for (auto& [entry, amount] : back.items(food)) give(ITEM_TYPE, amount, entry);
        return 0;
      });
}

}  // namespace zaro::server
