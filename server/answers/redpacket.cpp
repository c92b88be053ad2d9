// Red packets: earned by reaching goals, sent to the guild, grabbed by its members.
#include <algorithm>

#include "proto/redpacket.pb.h"
#include "proto/server_state.pb.h"
#include "server/changes.h"
#include "server/guilds.h"
#include "server/lists.h"
#include "server/neighbours.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/world.h"
#include "tables/red_packets.h"

namespace zaro::server {

using namespace proto;

namespace {

// Lets players send red packets to their guild and grab shares of those sent by others. The class
// Packets works on two states: the player's own PacketState, with the grabs of the day and the
// packets sent, and AllPackets in the world's state, with a list for each guild. ofGuild gives the
// list of a guild and, on its first use in a day, adds packets from members whom nobody plays. add
// appends a packet and grab adds a share without checking any limit, so the handler for players
// does that first. Sending and grabbing end by pushing the red point anew.
constexpr int kKept = 40, kGrabsADay = 10;
constexpr int kGoldTicket = 1001;

GameDay::Period festivalOf(GameServer& server) { return server.today().period(15); }

// Made on the spot for a request or an event. It holds nothing but references, so it must not
// outlive the server's or the player's state. own is open to the handlers, which raise the grab
// counters and note sent packets themselves.
class Packets {
 public:
  Packets(GameServer& server, Player& player)
      : own(player.state<PacketState>()),
        server_(server),
        player_(player),
        all_(server.players().world().state<AllPackets>()) {}

  PacketState& own;

  // The guild's packets, the latest last. Some come every day from members whom nobody plays.
  google::protobuf::RepeatedPtrField<PacketSharesRes>& ofGuild() {
    // Stands in for the list of a player without a guild. All such calls share it, so nothing may
    // be added to it.
    static google::protobuf::RepeatedPtrField<PacketSharesRes> none;
    WorldGuild* guild = guildOf(server_, player_);
    if (!guild) return none;
    SentPackets& sent = (*all_.mutable_guilds())[guild->id()];
    int64_t today = server_.today().number();
    // Packets of earlier days stay in the list; they leave it only when add makes room.
    if (sent.day() == today) return *sent.mutable_packets();
    // Noted before the packets are made, so later calls on the same day return above and don't
    // make them again.
    sent.set_day(today);
    OwnStream others(server_, today + guild->id());
    auto members = packetSenders(server_, *guild);
    for (size_t i = 0; i < members.size(); ++i) {
      // The first sender, the fourth, the seventh and so on send a rich packet, the others the New
      // Year's kind.
      PacketSharesRes& packet = add(*members[i], i % 3 ? PacketKind::NewYear : PacketKind::Rich);
      // The sender at place i gets i % 4 grabs, by the members that follow in a circle, dated ten
      // minutes apart into the past. With 5 members, the packet at place 3 is grabbed by 4, 0 and
      // 1. As i % 4 is never more than i, which is below the number of members, the circle doesn't
      // come back to the sender.
      for (size_t other = 1; other <= i % 4; ++other)
        grab(packet, *members[(i + other) % members.size()], server_.now() - 600 * int64_t(other));
    }
    return *sent.mutable_packets();
  }

  // Whether the player can send one, or grab one.
  bool waits() {
    if (!player_.info().guild_id()) return false;
    for (int entry : {PacketKind::Rich, PacketKind::NewYear})
      if (PacketGoal known = goal(entry); !known.status() && isReached(known)) return true;
    // This may add the day's packets, so even asking for the red point can change the guild's
    // list.
    auto& all = ofGuild();
    return std::any_of(all.begin(), all.end(), [&](auto& packet) {
      // The same four conditions as in the answer to GrabPacketReq. They have to change together,
      // or the point would promise a grab that is then refused.
      return packet.sender_id() != player_.id() && !shareOf(packet, player_.id()) && grabsLeft(packet.entry()) > 0 &&
             packet.awards_size() < capOf(packet.entry());
    });
  }
  bool isReached(const PacketGoal& goal) const {
    return goal.progress() >= goal.complete_progress() && player_.info().vip() >= goal.vip_level();
  }
  // The two kinds are counted apart, ten grabs each, and any entry other than Rich is counted as
  // New Year's. The counters go up with a grab and are cleared on a new day.
  int grabsLeft(int entry) const {
    return kGrabsADay - (entry == PacketKind::Rich ? own.rich_grabbed() : own.year_grabbed());
  }

  PacketSharesRes& add(Player& sender, int entry) {
    auto& packets = *(*all_.mutable_guilds())[sender.info().guild_id()].mutable_packets();
    // With 40 packets kept, the oldest is destroyed here together with its shares, so no reference
    // to it may be held across a call of add.
    if (packets.size() >= kKept) packets.DeleteSubrange(0, 1);
    PacketSharesRes& packet = *packets.Add();
    // The ids run on through all guilds and aren't used again when a packet is dropped. The first
    // is 1.
    all_.set_last_id(all_.last_id() + 1);
    packet.set_id(all_.last_id());
    packet.set_entry(entry);
    packet.set_guild_name(sender.info().guild_name());
    packet.set_sender_id(sender.id());
    packet.set_sender_name(sender.info().nickname());
    return packet;
  }

  // Writes the share into the packet and returns it, but gives the opener nothing; the handler
  // does that for players.
  PacketShare& grab(PacketSharesRes& packet, Player& opener, int64_t time) {
    PacketShare& share = *packet.add_awards();
    share.set_opener_id(opener.id());
    share.set_open_nickname(opener.info().nickname());
    share.set_open_time(time);
    // From 1 to 10: a rich packet brings 2 to 20 of COST_CASH_TYPE, the other kind 2000 to 20000
    // of COST_COIN_TYPE.
    int luck = int(server_.random()() % 10) + 1;
    *share.add_awards() =
        packet.entry() == PacketKind::Rich ? makeDrop(COST_CASH_TYPE, luck * 2) : makeDrop(COST_COIN_TYPE, luck * 2000);
    // A luck of 9 or 10 brings a ticket on top, so a share can hold two awards.
    if (luck > 8) *share.add_awards() = makeDrop(ITEM_TYPE, 1, kGoldTicket);
    return share;
  }

  // Members whom nobody plays are quick.
  void shareOut(PacketSharesRes& packet, const WorldGuild& guild) {
    OwnStream others(server_, packet.id());
    // Each of them takes a share with even odds, at the very moment of sending.
    for (Player* member : packetSenders(server_, guild))
      if (server_.random()() % 2) grab(packet, *member, server_.now());
  }

  // What the player had before doesn't count for a new festival.
  void passTime() {
    int64_t festival = festivalOf(server_).number;
    // A player with no festival noted yet keeps both marks at 0, so everything gathered so far
    // counts. At a later change of festival the marks move up: with 300 experience at that moment
    // and 450 later, the progress is 150.
    if (own.festival() && own.festival() != festival) {
      own.set_paid_before(player_.info().vip_xp());
      own.set_days_before(player_.state<Account>().login_days());
    }
    own.set_festival(festival);
  }

  // A packet is sent once a festival.
  int sentKey(int entry) const { return int(festivalOf(server_).number) * 10 + entry; }

  PacketGoal goal(int entry) {
    Row row = server_.row("packet_goal_info", "entry", entry);
    PacketGoal goal;
    goal.set_entry(entry);
    goal.set_catalog(int(row.integer("catalog")));
    goal.set_complete_progress(int(row.integer("needed")));
    // Diamonds bought are measured by VIP experience, any other goal by login days, both less the
    // mark that passTime has set.
    goal.set_progress(goal.catalog() == PacketGoalKind::DiamondsBought
                          ? player_.info().vip_xp() - own.paid_before()
                          : player_.state<Account>().login_days() - own.days_before());
    // True once the packet has been sent in this festival. The key is the festival's number times
    // 10 plus the entry, so festival 7 and entry 2 give 72. A new festival makes new keys, and old
    // ones needn't be removed; an entry of 10 or more would run into the next festival's keys.
    goal.set_status(contains(own.sent(), sentKey(entry)));
    goal.set_vip_level(int(row.integer("vip_level")));
    append(goal.mutable_prizes(), wholeDrop(server_.tables(), row.integer("drops")));
    return goal;
  }

  template <class Reply>
  void tellGrabsLeft(Reply& reply) const {
    reply.set_rich_left_open_times(grabsLeft(PacketKind::Rich));
    reply.set_year_left_open_times(grabsLeft(PacketKind::NewYear));
  }
  int capOf(int entry) const { return packetShares(server_.text(packetRule(entry))); }
  // Null when this player has no share in the packet, which is how the handlers allow one grab for
  // each player.
  const PacketShare* shareOf(const PacketSharesRes& packet, int64_t opener) const {
    for (auto& share : packet.awards())
      if (share.opener_id() == opener) return &share;
    return nullptr;
  }

 private:
  GameServer& server_;
  Player& player_;
  AllPackets& all_;
};

// A share doesn't say whose packet it came from, so the packet's sender and guild are copied
// beside it.
ShareRecord recordOf(const PacketSharesRes& packet, const PacketShare& share) {
  ShareRecord record;
  record.set_entry(packet.entry());
  record.set_guild_name(packet.guild_name());
  record.set_sender_id(packet.sender_id());
  record.set_sender_name(packet.sender_name());
  *record.mutable_award() = share;
  return record;
}

}  // namespace

void answerRedpacket(GameServer& server) {
  auto tellStart = [&](Player& player) {
    player.record().mutable_red_envelope_activity()->set_start_time(festivalOf(server).begins);
  };
  server.onLogin(tellStart);
  // tellStart is captured by value: it is a local of this function and is gone by the time a day
  // begins.
  server.onNewDay([&server, tellStart](Player& player) {
    tellStart(player);
    player.state<PacketState>().clear_rich_grabbed();
    player.state<PacketState>().clear_year_grabbed();
    // Must run at a change of festival, for progress is measured against the marks it sets.
    Packets(server, player).passTime();
  });
  auto tellPoint = [&](Session& session) {
    session.push(redPoint(RedPointOf::RedPackets, Packets(server, *session.player).waits()));
  };
  onRedPoints(server, tellPoint);

  server.on<PacketGoalsReq, PacketGoalsRes>([&server](Session& session, const PacketGoalsReq&, PacketGoalsRes& reply) {
    Packets packets(server, *session.player);
    reply.mutable_activity_info()->set_start_time(festivalOf(server).begins);
    reply.mutable_activity_info()->set_end_time(festivalOf(server).ends);
    for (int entry : {PacketKind::Rich, PacketKind::NewYear}) *reply.add_red_envelope_infos() = packets.goal(entry);
    return 0;
  });

  server.on<SendPacketReq, SendPacketRes>(
      [&server, tellPoint](Session& session, const SendPacketReq& request, SendPacketRes& reply) {
        Packets packets(server, *session.player);
        WorldGuild* guild = guildOf(server, *session.player);
        if (!guild) return status::kNoGuild;
        if (request.entry() != PacketKind::Rich && request.entry() != PacketKind::NewYear) return status::kBadRequest;
        PacketGoal goal = packets.goal(request.entry());
        if (goal.status()) return status::kAlreadyDone;
        if (!packets.isReached(goal)) return status::kNotReached;
        // Called for its effect alone: if the day's packets of the others aren't there yet, they
        // are added now, and the player's own comes after them as the latest.
        packets.ofGuild();
        packets.shareOut(packets.add(*session.player, request.entry()), *guild);
        // Noted before the prizes are given; from here on goal reports the packet as sent, and a
        // second request is refused.
        packets.own.add_sent(packets.sentKey(request.entry()));
        reply.set_entry(request.entry());
        append(reply.mutable_prizes(), session.player->give({goal.prizes().begin(), goal.prizes().end()}));
        // The new packet can be grabbed by all members who are online, so their points are renewed
        // as well as the sender's.
        server.eachSession([&](Session& member) {
          if (member.player->info().guild_id() == session.player->info().guild_id()) tellPoint(member);
        });
        return 0;
      });

  server.on<PacketsReq, PacketsRes>([&](Session& session, const PacketsReq&, PacketsRes& reply) {
    Packets packets(server, *session.player);
    if (!session.player->info().guild_id()) return status::kNoGuild;
    packets.tellGrabsLeft(reply);
    auto& all = packets.ofGuild();
    for (auto packet = all.rbegin(); packet != all.rend(); ++packet) {  // the latest first
      RedPacket& shown = *reply.add_red_envelopes();
      shown.set_id(packet->id());
      shown.set_entry(packet->entry());
      shown.set_sender_id(packet->sender_id());
      shown.set_sender_nickname(packet->sender_name());
      shown.set_open_times(packet->awards_size());
      shown.set_self_open(packets.shareOf(*packet, session.player->id()) != nullptr);
    }
    return 0;
  });

  server.on<GrabPacketReq, GrabPacketRes>(
      [&server, tellPoint](Session& session, const GrabPacketReq& request, GrabPacketRes& reply) {
        Packets packets(server, *session.player);
        auto& all = packets.ofGuild();
        auto packet = std::find_if(all.begin(), all.end(), [&](auto& one) { return one.id() == request.id(); });
        // One's own packet is answered as if it weren't there.
        if (packet == all.end() || packet->sender_id() == session.player->id()) return status::kNotFound;
        if (packets.shareOf(*packet, session.player->id())) return status::kAlreadyDone;
        if (packet->awards_size() >= packets.capOf(packet->entry())) return status::kPacketEmpty;
        bool rich = packet->entry() == PacketKind::Rich;
        // The last of the refusals. They all come before the counter is raised, so a refused grab
        // costs none of the day's ten.
        if (packets.grabsLeft(packet->entry()) <= 0) return status::kNoTimesLeft;
        if (rich) packets.own.set_rich_grabbed(packets.own.rich_grabbed() + 1);
        else packets.own.set_year_grabbed(packets.own.year_grabbed() + 1);
        PacketShare& share = packets.grab(*packet, *session.player, server.now());
        // The share stays in the packet for others to see, and the player gets a copy of its
        // awards.
        append(reply.mutable_self_award(), session.player->give({share.awards().begin(), share.awards().end()}));
        reply.set_id(packet->id());
        // Has to follow the raise of the counter, so that the reply shows what is left after this
        // grab.
        packets.tellGrabsLeft(reply);
        tellPoint(session);
        return 0;
      });

  server.on<GrabbedSharesReq, GrabbedSharesRes>(
      [&](Session& session, const GrabbedSharesReq&, GrabbedSharesRes& reply) {
        Packets packets(server, *session.player);
        for (auto& packet : packets.ofGuild()) {
          if (auto* share = packets.shareOf(packet, session.player->id()))
            *reply.add_open_red_envelopes() = recordOf(packet, *share);
        }
        return 0;
      });

  server.on<SentSharesReq, SentSharesRes>([&](Session& session, const SentSharesReq&, SentSharesRes& reply) {
    // The list belongs to the world's state or is the static empty one, not to the temporary
    // Packets, so it remains valid when that is gone.
    for (auto& packet : Packets(server, *session.player).ofGuild()) {
      if (packet.sender_id() == session.player->id())
        for (auto& share : packet.awards()) *reply.add_send_red_envelopes() = recordOf(packet, share);
    }
    return 0;
  });

  server.on<PacketSharesReq, PacketSharesRes>(
      [&](Session& session, const PacketSharesReq& request, PacketSharesRes& reply) {
        for (auto& packet : Packets(server, *session.player).ofGuild()) {
          if (packet.id() == request.id()) {
            // Packets are stored in the type of this reply, so one copy carries the head and all
            // shares.
            reply = packet;
            return 0;
          }
        }
        return status::kNotFound;
      });
}

}  // namespace zaro::server
