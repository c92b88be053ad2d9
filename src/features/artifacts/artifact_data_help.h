// The rules of artifacts, as far as screens need them: what one gives, what its next advance takes, which sets are
// active. The server decides every change.
#pragma once
#include <set>
#include <string>
#include <vector>

#include "model/records.h"
#include "proto/artifacts.pb.h"
#include "tables/row_kinds.h"
#include "widgets/food_grid.h"

namespace zaro {

inline constexpr int kArtifactPlaces = 8, kArtifactSlots = 8;

// An artifact on a screen: one that has been worn once (it has an id, a level and experience of its own), a stack of
// new ones in the bag, or just a kind that the player may lack.
struct ArtifactInfo {
  explicit ArtifactInfo(int entry);  // of the last sort: amount 0
  ArtifactInfo(const proto::Artifact& record);
  ArtifactInfo(const ClientStock& stock);

  int64_t id = 0;
  int entry = 0, level = 1;
  int64_t exp = 0, amount = 1;
  bool equiped = false;
  Row itemVo, artifactVo;

  bool isArtifact() const { return id != 0; }
  bool isPiece() const { return itemVo.integer("class") == ItemClass::ArtifactPiece; }
  std::string name() const { return itemVo.text("name"); }
  int quality() const { return int(itemVo.integer("quality")); }
  int position() const { return int(artifactVo.integer("position")); }
  int advance() const { return int(artifactVo.integer("advance")); }
  proto::Artifact seen() const;  // what a request names, so that nothing else is paid for
  Food food() const { return {entry, id, amount, isArtifact() ? level : 0, advance(), equiped}; }
  Food picture() const { return {entry, id, 1, isArtifact() ? level : 0, advance()}; }  // alone on a screen of its own
};
using ArtifactList = std::vector<ArtifactInfo>;

// One attribute of an artifact. What opens with a later advance isn't active yet.
struct ArtifactAttr {
  int attr_type;
  int64_t attr_value = 0;
  int active = 0;  // the advance that opens it; 0: it is open
  std::string name() const;
};

struct ArtifactSet {
  struct Tier {
    int entry;
    std::string desc;
    bool active;
  };
  std::string name;
  int quality = 1, advance = 0;
  bool equiped = false;
  std::vector<Tier> des;
};

struct ArtifactDataHelp {
  using Records = google::protobuf::RepeatedPtrField<proto::Artifact>;

  // --- attributes
  static int64_t getAttribute(int entry, int attrType, int level);  // 0 for one that the artifact lacks
  static std::vector<ArtifactAttr> getActiveAttribut(int entry, int level);
  static std::vector<ArtifactAttr> getArtifactBaseInfo(int entry);  // those that open later
  static void sortAttr(std::vector<ArtifactAttr>& attributes);

  // --- advancing
  static int getNextEntry(int entry);  // 0 at the last advance
  // What the next advance opens, or nothing.
  static std::vector<ArtifactAttr> getNextActiveInfo(int entry, int level);
  struct Recipe {
    struct Part {
      int entry;
      int64_t amount;
      bool enough() const;
    };
    int64_t cost = 0;
    int needLevel = 0;
    std::vector<Part> need;
    bool isCanAdv = false;
  };
  static Recipe getCompositeByEntry(int target, int level);

  // --- sets
  static std::vector<ArtifactSet> suitServerInfo(const google::protobuf::RepeatedPtrField<proto::ArtifactTier>& active);
  static std::vector<ArtifactSet> getSetInfoEntry(const ArtifactInfo& artifact);  // one, or none
  struct Percent {
    int64_t curNum = 0, nextAdv = 0, nextNum = 0;  // nextAdv 0: there is no more
  };
  static Percent getPrecentByAdvance(int advance);
  struct Illustrated {
    std::string setName;
    int quality = 1;
    std::vector<int> items;
  };
  static std::vector<Illustrated> getIllustratedInfo();

  // --- experience
  static int64_t getMaxExp(int level, int quality);  // 0 from the player's level on
  static int getTopLevel();
  static int64_t getExpTotal(const ArtifactInfo& artifact);

  // --- lists
  static void sortTable(ArtifactList& list);
  static ArtifactList getArtifactTable(const Records& records);
  static ArtifactList getAtifactPatchTable(int first = 0);
  static ArtifactList getInforsByPosition(int position, const Records& records);
  static std::vector<Food> getCanSwallowData();

  struct ComposeInfo {
    int itemEntry = 0;  // what the piece becomes a part of
    int64_t amount = 0, cost = 0;
  };
  static ComposeInfo getComposeInfo(const ArtifactInfo& piece);
};

}  // namespace zaro
