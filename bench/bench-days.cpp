// How far somebody comes who plays every day, and how that feels.
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <future>
#include <map>
#include <set>

#include "base/text.h"
#include "programs/arguments.h"
#include "programs/scratch_folder.h"
#include "proto/activities.pb.h"
#include "proto/angels.pb.h"
#include "proto/angeltrial.pb.h"
#include "proto/arena.pb.h"
#include "proto/artifacts.pb.h"
#include "proto/artifacts_state.pb.h"
#include "proto/bag.pb.h"
#include "proto/battle.pb.h"
#include "proto/campaign.pb.h"
#include "proto/fight_kind.h"
#include "proto/guild.pb.h"
#include "proto/heroes.pb.h"
#include "proto/login.pb.h"
#include "proto/mail.pb.h"
#include "proto/purchases.pb.h"
#include "proto/ranking.pb.h"
#include "proto/runes.pb.h"
#include "proto/server_state.pb.h"
#include "proto/shop.pb.h"
#include "proto/signin.pb.h"
#include "proto/tasks.pb.h"
#include "proto/tavern.pb.h"
#include "proto/tavern_state.pb.h"
#include "proto/training.pb.h"
#include "proto/trials.pb.h"
#include "proto/unit_kind.h"
#include "server/game_server.h"
#include "server/rules/rewards.h"
#include "tables/growth.h"
#include "tables/hero_quality.h"
#include "tables/row_kinds.h"
#include "tables/store_types.h"

using namespace zaro;

namespace {

constexpr char kHelp[] = R"(bench-days [LAST]
Plays every day up to the day LAST, without paying and with the month card, and prints one figure a line: name value unit.
  free-day-N, card-day-N  how far he has come, and how often he had to fight what he had won between two things that
                          were new to him
  free-chapter-C          how long a chapter took him, at which level it ended, how many fights its stages asked for,
                          how many he lost, and the longest that one of them held him up
Then the table of data/README.md.
)";

// Somebody who plays four times a day and makes the best of what he has. He plays on the development server by the same
// messages as a client, so he gets and pays what everybody does.
class Everyday {
 public:
  // `card`: has the month card, and bought nothing else.
  Everyday(const std::string& folder, bool card)
      : card_(card), server_({.folder = folder, .tls = false, .clock = [this] { return double(now_); }}) {
    // By now the server runs, as it is built in the initializer list. Registering must come before
    // the lookup below, since that is what creates the record that `player_` points to.
    connect();
    ask<proto::RegisterRes>([&](proto::RegisterReq& it) { it.set_username("everyday"); });
    player_ = server_.players().findByName("everyday");
    for (auto& stage : server_.table("stage_info")) {
      // Chapters 1 to 10 go into one list and 101 to 110 into the other, both in the order of the
      // table. nextOf() takes that order for the order of play.
      if (int64_t chapter = stage.integer("chapter"); chapter > 0 && chapter <= 110 && (chapter <= 10 || chapter > 100))
        (chapter > 100 ? elites_ : stages_).push_back(stage);
    }
    // Holds all stages, also those of the tower, which the two lists leave out. Looking up an
    // unknown number in these maps with [] adds an empty row, which reads as false.
    for (auto& stage : server_.table("stage_info")) stageOf_[int(stage.integer("entry"))] = stage;
    for (auto& item : server_.table("item_info")) items_[int(item.integer("entry"))] = item;
    for (auto& made : server_.table("item_composite")) made_[int(made.integer("item_id"))] = made;
  }
  ~Everyday() { ::close(socket_); }

  // One day in four visits. Each begins by taking what waits and improving the heroes, then
  // fights, then does both again so that the loot is in use before the next visit. The order
  // matters for gold: heroes are served before the tavern gets the rest.
  void playDay() {
    ++day_;
    // These two count one day, while `draws_` and `longestRun_` run on through all days.
    energy_ = lost_ = 0;
    for (int hour : {8, 12, 18, 22}) {
      // The clock starts at 10:00 on the first day, so that day's first visit is moved there.
      if (day_ == 1 && hour == 8) hour = 10;
      // trials() puts the clock on while it fights; the maximum keeps it from being set back by a
      // later visit.
      now_ = std::max<int64_t>(now_, kFirstMorning + (day_ - 1) * 86400 + hour * 3600);
      // Bought on days 1, 31, 61 and so on, at the first visit, just as the 30 days of the last
      // card run out.
      if (card_ && (day_ - 1) % 30 == 0 && hour <= 10) buyCard();
      collect();
      care();
      if (hour == 18) trials();
      // shop() doesn't go to this store, so its goods are bought here, at each visit from level 20
      // on.
      if (player_->info().level() >= 20) buyIn(kAngelShop, proto::StoreReq::ASK);
      spendEnergy();
      collect();
      care();
      // Gold that the evening leaves goes into draws of the tavern.
      if (hour == 22) {
        // Ends when less than 100000 is left or the server refuses a draw; without the second
        // condition a refusal would repeat for ever.
        while (gold() >= 100000 && ask<proto::GachaRes>([](proto::GachaReq& it) { it.set_gacha(TavernDraw::GoldTen); }))
          ++draws_;
      }
    }
  }

  // --- what has become of him
  struct Standing {
    // `energy` and `lost` are those of the current day; playDays() turns `lost` into a running
    // total.
    int level = 0, chapter = 0, stage = 0, heroes = 0, energy = 0, lost = 0, draws = 0;
    int equalFights = 0;  // the most between two things that were new to him
    int64_t gold = 0, diamonds = 0;
    // Of the team, on average; skills as a share of what is allowed.
    double quality = 0, stars = 0, skills = 0, runes = 0;
    int artifacts = 0, artifactLevels = 0, artifactQuality = 0, artifactPower = 0, floor = 0;
    int angels = 0, angelStars = 0, angelFloor = 0, angelRank = 0;  // the stars are those of his first angel
    int64_t angelCoins = 0;
  };
  // Mostly reads the record, but also sends two requests, for the artifacts' power and the angel
  // rank, so a call isn't free.
  Standing standing() {
    auto& info = player_->info();
    Standing it{.level = info.level(),
                .heroes = player_->record().heroes_size(),
                .energy = energy_,
                .lost = lost_,
                .draws = draws_,
                .equalFights = longestRun_,
                .gold = info.gold(),
                .diamonds = info.diamond()};
    // 0 means that no stage has been won yet, and chapter and stage then stay 0.
    if (info.last_level()) {
      it.chapter = int(stageOf_[info.last_level()].integer("chapter"));
      it.stage = int(stageOf_[info.last_level()].integer("idx"));
    }
    // The sums are divided by five even while heroes are missing; a hero he hasn't got counts as 0
    // and pulls the average down.
    for (int entry : kTeam) {
      if (auto* hero = player_->hero(entry)) {
        it.quality += stepOf(hero->quality()) / 5.0;
        it.stars += hero->star() / 5.0;
        int open = 0, learnt = 0;
        for (int spell : hero->spells()) {
          // The last two digits of a skill's number are its level, and 0 is a skill that isn't
          // open. Two open skills at 20 and 10 of a hero at level 30 give 30 / 2 / 30 = 0.5, a
          // tenth of the team's figure. The maximum avoids dividing by zero when none is open.
          open += spell > 0;
          learnt += spell % 100;
        }
        it.skills += double(learnt) / std::max(open, 1) / hero->level() / 5;
        for (auto& rune : hero->runes()) it.runes += rune.level() / 5.0;
      }
    }
    for (auto& artifact : player_->state<proto::ArtifactState>().artifacts()) {
      if (artifact.equiped()) {
        ++it.artifacts;
        it.artifactLevels += artifact.level();
        it.artifactQuality += int(items_[artifact.entry()].integer("quality"));
      }
    }
    if (auto worn = ask<proto::ArtifactsRes>([](proto::ArtifactsReq&) {})) it.artifactPower = worn->af_info().ability();
    // The field names the floor to fight next, hence the 1 taken off: chapter 803, floor 5 is 2 *
    // 10 + 5 - 1 = 24 floors done.
    if (auto& tower = stageOf_[info.last_god_level()]; tower)
      it.floor = int(tower.integer("chapter") - 801) * 10 + int(tower.integer("idx")) - 1;
    it.angels = player_->record().angels_size();
    if (auto* first = player_->angel(kAngel)) it.angelStars = first->star();
    it.angelCoins = info.angel_money();
    it.angelFloor = player_->state<proto::AngelTrialState>().level() - 1;
    if (auto rank = ask<proto::AngeltrialsSelfRankRes>([](proto::AngeltrialsSelfRankReq&) {}))
      it.angelRank = rank->selfrank();
    return it;
  }
  // How a chapter of the campaign went.
  struct Chapter {
    int day = 0, level = 0;    // when its last stage was won
    int fights = 0, lost = 0;  // for stages that weren't won before
    int wall = 0;              // the most days that one of them held him up
  };
  // Filled by spendEnergy(); chapters above 100 are those of the elite campaign.
  const std::map<int, Chapter>& chapters() const { return chapters_; }

 private:
  static constexpr int64_t kFirstMorning = 1799164800;  // Wednesday, 6 January 2027, 00:00 there
  // These five are at once the heroes who fight, the ones who get gold and items first, and the
  // fixed divisor of the averages in standing().
  static constexpr int kTeam[] = {100000, 104000, 210000, 207000, 300000}, kAngel = 500000, kSweeping = 10440,
                       kAngelShop = STORE_TYPE_TRIALS;
  // Five steps a grade: grade 2 with 3 marks is 1 * 5 + 3 = 8, and grade 4 with 4 marks is 19, the
  // top of the printed scale.
  static int stepOf(int quality) { return (gradeOf(quality) - 1) * 5 + marksOf(quality); }

  // --- the connection
  void connect() {
    // Plain TCP to the same machine, which works because the server was started with `tls` off.
    // The port is asked from the server, so two of them can run side by side.
    socket_ = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(uint16_t(server_.gamePort()))};
    to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    if (::connect(socket_, reinterpret_cast<sockaddr*>(&to), sizeof to)) throw std::runtime_error("no server");
  }

  // Fills in a request and gives the reply, when it wasn't refused.
  template <class Reply, class Fill>
  std::optional<Reply> ask(Fill fill) {
    // Passing the address of the call operator lets the compiler read the request's type from the
    // lambda's parameter, so callers name just the reply. It needs a lambda with one plain call
    // operator: `auto` parameters or `mutable` wouldn't compile here.
    return send<Reply>(fill, &Fill::operator());
  }
  template <class Reply, class Fill, class Request>
  std::optional<Reply> send(Fill& fill, void (Fill::*)(Request&) const) {
    // The message's type also gives its service and command. Each request takes a new number, and
    // the reply is recognized by it, so requests go out strictly one after the other.
    Request request;
    fill(request);
    ServiceCommand to = splitMessageId(messageId<Request>());
    std::string bytes =
        encodeFrame({uint16_t(to.service), uint16_t(to.command), 0, 0, ++number_, request.SerializeAsString()});
    // A send that takes part of the bytes counts as a broken connection; it isn't continued.
    if (::send(socket_, bytes.data(), bytes.size(), 0) != ssize_t(bytes.size())) throw std::runtime_error("cut off");
    for (char buffer[65536];;) {
      // The reader keeps incomplete frames between two reads, and also between two calls. Frames
      // with another number, such as news that the server sends unasked, are dropped.
      while (auto frame = reader_.next()) {
        if (frame->request != number_) continue;
        server_.perform([] {});  // until it rests again, so that the player's record can be read
        Reply reply;
        // A refusal gives an empty result, not an exception. Many callers rely on this: they just
        // ask, and the server's rules decide whether it is time.
        if (frame->status || !reply.ParseFromString(frame->body)) return {};
        return reply;
      }
      // Waits as long as it takes. A closed connection or an error throws, which ends the whole
      // run.
      ssize_t size = ::recv(socket_, buffer, sizeof buffer, 0);
      if (size <= 0) throw std::runtime_error("the server hung up");
      reader_.add({buffer, size_t(size)});
    }
  }

  // Heroes' stones are counted here as well, since they are items with the hero's own number.
  int64_t has(int item) { return player_->amount(ITEM_TYPE, item); }
  int64_t gold() { return player_->info().gold(); }

  // --- what waits for him
  void buyCard() {
    // The purchase is the one thing written straight into the record instead of being asked by
    // message. That is possible because the server rests between two requests.
    constexpr int diamonds = 300, experience = 300, level = 2;
    auto& info = player_->info();
    // The card's end is counted from now. Diamonds are added at each purchase, while rank and
    // experience are set, so a second card doesn't raise them.
    info.set_vvip1(now_ + 30 * 86400);
    info.set_diamond(info.diamond() + diamonds);
    info.set_vip(level);
    info.set_vip_xp(experience);
    info.set_paid_user(1);
    ask<proto::FirstRechargeRewardRes>([](proto::FirstRechargeRewardReq&) {});
  }

  // Asks for whatever could be waiting and ignores refusals, so it may be called as often as one
  // likes. Gifts come last, because mails, tasks and chapters may have brought new ones.
  void collect() {
    using namespace proto;
    if (auto mails = ask<MailsRes>([](MailsReq&) {})) {
      // Goes through the reply, which is a copy, so reading a mail can't disturb the loop.
      for (auto& mail : mails->mails())
        if (!mail.checked()) ask<ReadMailRes>([&](ReadMailReq& it) { it.set_id(mail.id()); });
    }
    ask<SignRes>([](SignReq&) {});
    ask<SignTotalRes>([](SignTotalReq&) {});
    // The awards of earlier days are asked for again at each visit; with seven of them the loop
    // stops growing after a week.
    for (int day = 1; day <= std::min(day_, 7); ++day)
      ask<LoginAwardRes>([&](LoginAwardReq& it) { it.set_award_index(day); });
    int level = player_->info().level();
    if (level >= 6) ask<BuyGoldRes>([](BuyGoldReq& it) { it.set_use_times(1); });
    // Energy is bought while the day's count is still 0 and 50 diamonds are there.
    if (level >= 4 && player_->info().diamond() >= 50 && !player_->record().stats().buy_energy())
      ask<BuyEnergyRes>([](BuyEnergyReq&) {});
    while (has(1001)) ask<GachaRes>([](GachaReq& it) { it.set_gacha(TavernDraw::GoldOne); });
    // The free draw is taken once its time has come by the player's own record.
    if (player_->state<TavernState>().free_at() <= now_)
      ask<GachaRes>([](GachaReq& it) { it.set_gacha(TavernDraw::DiamondOne); });
    // A ten-draw waits until more than 3000 diamonds have gathered, so smaller sums stay for
    // energy.
    if (player_->info().diamond() > 3000) ask<GachaRes>([](GachaReq& it) { it.set_gacha(TavernDraw::DiamondTen); });
    if (level >= 15 && !player_->info().guild_id()) {
      // Tries the guilds 1 to 12 in turn. The record is read again before each try, so the first
      // that takes him ends the search.
      for (int guild = 1; guild <= 12 && !player_->info().guild_id(); ++guild) {
        ask<ApplyGuildRes>([&](ApplyGuildReq& it) {
          it.set_op(ApplyGuildReq::APPLY);
          it.set_guild_id(guild);
        });
      }
    }
    // Tasks are brought up to date only for a player who has asked for his record. From then on he is told all changes,
    // which is most of the server's work; the next login ends that.
    ask<PlayerRes>([](PlayerReq&) {});
    // The numbers are copied first, as claiming a prize changes the list of tasks. The two meals
    // are asked for even when they aren't marked as done; the server knows whether it is mealtime.
    std::vector<int> done;
    for (auto& task : player_->record().events())
      if (task.done() || task.entry() == kNoonMeal || task.entry() == kEveningMeal) done.push_back(task.entry());
    for (int task : done) ask<TaskPrizeRes>([&](TaskPrizeReq& it) { it.set_entry(task); });
    ask<LoginRes>([](LoginReq& it) { it.set_username("everyday"); });
    if (auto all = ask<ActivitiesRes>([](ActivitiesReq&) {})) {
      for (auto& activity : all->activitys()) {
        for (auto& event : activity.events()) {
          // Events in another state are passed over, which saves a request for each of them.
          if (event.event_status() == ActivityEvent::CLAIMABLE) {
            ask<ClaimActivityRes>([&](ClaimActivityReq& it) {
              it.set_activity_id(activity.activity_id());
              it.set_event_id(event.event_id());
            });
          }
        }
      }
    }
    // The current chapter is included even when it isn't finished; its prize is then refused and
    // asked for again next time. Chapters in the record have paid already and are skipped, for the
    // common and the elite campaign alike.
    for (int chapter = 1; chapter <= standing().chapter; ++chapter) {
      for (int kind : {0, 100}) {
        if (std::ranges::none_of(player_->record().chapters(),
                                 [&](auto& it) { return it.chapter() == chapter + kind; }))
          ask<LevelChapterPrizeRes>([&](LevelChapterPrizeReq& it) { it.set_chapter(chapter + kind); });
      }
    }
    std::vector<std::pair<int, int>> gifts;
    for (auto& stock : player_->record().inventory()) {
      if (int64_t kind = items_[stock.entry()].integer("class");
          kind == ItemClass::Present || kind == ItemClass::Purse || kind == ItemClass::Provisions) {
        gifts.emplace_back(stock.entry(), stock.amount());
      } else if (kind == ItemClass::Junk) {
        ask<SellItemRes>([&](SellItemReq& it) {
          it.set_item(stock.entry());
          it.set_amount(stock.amount());
        });
      }
    }
    for (auto& gift : gifts) {
      ask<UseItemRes>([&](UseItemReq& it) {
        it.set_item(gift.first);
        // A stock above the limit is used in part, and the rest waits for the next visit.
        it.set_amount(std::min(gift.second, kMostUsedAtOnce));
      });
    }
  }

  // --- heroes, first his team
  void care() {
    using namespace proto;
    // A hero costs ten of his stones to summon, and this holds for all heroes, not just the team:
    // the others fill the reserves.
    for (auto& hero : server_.table("hero_info")) {
      if (int entry = int(hero.integer("entry")); !player_->hero(entry) && has(entry) >= 10)
        ask<SummonHeroRes>([&](SummonHeroReq& it) { it.set_hero(entry); });
    }
    for (auto& angel : server_.table("angel_info")) {
      // The first angel is asked for without owning anything; the others need their item in the
      // bag.
      if (int entry = int(angel.integer("angel_entry")); !player_->angel(entry) && (entry == kAngel || has(entry)))
        ask<SummonAngelRes>([&](SummonAngelReq& it) { it.set_angel_entry(entry); });
    }
    // The whole team is equipped before anybody gets a star or a skill. All of these may draw on
    // the same gold, so this order is the player's set of priorities.
    for (int entry : kTeam)
      if (player_->hero(entry)) equip(entry);
    for (int entry : kTeam)
      if (player_->hero(entry) && has(entry) >= 20) ask<HeroStarUpRes>([&](HeroStarUpReq& it) { it.set_hero(entry); });
    learn();
    if (player_->info().level() >= 30) enchant();
    if (player_->info().level() >= 32) adorn();
    // The training ground's level comes from the table of functions, so a change there moves this
    // as well.
    if (player_->info().level() >= server_.row("functions", "entry", 10040).integer("unlock_level")) train();
  }

  void equip(int entry) {
    using namespace proto;
    // Advancing empties the way for the next set of items, so both are asked in turn until an
    // advance is refused. Equipping stands first in the loop, so whatever can be worn is on even
    // when no advance follows.
    do ask<HeroEquipAllRes>([&](HeroEquipAllReq& it) { it.set_hero(entry); });
    while (ask<HeroAdvanceRes>([&](HeroAdvanceReq& it) { it.set_hero(entry); }));
  }

  // As far as gold goes: the team's skills together, ten levels at most from one hero's to another's; then the others'.
  void learn() {
    using namespace proto;
    // At player level 34 the rounds go to 10, 20, 30 and 40, and raise() cuts the last one off at
    // the hero's level. The round beyond the level is needed: without it the skills would stop at
    // 30.
    for (int level = 10; level < player_->info().level() + 10; level += 10)
      for (int entry : kTeam) raise(entry, level);
    if (ServerAngel* angel = player_->angel(kAngel)) {
      ask<UpgradeAngelStarRes>([](UpgradeAngelStarReq& it) { it.set_angel_entry(kAngel); });
      for (int i = 0; i < angel->spells_size(); ++i) {
        // The number is read from the record again before each request, since it changes with each
        // level learnt. It ends at the angel's own level or with the first refusal.
        while (angel->spells(i) % 100 < angel->level() && ask<UpgradeAngelSpellRes>([&](UpgradeAngelSpellReq& it) {
                 it.set_angel_entry(kAngel);
                 it.set_spell(angel->spells(i));
               })) {
        }
      }
    }
  }

  void raise(int entry, int upTo) {
    auto* hero = player_->hero(entry);
    for (int i = 0; hero && i < hero->spells_size(); ++i) {
      // Tries the largest jump first and a third of it after a refusal, so a long climb takes few
      // requests. With `upTo` 30, a hero at level 28 and a skill at 12, it asks for 28, then 22,
      // 15 and 13, if all are refused; the step then falls from 1 to 0 and the loop ends. After a
      // success it goes on with the same step.
      for (int step = upTo; step >= 1;) {
        int now = hero->spells(i), target = std::min(now % 100 + step, std::min(upTo, hero->level()));
        // Leaves a skill that isn't open, or one that has reached the limit.
        if (!now || target <= now % 100) break;
        bool learnt = ask<proto::HeroSpellUpRes>([&](proto::HeroSpellUpReq& it) {
                        it.set_hero(entry);
                        it.set_index(i);
                        // Replaces the last two digits, the level, and keeps the rest of the
                        // number, which is the skill.
                        it.set_spell_entry(now - now % 100 + target);
                      }).has_value();
        if (!learnt) step /= 3;
      }
    }
  }

  void enchant() {
    using namespace proto;
    // Remembers what was refused during this call, so that the same stone isn't offered to the
    // same slot again. The next call starts afresh, as gold or levels may have changed.
    std::set<std::array<int, 3>> refused;
    for (bool fed = true; fed;) {
      fed = false;
      for (int entry : kTeam) {
        for (int slot = 0; player_->hero(entry) && slot < 5; ++slot) {
          // A slot without a rune in the record counts as level 0.
          int level = 0;
          for (auto& rune : player_->hero(entry)->runes())
            if (rune.idx() == slot) level = rune.level();
          for (int stone = 40001; stone <= 40005; ++stone) {
            auto& item = items_[stone];
            // A stone fits from its `arg0` up to, but not including, its `arg1`.
            if (!has(stone) || level < item.integer("arg0") || level >= item.integer("arg1") ||
                refused.contains({entry, slot, stone}))
              continue;
            // The amount that the next level is reckoned to take: level 5 gives 40 + 150 + 150 =
            // 340, or six stones worth 50. At least one is offered and no more than he has; the
            // test above guarantees that he has one, so the bounds can't cross.
            int64_t need = 40 + 30 * level + 6 * level * level;
            fed = ask<RuneEnchantRes>([&](RuneEnchantReq& it) {
                    it.set_hero(entry);
                    it.set_op(RuneEnchantReq::FEED);
                    it.set_idx(slot);
                    auto& food = *it.add_items();
                    food.set_refer(stone);
                    food.set_amount(int(std::clamp<int64_t>(need / item.integer("rune_val"), 1, has(stone))));
                  }).has_value();
            if (fed) break;
            refused.insert({entry, slot, stone});
          }
        }
      }
    }
  }

  Row artifact(int entry) { return server_.row("artifact_info", "entry", entry); }
  // Adds up the attributes at the given level, each multiplied by its weight, to make artifacts of
  // different kinds comparable. Slots without a basic value add nothing.
  double powerOf(int entry, int level) {
    Row row = artifact(entry);
    double power = 0;
    for (int slot = 0; slot < 8; ++slot) {
      if (row.integer("basic_value" + std::to_string(slot))) {
        power += double(artifactAttribute(row, slot, level)) *
                 attributeWeight(int(row.integer("attribute_type" + std::to_string(slot))));
      }
    }
    return power;
  }
  // Whether a new one, fed with the old one, would be the stronger of both.
  bool replaces(int entry, const proto::Artifact& old) {
    // Returns a function that tells what an item needs to leave a level. The column depends on the
    // item's quality, and its name is stored in the inner lambda, which outlives the call that
    // made it.
    auto need = [&](int item) {
      return [this, column = "upgrade_exp" + items_[item].text("quality")](int level) {
        return server_.row("artifact_level_info", "entry", level).integer(column);
      };
    };
    // All that the old one is worth as food: its unspent experience, its own score, and what its
    // levels took. At level 4 those are the needs of levels 1, 2 and 3.
    int64_t exp = old.exp() + items_[old.entry()].integer("exp_score");
    for (int level = 1; level < old.level(); ++level) exp += need(old.entry())(level);
    // Turns that experience into levels of the new one, from level 1 and up to the player's level.
    // In a tie the old one stays, so nothing is swapped without a gain.
    int top = player_->info().level(), level = gainLevels(1, 0, exp, top, need(entry)).level;
    return powerOf(entry, level) > powerOf(old.entry(), old.level());
  }

  void adorn() {
    using namespace proto;
    // Copied before anything is done, because composing and smelting change the inventory.
    std::vector<int> pieces;
    for (auto& stock : player_->record().inventory())
      if (items_[stock.entry()].integer("class") == ItemClass::ArtifactPiece) pieces.push_back(stock.entry());
    auto& own = player_->state<ArtifactState>().artifacts();
    // Gives a pointer into the live list of the player's artifacts, or null when nothing is worn
    // in that place.
    auto worn = [&](int64_t place) -> const Artifact* {
      for (auto& one : own)
        if (one.equiped() && artifact(one.entry()).integer("position") == place) return &one;
      return nullptr;
    };
    for (int piece : pieces) {
      // A piece has the number of its artifact plus 50.
      int entry = piece - 50;
      const Artifact* before = worn(artifact(entry).integer("position"));
      // A better artifact is composed as soon as the server allows it; until then the pieces are
      // kept, as this branch is taken again at each visit. Pieces of a weaker one go to the
      // smelter.
      if (!before || replaces(entry, *before)) {
        if (ask<ArtifactComposeRes>([&](ArtifactComposeReq& it) { it.set_item(entry); }))
          ask<ArtifactEquipRes>([&](ArtifactEquipReq& it) { it.set_entry(entry); });
      } else if (int64_t spare = has(piece) - (before->entry() / 50 == entry / 50 ? 20 : 0); spare > 0) {
        // When the worn artifact is from the same block of fifty numbers, 20 pieces are held back:
        // of 26 pieces 6 are smelted. Otherwise all of them go.
        ask<ArtifactSmeltRes>([&](ArtifactSmeltReq& it) {
          auto& stock = *it.mutable_food()->add_stocks();
          stock.set_entry(piece);
          stock.set_amount(int(spare));
        });
      }
    }
    // A turn picks the worn artifact with the lowest level, gives it one unworn artifact, asks for
    // an advance and then offers one potion. Another turn follows only after a potion was
    // accepted, so the levels of the worn ones rise evenly.
    for (bool fed = true; fed;) {
      fed = false;
      const Artifact* lowest = nullptr;
      for (auto& one : own)
        if (one.equiped() && (!lowest || one.level() < lowest->level())) lowest = &one;
      if (!lowest) break;
      for (auto& old : own) {
        if (!old.equiped()) {
          // The ids are copied into the lambda before the request goes out, because the fed one
          // vanishes from the list.
          ask<ArtifactFeedRes>([id = lowest->id(), food = old.id()](ArtifactFeedReq& it) {
            it.set_id(id);
            it.mutable_food()->add_afs(food);
          });
          break;  // it is gone
        }
      }
      ask<ArtifactAdvanceRes>([id = lowest->id()](ArtifactAdvanceReq& it) { it.set_id(id); });
      // Tries the potions from the highest number down and stops at the first one accepted, so
      // that the lowest is chosen anew after a single potion.
      for (int potion : {1402, 1401, 1400}) {
        if (!fed && has(potion)) {
          fed = ask<ArtifactFeedRes>([&, id = lowest->id()](ArtifactFeedReq& it) {
                  it.set_id(id);
                  auto& food = *it.mutable_food()->add_stocks();
                  food.set_entry(potion);
                  food.set_amount(1);
                }).has_value();
        }
      }
    }
  }

  // Those behind the team, the best of them first: they fight in the tower.
  std::vector<int> reserves() {
    // Sorting by negative ability puts the strongest first; equal ones follow by number. Ten are
    // enough for two teams of five, which is how climb() divides them.
    std::vector<std::pair<int, int>> others;
    for (auto& hero : player_->record().heroes())
      if (std::ranges::find(kTeam, hero.entry()) == std::end(kTeam)) others.emplace_back(-hero.ability(), hero.entry());
    std::ranges::sort(others);
    std::vector<int> best;
    for (auto& [power, entry] : others)
      if (best.size() < 10) best.push_back(entry);
    return best;
  }

  void train() {
    using namespace proto;
    // A refusal means that there is nothing to do here yet.
    auto ground = ask<TrainInfoRes>([](TrainInfoReq& it) { it.set_op(TrainInfoReq::SCREEN_OPENED); });
    if (!ground) return;
    std::vector<std::pair<int, int>> behind;
    // Members of the team who have reached the player's level are left out; the reserves are added
    // whatever their level.
    for (int entry : kTeam) {
      if (auto* hero = player_->hero(entry); hero && hero->level() < player_->info().level())
        behind.emplace_back(hero->level(), entry);
    }
    for (int entry : reserves()) behind.emplace_back(player_->hero(entry)->level(), entry);
    // Team and reserves are sorted together, so the lowest levels get the places, whoever they
    // belong to.
    std::ranges::sort(behind);
    // All places are cleared before the first one is filled; otherwise a hero who still sits in a
    // later place would be in the way.
    for (auto& slot : ground->trains()) {
      ask<TrainUseRes>([&](TrainUseReq& it) {
        it.set_train(slot.train());
        it.set_op(TrainUseReq::TAKE_OUT);
        it.set_refer_type(int(UnitKind::Hero));
      });
    }
    size_t next = 0;
    for (auto& slot : ground->trains()) {
      if (next >= behind.size()) break;
      ask<TrainUseRes>([&](TrainUseReq& it) {
        it.set_train(slot.train());
        it.set_op(TrainUseReq::PUT_IN);
        it.set_refer_type(int(UnitKind::Hero));
        it.set_refer_id(behind[next].second);
      });
      ++next;
      for (int scroll = 30003; scroll >= 30000; --scroll) {
        if (int64_t amount = has(scroll)) {
          ask<TrainItemRes>([&](TrainItemReq& it) {
            it.set_train(slot.train());
            it.set_item(scroll);
            // The stock is counted again for each place, so the share shrinks: with three places
            // and 12 scrolls the places get 4, then 8 / 3 = 2, then 6 / 3 = 2. The minimum of one
            // uses up small stocks.
            it.set_amount(int(std::max<int64_t>(1, amount / int64_t(ground->trains_size()))));
          });
        }
      }
    }
  }

  // --- fights
  struct Team {
    // The index is the place in the formation, and 0 is an empty one.
    std::vector<int32_t> heroes = std::vector<int32_t>(6);
    int angel = 0;
  };
  // Warriors in front.
  Team line(const std::vector<int>& heroes, int angel) {
    // An angel that he hasn't got becomes 0, so callers may name one without asking.
    Team team{.angel = player_->angel(angel) ? angel : 0};
    // Numbers below 200000 look for a place among 0 to 2 first, the others among 3 to 5, and both
    // move to the other row when theirs is full. The usual five end up in places 1, 0, 4, 3 and 5.
    constexpr int front[] = {1, 0, 2, 4, 3, 5}, back[] = {4, 3, 5, 1, 0, 2};
    for (int entry : heroes) {
      for (int place : entry < 200000 ? front : back) {
        if (player_->hero(entry) && !team.heroes[size_t(place)]) {
          team.heroes[size_t(place)] = entry;
          break;
        }
      }
    }
    return team;
  }
  Team best() { return line({std::begin(kTeam), std::end(kTeam)}, kAngel); }
  void setOut(const Team& team, int fightType) {
    ask<proto::FightUnitsRes>([&](proto::FightUnitsReq& it) {
      // The list has seven numbers in a fixed order, the angel and then the six places; empty
      // places are sent as 0 so that the others keep their position.
      it.set_fight_type(fightType);
      it.add_units(team.angel);
      for (int hero : team.heroes) it.add_units(hero);
    });
  }
  template <class Request>
  static void name(Request& request, const Team& team) {
    request.mutable_heroes()->Assign(team.heroes.begin(), team.heroes.end());
    request.set_angel(team.angel);
  }
  // The angel isn't counted. It is used to compare the team with itself at another time, so that
  // doesn't matter.
  int power() {
    int sum = 0;
    for (int entry : kTeam)
      if (auto* hero = player_->hero(entry)) sum += hero->ability();
    return sum;
  }

  // Returns the stars won, or 0 when the fight was lost or couldn't begin. Entering, setting out
  // and leaving must follow in this order, with the same team in the last two.
  int fight(const Row& stage) {
    using namespace proto;
    int entry = int(stage.integer("entry"));
    // A refusal at the door isn't a fight, so it doesn't count as lost.
    if (!ask<LevelIntoRes>([&](LevelIntoReq& it) { it.set_level(entry); })) return 0;
    Team team = best();
    setOut(team, FightKind::MAIN_LINE_COPY);
    auto end = ask<LevelOutRes>([&](LevelOutReq& it) {
      it.set_level(entry);
      // The request claims three stars; what counts from here on are the stars in the reply.
      it.set_star(3);
      name(it, team);
    });
    if (!end || !end->star()) {
      ++lost_;
      return 0;
    }
    // Counts the energy of fights that were won; a lost one adds nothing to the day's figure.
    energy_ += int(stage.integer("energy"));
    return end->star();
  }

  // What he meets for the first time: stages, features, heroes, angels.
  size_t newThings() {
    // The value itself has no meaning. fightAgain() just checks whether it has changed since the
    // last time.
    size_t features = 0;
    for (auto& feature : server_.table("functions"))
      features += feature.integer("unlock_level") <= player_->info().level();
    auto& it = player_->record();
    return features + size_t(it.levels_size() + it.heroes_size() + it.angels_size());
  }
  bool fightAgain(const Row& stage) {
    size_t now = newThings();
    // Stores the new count and compares it with the old one in a single step. If something new
    // came in between, the run starts over and this fight is its first; otherwise it grows by one.
    // Sweeping doesn't pass through here, so swept stages don't lengthen the run.
    if (std::exchange(known_, now) != now) equalFights_ = 0;
    longestRun_ = std::max(longestRun_, ++equalFights_);
    return fight(stage) > 0;
  }

  // Fights, or sweeps what was won well.
  bool repeat(const Row& stage, int times) {
    using namespace proto;
    int entry = int(stage.integer("entry")), energy = int(stage.integer("energy"));
    StageRecord* record = player_->stage(entry);
    if (!record || !record->star()) return false;
    // A stage with a limit gives no more than what is left of it; 0 in the table means that there
    // is none.
    if (stage.integer("maxcount")) times = std::min(times, int(stage.integer("maxcount")) - record->count());
    // With 20 energy and a stage that costs 6, three times are possible.
    times = std::min(times, player_->info().energy() / energy);
    if (times < 1) return false;
    int64_t sweeping = server_.row("functions", "entry", kSweeping).integer("unlock_level");
    // Without three stars, or before sweeping is unlocked, it fights just once, whatever `times`
    // says. The callers come back in a loop for more.
    if (record->star() < 3 || player_->info().level() < sweeping) return fightAgain(stage);
    bool done = ask<LevelCleanRes>([&](LevelCleanReq& it) {
                  it.set_level(entry);
                  it.set_times(times);
                }).has_value();
    if (done) energy_ += energy * times;
    return done;
  }

  // The next stage of a campaign; null when it must wait for a level, or the team isn't stronger than when it lost
  // there.
  const Row* nextOf(const RowList& stages, int last) {
    // Starts at the first stage when nothing has been won, otherwise right behind the last one
    // won. Past the end, or if `last` isn't in the list, there is no next stage.
    size_t at = 0;
    while (last && at < stages.size() && stages[at].integer("entry") != last) ++at;
    if (last) ++at;
    if (at >= stages.size()) return nullptr;
    const Row& stage = stages[at];
    auto lostWith = lostWith_.find(int(stage.integer("entry")));
    // After a defeat the team must be more than 1 % stronger: lost with 10000, it tries again
    // above 10100. This keeps spendEnergy() from running against the same stage over and over.
    bool tries = lostWith == lostWith_.end() || power() > lostWith->second * 1.01;
    // A stage may depend on one of the common campaign, which must have been won first.
    proto::StageRecord* common = player_->stage(int(stage.integer("relation_level")));
    if (stage.integer("relation_level") && (!common || !common->star())) return nullptr;
    return tries && stage.integer("unlock_level") <= player_->info().level() ? &stage : nullptr;
  }

  // What his team lacks, down to the patterns.
  void addMissing(int item, int64_t amount, std::map<int, int64_t>& missing, std::map<int, int64_t>& spare) {
    // `spare` is what remains of the stock during the whole count. It is filled from the bag the
    // first time an item comes up, so an item needed in two places isn't counted as there twice.
    int64_t& left = spare.try_emplace(item, has(item)).first->second;
    // Takes from the stock first and breaks down just the rest. If 5 are needed and 2 are there, 3
    // are left, and a part used four times in the recipe is then needed 12 times. The recursion
    // ends at items without a recipe, so recipes mustn't lead back to themselves.
    int64_t taken = std::min(left, amount);
    left -= taken;
    amount -= taken;
    if (!amount) return;
    auto recipe = made_.find(item);
    if (recipe == made_.end()) {
      missing[item] += amount;
      return;
    }
    for (std::string i : {"0", "1", "2"}) {
      if (int part = int(recipe->second.integer("item" + i)))
        addMissing(part, amount * recipe->second.integer("amount" + i), missing, spare);
    }
  }
  // Finds the stage worth repeating for the sake of missing items. Null means that he hasn't won a
  // single one.
  const Row* bestSource() {
    std::map<int, int64_t> missing, spare;
    for (int entry : kTeam) {
      if (auto* hero = player_->hero(entry)) {
        Row wears = server_.row("hero_quality", "hero", entry, "quality", hero->quality());
        for (int slot = 0; slot < 6; ++slot) {
          // Counts empty slots whose item the hero may wear already; what he is too low for
          // doesn't send anybody out yet.
          if (int item = int(wears.integer("item" + std::to_string(slot)));
              !hero->items(slot) && items_[item].integer("required_level") <= hero->level())
            addMissing(item, 1, missing, spare);
        }
      }
    }
    const Row *source = nullptr, *last = nullptr;
    int64_t most = 0;
    for (auto& stage : stages_) {
      proto::StageRecord* record = player_->stage(int(stage.integer("entry")));
      if (!record || !record->star()) continue;
      last = &stage;
      int64_t wanted = 0;
      // One item counts for 4 at most, so a stage that drops several wanted things beats one that
      // drops a single thing in great demand.
      for (auto& drop : drops(stage))
        if (auto at = missing.find(drop.refer()); at != missing.end()) wanted += std::min<int64_t>(at->second, 4);
      if (wanted > most) {
        most = wanted;
        source = &stage;
      }
    }
    // With nothing missing, or no stage that drops it, the last stage won in the order of the
    // table is taken, so the energy still brings experience.
    return source ? source : last;
  }
  const server::Drops& drops(const Row& stage) {
    // Worked out once a stage and then kept, as bestSource() goes through all won stages each
    // time. References into the map stay valid when more are added.
    auto [at, fresh] = drops_.try_emplace(int(stage.integer("entry")));
    if (fresh) at->second = server::wholeDrop(server_.tables(), stage.integer("visible_drops"));
    return at->second;
  }

  void spendEnergy() {
    using namespace proto;
    auto& info = player_->info();
    // Stones of his own heroes.
    if (info.level() >= 11) {
      // Goes first, before the campaign can use up the energy. A stage is repeated until its daily
      // limit, the energy or the server ends it, as long as it drops stones of a team hero below
      // five stars.
      for (auto& stage : elites_) {
        for (auto& drop : drops(stage)) {
          if (auto* hero =
                  std::ranges::find(kTeam, drop.refer()) == std::end(kTeam) ? nullptr : player_->hero(drop.refer());
              hero && hero->star() < 5) {
            while (repeat(stage, 3)) {
            }
          }
        }
      }
    }
    // Each round tries new stages in both campaigns and repeats an old one if neither had any. The
    // cap of 400 makes sure that the visit ends even if the energy doesn't.
    for (int rounds = 0; info.energy() >= 6 && rounds < 400; ++rounds) {
      bool moved = false;
      for (auto [stages, last] : {std::pair(&stages_, info.last_level()), {&elites_, info.last_elite()}}) {
        if (stages == &elites_ && info.level() < 11) continue;
        const Row* next = nextOf(*stages, last);
        if (!next || info.energy() < next->integer("energy")) continue;
        // Set before the result is known: a defeat counts as progress too, since nextOf() now
        // holds that stage back until the team is stronger.
        moved = true;
        int entry = int(next->integer("entry"));
        Chapter& chapter = chapters_[int(next->integer("chapter"))];
        ++chapter.fights;
        if (!fight(*next)) {
          lostWith_[entry] = power();
          ++chapter.lost;
          // Keeps the day of the first defeat, while the power above is that of the latest one.
          lostSince_.try_emplace(entry, day_);
          continue;
        }
        // Lost on day 3 and won on day 5, a stage has held him up for 2 days; the chapter keeps
        // the longest such wait.
        if (auto lost = lostSince_.find(entry); lost != lostSince_.end())
          chapter.wall = std::max(chapter.wall, day_ - lost->second);
        if (next->integer("idx") == 10) {
          chapter.day = day_;
          chapter.level = info.level();
        }
      }
      if (moved) {
        // New stages bring items and levels, so the heroes are looked after before the next
        // attempt.
        care();
        continue;
      }
      const Row* source = bestSource();
      if (!source || !repeat(*source, 3)) break;
      // Looking after the heroes takes many requests. At low levels it pays after each repetition,
      // later every fourth round is enough.
      if (info.level() < 10 || rounds % 4 == 0) care();
    }
  }

  void trials() {
    using namespace proto;
    auto& info = player_->info();
    // Day 0 of the epoch was a Thursday, hence the 4. The first morning is day 20824 there, and
    // (20824 + 4) % 7 = 3 is its Wednesday.
    int weekday = int((now_ + server::kTimeZone) / 86400 + 4) % 7;  // 0 is Sunday
    if (info.level() >= 10) {
      if (auto arena = ask<ArenaJoinRes>([](ArenaJoinReq&) {})) {
        // Picks the weakest opponent on offer, and asks for a new list after each fight, because
        // the old one no longer fits. The clock moves on about ten minutes from fight to fight.
        for (int i = 0; i < 5 && arena->enemy_size(); ++i, now_ += 601) {
          auto& enemy = *std::ranges::min_element(arena->enemy(), {}, [](auto& it) { return it.ability(); });
          ask<ArenaFightRes>([&](ArenaFightReq& it) {
            it.set_player_id(enemy.player_id());
            it.set_rank(enemy.rank());
            name(it, best());
          });
          arena = ask<ArenaJoinRes>([](ArenaJoinReq&) {});
          if (!arena) break;
        }
      }
    }
    if (info.level() >= 14) {
      // Indexed by the weekday, beginning with Sunday.
      constexpr int stages[] = {1000090, 1000000, 1000010, 1000020, 1000030, 1000070, 1000080};
      for (int i = 0; i < 5; ++i, now_ += 301) {
        int stage = stages[weekday];
        if (!ask<GoldTrailsInfoRes>([&](GoldTrailsInfoReq& it) { it.set_level(stage); })) break;
        Team team = best();
        setOut(team, FightKind::GOLD_TRY);
        ask<GoldTrailsOutRes>([&](GoldTrailsOutReq& it) {
          it.set_level(stage);
          name(it, team);
        });
      }
      // Asks for all eight prizes without checking which have been earned.
      for (int i = 0; i < 8; ++i) ask<GoldTrailsPrizeRes>([&](GoldTrailsPrizeReq& it) { it.set_index(i); });
    }
    if (info.level() >= 18)
      for (int vocation = 1; vocation <= 3; ++vocation) heroTrial(weekday, vocation);
    if (info.level() >= 20) tryForAngels();
    if (info.level() >= 28) climb();
    if (info.guild_id()) {
      ask<DonateRes>([](DonateReq& it) {
        it.set_building(10000);
        it.set_effect_type(1);
        it.set_donate_type(DonateReq::GOLD);
      });
    }
    // Comes after the fights, so that the coins they brought can be spent the same evening.
    shop();
  }

  void heroTrial(int weekday, int vocation) {
    using namespace proto;
    // Keeps the order of the table, and the last one is tried first. That makes it the hardest as
    // long as the table goes from easy to hard.
    std::vector<Row> open;
    for (auto& trial : server_.table("herotrials_stage_info")) {
      if (trial.integer("weekday") == weekday && trial.integer("vocation") == vocation &&
          trial.integer("level") <= player_->info().level())
        open.push_back(trial);
    }
    // Five wins are the goal. An attempt either adds a win or takes a trial off the list, so the
    // loop ends; after a defeat the one before it in the list is tried.
    for (int fought = 0; fought < 5 && !open.empty(); now_ += 301) {
      int entry = int(open.back().integer("entry"));
      if (!ask<HeroTrialIntoRes>([&](HeroTrialIntoReq& it) { it.set_trialentry(entry); })) break;
      Team team = best();
      setOut(team, FightKind::HERO_TRY);
      auto end = ask<HeroTrialsOutRes>([&](HeroTrialsOutReq& it) {
        it.set_trialentry(entry);
        name(it, team);
      });
      if (end && end->prizes_size()) ++fought;
      else open.pop_back();
    }
  }

  // Heroes keep their wounds from fight to fight: the player goes on while five can still fight, until he has lost four
  // times in a row.
  void tryForAngels() {
    using namespace proto;
    ask<StartAngeltrialsRes>([](StartAngeltrialsReq&) {});
    ask<AngeltrialsCrashLevelRes>([](AngeltrialsCrashLevelReq&) {});
    // A reference to the live state: `level()` moves on by itself as floors are finished, and the
    // wounds below are the current ones.
    auto& trial = player_->state<AngelTrialState>();
    for (int lost = 0; lost < 4;) {
      auto here = ask<TriggerAngeltrialsEventRes>([&](TriggerAngeltrialsEventReq& it) { it.set_level(trial.level()); });
      if (!here) break;
      // Each of the three offers is asked for once. The shop, like the treasure, must then be
      // closed by its own message before the next floor is triggered.
      for (int offer = 0; offer < 3 && here->event() == FloorEvent::Shop; ++offer)
        ask<AngeltrialsBuyBuffRes>([&](AngeltrialsBuyBuffReq& it) { it.set_index(offer); });
      if (here->event() == FloorEvent::Treasure)
        ask<AngeltrialsEndBuyTreasureRes>([](AngeltrialsEndBuyTreasureReq&) {});
      if (here->event() == FloorEvent::Shop) ask<AngeltrialsEndBuyBuffRes>([](AngeltrialsEndBuyBuffReq&) {});
      if (here->event() != FloorEvent::Battle) continue;
      std::vector<std::pair<double, int>> fit;
      for (auto& hero : player_->record().heroes()) {
        // A hero without an entry in the trial hasn't been hurt. His ability is weighted by his
        // health, so one of 1000 at half health ranks as 500, and those with no health left are
        // out.
        double health = 1;
        for (auto& unit : trial.units()) {
          if (unit.type() == int(UnitKind::Hero) && unit.refer() == hero.entry())
            health = double(unit.hp()) / std::max(unit.max_hp(), 1);
        }
        if (health > 0) fit.emplace_back(-hero.ability() * health, hero.entry());
      }
      std::ranges::sort(fit);
      if (fit.size() < 5) break;
      double power = 0;
      std::vector<int> five;
      for (size_t i = 0; i < 5; ++i) {
        // The values are negative for the sake of sorting, so taking them away adds up the team's
        // strength.
        power -= fit[i].first;
        five.push_back(fit[i].second);
      }
      // Takes the hardest enemy below 90 % of the team's strength. After a defeat it stays at
      // difficulty 0 until a fight is won again.
      int chosen = 0;
      for (auto& enemy : here->enemies())
        if (enemy.team().fightability() < power * 0.9 && !lost) chosen = std::max(chosen, enemy.difficulty());
      Team team = line(five, kAngel);
      ask<AngeltrialsFightingRes>([&](AngeltrialsFightingReq& it) {
        it.set_difficulty(chosen);
        it.set_angel(team.angel);
        it.mutable_heros()->Assign(team.heroes.begin(), team.heroes.end());
      });
      setOut(team, FightKind::ANGEL_TRY);
      auto end = ask<AngelTrialsOutRes>([&](AngelTrialsOutReq& it) {
        // Claims success as a client does; the reply decides whether the fight counts as won or
        // lost.
        it.set_success(true);
        it.set_stars(3);
        it.set_angel(team.angel);
        it.mutable_heros()->Assign(team.heroes.begin(), team.heroes.end());
      });
      lost = end && end->success() ? 0 : lost + 1;
    }
  }

  // Each group of a floor takes another team.
  void climb() {
    using namespace proto;
    auto& info = player_->info();
    ask<TowerResetRes>([](TowerResetReq&) {});
    // Reserves are equipped and taught here and not in care(), so they get what the team has left
    // over.
    for (int entry : reserves()) {
      equip(entry);
      raise(entry, player_->info().level());
    }
    for (bool up = true; up && info.energy() >= 18;) {
      std::vector<int> others = reserves();
      // The first group meets the best team, the second and third the reserves 1 to 5 and 6 to 10.
      // Formations are built anew for each floor, since abilities may have changed.
      std::vector<Team> teams = {best()};
      std::vector<int> angels;
      for (auto& angel : player_->record().angels())
        if (angel.angel_entry() != kAngel) angels.push_back(angel.angel_entry());
      for (size_t i = 0; i < 2; ++i) {
        std::vector<int> five;
        for (size_t j = i * 5; j < others.size() && j < i * 5 + 5; ++j) five.push_back(others[j]);
        // The first angel goes with the best team; the others take the remaining angels in turn,
        // or none.
        teams.push_back(line(five, i < angels.size() ? angels[i] : 0));
      }
      // 0 means that he has never climbed, and 801010 is the first floor.
      int floor = info.last_god_level() ? info.last_god_level() : 801010;
      for (int group = 0; group < 3 && up; ++group) {
        // Skips groups that the floor hasn't got, and those whose bit is set in the status: with
        // status 5, groups 0 and 2 are done.
        if (!stageOf_[floor].integer("group" + std::to_string(group)) || info.fight_status() >> group & 1) continue;
        up = ask<TowerIntoRes>([&](TowerIntoReq& it) {
               it.set_chapter(floor);
               it.set_group(group);
             }).has_value();
        Team& team = teams[size_t(group)];
        // Without any hero in the team the floor can't be finished. `up` stays true here, but the
        // test at the end of the loop then sees the same floor and stops.
        if (!up || std::ranges::count(team.heroes, 0) == 6) break;
        setOut(team, FightKind::GOD_PVE);
        auto end = ask<GodPveOutRes>([&](GodPveOutReq& it) {
          it.set_chapter(floor);
          it.set_group(group);
          it.set_result(FIGHT_WON);
          name(it, team);
        });
        up = end && end->result() == FIGHT_WON;
      }
      ask<TowerCardRes>([](TowerCardReq& it) { it.set_idx(TowerCardReq::FREE); });
      ask<TowerChestRes>([](TowerChestReq&) {});
      // Climbs on only if the floor has really changed; otherwise the same one would be tried
      // without end.
      up = up && info.last_god_level() != floor;
    }
    // Sweeps the chapter before the one he stands in, as that one is complete: in 803 it is 802.
    // In 801 this gives 800, and there is nothing to sweep.
    int chapter = int(stageOf_[info.last_god_level()].integer("chapter")) - 1;
    if (chapter > 800) {
      for (int i = 0; i < 2; ++i) {
        auto swept = ask<TowerSweepRes>([&](TowerSweepReq& it) {
          it.set_chapter(chapter);
          it.set_times(1);
        });
        if (swept) energy_ += 60;
      }
    }
  }

  void shop() {
    for (int type : {STORE_TYPE_NORMAL, STORE_TYPE_ARENA, STORE_TYPE_SOCIATY}) buyIn(type, proto::StoreReq::ASK);
    // New goods cost little there, and the coins buy nothing else.
    constexpr int artifacts = STORE_TYPE_ARTIFACT, coinsToSpare = 400;
    buyIn(artifacts, proto::StoreReq::ASK);
    // Renews the goods five times at most, and stops earlier once the coins are down to 400.
    for (int i = 0; i < 5 && player_->info().artifact_smelt() > coinsToSpare; ++i)
      buyIn(artifacts, proto::StoreReq::RENEW);
  }

  // Shows or renews a store's goods by `op`, then tries to buy each slot that passes the filter
  // once. What he can't afford is refused and left.
  void buyIn(int type, int op) {
    using namespace proto;
    auto store = ask<StoreRes>([&](StoreReq& it) {
      it.set_op(op);
      it.set_type(type);
    });
    if (!store) return;
    for (int slot = 0; slot < store->store().merchandise_size(); ++slot) {
      // The store names goods by their number in the table; the request to buy takes the slot
      // instead.
      Row goods = server_.row("merchandise_info", "entry", store->store().merchandise(slot).merchandise());
      int item = int(goods.integer("item"));
      bool own = std::ranges::find(kTeam, item) != std::end(kTeam);
      int64_t kind = items_[item].integer("class");
      // In this store nothing but angels is bought.
      if (type == kAngelShop && !server_.row("angel_info", "angel_entry", item)) continue;
      // For gold, only what he can't get elsewhere; diamonds go into energy and draws.
      if (goods.integer("price_type") == COST_CASH_TYPE ||
          (type == STORE_TYPE_NORMAL && kind != ItemClass::RuneStone) ||
          (type != STORE_TYPE_NORMAL && type != kAngelShop && !own && kind != ItemClass::RuneStone &&
           kind != ItemClass::ArtifactFood))
        continue;
      ask<BuyGoodsRes>([&](BuyGoodsReq& it) {
        it.set_type(type);
        it.set_index(slot);
      });
    }
  }

  bool card_;
  // Atomic because the server reads it through its clock while this class moves it. It must stay
  // declared above `server_`: members are built in that order, and the server may ask for the time
  // as soon as it starts.
  std::atomic<int64_t> now_ = kFirstMorning + 10 * 3600;
  server::GameServer server_;
  // Belongs to the server. It may be read between two requests, once send() has waited for the
  // server to rest.
  server::Player* player_ = nullptr;
  int socket_ = -1, day_ = 0, energy_ = 0, lost_ = 0, draws_ = 0;
  size_t known_ = 0;  // new things when he last fought again what he had won
  int equalFights_ = 0, longestRun_ = 0;
  uint32_t number_ = 0;
  FrameReader reader_;
  RowList stages_, elites_;
  std::map<int, Row> stageOf_, items_, made_;
  std::map<int, server::Drops> drops_;
  // Power at the latest defeat and day of the first one, by stage. Entries stay after a win, which
  // does no harm as nextOf() has then moved on.
  std::map<int, int> lostWith_, lostSince_;
  std::map<int, Chapter> chapters_;
};

using Days = std::map<int, Everyday::Standing>;

// Plays for some weeks and tells how far he has come: without paying, or with the month card.
Days playDays(bool card, int last) {
  std::string who = card ? "card" : "free";
  // Both runs have their own folder, so they can go on at the same time. It is declared before the
  // player and so outlives the server that writes into it.
  ScratchFolder home("days-" + who);
  Everyday player(home.path, card);
  Days days;
  int lost = 0;
  for (int day = 1; day <= last; ++day) {
    player.playDay();
    Everyday::Standing it = player.standing();
    // Must happen on all days, also those that aren't printed, or their defeats would be missing
    // from the total.
    it.lost = lost += it.lost;
    // The last day is in the set, so it is reported whatever its number; if it is one of the
    // others, the set holds it once.
    if (!std::set{1, 7, 14, 28, 56, 84, last}.contains(day)) continue;
    days[day] = it;
    auto tell = [&](const char* what, double value, const char* unit) {
      // Whole values are printed without decimals, others with one.
      std::printf("%s-day-%d-%s %.*f %s\n", who.c_str(), day, what, value == std::floor(value) ? 0 : 1, value, unit);
    };
    tell("level", it.level, "");
    // Chapter 3, stage 7 becomes 307.
    tell("stage", it.chapter * 100 + it.stage, "chapter and stage");
    tell("energy", it.energy, "spent that day");
    tell("gold", double(it.gold), "left");
    tell("gold-draws", it.draws, "tens so far");
    tell("diamonds", double(it.diamonds), "left");
    tell("lost", it.lost, "fights so far");
    tell("equal", it.equalFights, "fights at most between two new things");
    tell("heroes", it.heroes, "");
    tell("quality", it.quality, "of 19 steps");
    tell("stars", it.stars, "of 5");
    tell("skills", 100 * it.skills, "% of what the level allows");
    tell("runes", it.runes, "levels a hero");
    tell("artifacts", it.artifacts, "worn");
    tell("artifact-levels", it.artifactLevels, "in all");
    tell("artifact-qualities", it.artifactQuality, "in all");
    tell("artifact-power", it.artifactPower, "for every hero");
    tell("tower", it.floor, "floors");
    tell("angels", it.angels, "");
    tell("angel-stars", it.angelStars, "of the first one");
    tell("angel-coins", double(it.angelCoins), "left");
    tell("angel-trial", it.angelFloor, "floors");
    tell("angel-rank", it.angelRank, "");
    // Shows the figures as the days go by, even when the output goes to a file.
    std::fflush(stdout);
  }
  // A chapter's length is counted from the end of the one before. This relies on the map giving
  // the chapters in rising order; unfinished and elite ones are left out.
  int before = 0;
  for (auto& [number, chapter] : player.chapters()) {
    constexpr int kElite = 100;
    if (number > kElite || !chapter.day) continue;
    std::string name = format("%s-chapter-%d", who.c_str(), number);
    std::printf("%s %d days\n%s-level %d\n%s-fights %d\n%s-lost %d fights\n%s-wall %d days\n", name.c_str(),
                chapter.day - before, name.c_str(), chapter.level, name.c_str(), chapter.fights, name.c_str(),
                chapter.lost, name.c_str(), chapter.wall);
    before = chapter.day;
  }
  std::fflush(stdout);
  return days;
}

// Plays with and without the month card at once, and prints both side by side.
void playDays(int last) {
  // Needs a thread of its own, as a run takes all its time; the two share nothing but the standard
  // output.
  auto other = std::async(std::launch::async, [=] { return playDays(true, last); });
  // The run without the card is played on this thread, and then get() waits for the other. An
  // exception from there comes out here.
  Days free = playDays(false, last), card = other.get();
  auto row = [&](const char* name, auto tell) {
    std::printf("| %s |", name);
    for (auto& [day, it] : free) {
      // Both runs were given the same last day, so they have the same days and the lookup finds an
      // entry for each column.
      std::string one = tell(it), other = tell(card[day]);
      // Equal values are shown once, different ones as "12 / 15", without the card first.
      std::printf(" %s |", (one == other ? one : one + " / " + other).c_str());
    }
    std::puts("");
  };
  auto whole = [](double value) { return format("%.0f", value); };
  std::string head = "| day |", line = "|---|";
  for (auto& [day, it] : free) {
    head += format(" %d |", day);
    line += "---|";
  }
  std::printf("\n%s\n%s\n", head.c_str(), line.c_str());
  row("player level", [&](auto& it) { return whole(it.level); });
  row("stage won", [&](auto& it) { return format("%d-%d", it.chapter, it.stage); });
  row("thousands of gold left in the evening", [&](auto& it) { return whole(double(it.gold) / 1000); });
  row("tens of gold draws so far", [&](auto& it) { return whole(it.draws); });
  row("the team's quality, of 19 steps", [&](auto& it) { return whole(it.quality); });
  row("its stars", [&](auto& it) { return whole(it.stars); });
  row("rune levels a hero", [&](auto& it) { return whole(it.runes); });
  row("power of the worn artifacts", [&](auto& it) { return whole(it.artifactPower); });
  row("floors of the tower", [&](auto& it) { return whole(it.floor); });
  row("lost fights so far", [&](auto& it) { return whole(it.lost); });
}

}  // namespace

int main(int argc, char** argv) {
  Arguments arguments(argc, argv, kHelp);
  // Twelve weeks unless another day is given.
  int last = arguments.takeNumber("LAST", 84);
  arguments.end();
  playDays(last);
}
