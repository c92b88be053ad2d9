// The square portraits of heroes and angels: ground, head, border of the quality, "+" marks, stars and a level.
// A portrait's position is its middle; it is 131 pixels wide.
#pragma once
#include <array>
#include <optional>
#include <string>

#include "model/angel_manager.h"
#include "model/client_hero.h"
#include "model/game_constants.h"
#include "services/colors.h"
#include "widgets/star_panel.h"

namespace zaro {

namespace proto {
class ServerFightUnit;
class ServerTeamBase;
}  // namespace proto

class MMLabel;

// What a portrait shows of a hero. Whatever stands for a hero turns into one.
struct HeroFace {
  HeroFace(int entry = 0, int quality = g_startQuality, int star = 0, int level = 0)
      : entry(entry), quality(quality), star(star), level(level), head(entry) {}
  HeroFace(const ClientHero& hero) : HeroFace(hero.entry, hero.quality, hero.star, hero.level) {}
  HeroFace(const proto::ServerHero& hero);
  HeroFace(const proto::ServerFightUnit& unit);
  static HeroFace npc(int npcEntry);  // as its npc_info row tells; an empty slot when there is none

  int entry;    // 0: an empty slot
  int quality;  // tens: the grade; units: "+" marks
  int star, level;
  int head;  // names the picture
};

struct AngelFace {
  AngelFace(int angelEntry = 0, int star = 0, int level = 0) : angelEntry(angelEntry), star(star), level(level) {}
  AngelFace(const proto::ServerAngel& angel);
  AngelFace(const ClientAngel& angel);
  int angelEntry;  // 0: an empty slot
  int star, level;
};

class MMPortrait : public MMNode {
 public:
  static constexpr float kSize = 131;

  // Looks. Grey and dark ones are away, dead or taken.
  void setHeadFlap(float scaleX);  // -1 looks to the other side
  void setStarVisible(bool visible);
  void setHeadGray(bool grey);
  void setAllGray(bool grey);
  void dark(bool dark);  // the head alone
  void alldark(bool dark, Color color = C3_DARK);
  void flashRect();
  void hideInfo(bool hidden);  // somebody stands here, but nobody may see who

  void showLevel(int level, std::optional<Color> color = {}, float size = 22);
  void hideLevel();

 protected:
  struct Look {
    std::string head;  // "" is an empty slot
    int tier = 1, marks = 0, star = 0;
  };
  void build(const Look& look);

 private:
  Ref<Sprite> icon_, border_;
  Ref<Node> hidden_;
  Ref<MMStarPanel> marks_, stars_;
  Ref<MMLabel> level_;
  float headFlap_ = 1, headScale_ = 1;
  bool starVisible_ = true;
};

class MMHeroItem : public MMPortrait {
 public:
  void ctor() { init({}); }
  void ctor(const HeroFace& hero) { init(hero); }
  void init(const HeroFace& hero);  // shows another hero
  const HeroFace& hero() const { return hero_; }

 private:
  HeroFace hero_;
};

class MMAngelItem : public MMPortrait {
 public:
  void ctor() { init({}); }
  void ctor(const AngelFace& angel) { init(angel); }
  void init(const AngelFace& angel);
  const AngelFace& angel() const { return angel_; }

 private:
  AngelFace angel_;
};

// A player's picture in its frame; without arguments the player's own. 120 pixels wide.
class MMPlayerHeadBox : public MMNode {
 public:
  void ctor();
  void ctor(int64_t avatar, int64_t avatarType, int level = 0);
};

// A line-up in small, as it stands on the left side of a fight or (with the angel on the right) on the right one: the
// front row, slots 1 to 3, towards the enemy, then slots 4 to 6, the angel outside. Its position is its middle.
class MMLineUpCell : public MMNode {
 public:
  void ctor(bool angelOnRight = false);
  // Heroes by their slots 1 to 6, front first.
  void updatePanelData(const std::array<HeroFace, 6>& heroes, const AngelFace& angel);
  void updatePanelData(const proto::ServerTeamBase& team);
  void setDirection(int side);  // 1 looks to the right, -1 to the left
  void enlargeAngel(float by) { angel_->setScale(angel_->scale() * by); }
  void setGrayAll(bool grey = true);
  void setGray(int slot, bool grey) { heroes_[size_t(slot) - 1]->setAllGray(grey); }
  void setHindInfo(bool hidden);
  void showLevels();
  void hideEmpty();
  // A group of monsters, on the right side.
  static Ref<MMLineUpCell> newMonstFormat(const Row& group);

 private:
  std::array<Ref<MMHeroItem>, 6> heroes_;
  Ref<MMAngelItem> angel_;
};

}  // namespace zaro
