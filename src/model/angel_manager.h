// The angels: every kind that the game offers, with the server's state of those that the player owns.
#pragma once
#include <google/protobuf/repeated_field.h>

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/ref.h"
#include "engine/geometry.h"
#include "tables/row.h"

namespace zaro {

namespace proto {
class ServerAngel;
}

class ClientAngel : public RefCounted {
 public:
  void ctor(const Row& info) { setInfo(info); }

  Row info;  // its angel_info row: of star 1, or of the star the player holds
  int angel_entry = 0, star = 0, max_star = 0, quality = 0;
  int activation_item = 0;  // its soul stone
  int activation_item_num = 0;
  std::shared_ptr<const proto::ServerAngel> serverInfo;  // only when owned

  bool called() const { return serverInfo != nullptr; }
  bool callable() const;  // the bag holds enough soul stones to summon it
  bool starable() const;
  int upstarDiamondNum() const;  // soul stones for the next star, 0 when there is none
  Color getQualityColor() const;

  void updateData(const proto::ServerAngel& record);

 private:
  void setInfo(const Row& row);
};

struct AngelCardInfo {
  std::string bigImgPath, name, cardRoleNamePath;
  int quality, star;
  std::vector<int> skillArray;  // the two spells
  float cardOffsetX;
};

class AngelManager {
 public:
  std::map<int, Ref<ClientAngel>> godTable;  // by angel entry
  std::vector<int> godMap;                   // the entries in the order of the gallery
  int curAngel = 0;                          // the one that the angel screens show
  bool inCall = false;                       // an angel is being summoned

  // Keeps the angels that screens hold, and gives them their new state.
  void parseAngel(const google::protobuf::RepeatedPtrField<proto::ServerAngel>& owned);
  void sortAngel();  // orders the gallery: summonable ones first, then the campaign's, the owned, the others

  ClientAngel* getAngelByID(int entry) const;
  ClientAngel* curAngelInfo() const { return getAngelByID(curAngel); }

  // The owned ones, the strongest first.
  std::vector<Ref<ClientAngel>> getCalledAngelTable() const;
  int getFirstCalledAngel() const;  // in the gallery; 0 without any
  // The neighbours in the order that the angel screen's arrows follow, round in a circle.
  ClientAngel* getNextCalledAngelInfoByEntry(int entry) const { return neighbour(entry, 1); }
  ClientAngel* getfrontCalledAngelInfoByEntry(int entry) const { return neighbour(entry, -1); }

  // Places in the gallery count from 1.
  ClientAngel* getAngelByIdx(int place) const;
  int getAngelIdx(int entry) const;  // 0 when it isn't there
  int getAllAngelNum() const { return int(godMap.size()); }
  int getCalledAngelNum() const;

  static Row getAngelInfoByStar(int entry, int star);
  static std::string getRomeNum(int number);  // of a star, I to VI
  static int64_t getAngelFullXP(int level);   // for the next level, 0 at the last
  int getAngelType(int entry) const;
  std::optional<AngelCardInfo> getAngelCardInfo(int entry) const;
  std::string getAngelBgPath(int entry) const;
  int upstarDiamondNum(int soulStone) const;  // what the angel of that soul stone needs next

  // Summoned, but not looked at yet; kept on the device.
  bool getAngelNew(int entry) const;
  void setAngelNew(int entry, bool isNew);

  bool showRedDot() const;

 private:
  ClientAngel* neighbour(int entry, int step) const;
};

}  // namespace zaro
