// The main city: a picture that follows the time of day, the player's figures, merchants, candles at night, and two
// festivals with gifts.
#pragma once
#include "engine/sprite.h"
#include "features/city/city_figures.h"
#include "proto/city.pb.h"
#include "shell/basic_scene.h"

namespace zaro {

namespace proto {
class NewHeroNtf;
}

class MMSButton;

// A candle that the player can put out and light again at night.
class GameMainLazhuRender : public MMNode {
 public:
  void ctor(std::function<void()> tapped);
  bool isLit() const { return lit_; }
  bool isFading() const { return flame_->hasActions(); }
  void setLightShow(bool lit);
  Node& glow() const { return *glow_; }  // what it lights lies behind the figures

 private:
  Ref<Armature> flame_, glow_;
  bool lit_ = false;
};

class MainScene : public BasicScene {
 public:
  void onClearRoleAll() override { figures_->clear(); }
  AnnouncementPlace announcementPlace() const override;

 protected:
  void init(const OpenArgs& data) override;
  void onEnter() override;

 private:
  void buildPictures();
  void buildClouds();
  Vec2 inPainting(float x, float y) const;
  void changeBgHdr(const bool& changed);
  void changeMusHdr();
  bool isNight() const;
  void setCandles(bool lit);
  void updateVeils();
  void buildChristmas();
  void buildNewYear();
  Ref<Armature> decoration(const std::string& name, float x, float y, int z);
  void giftArea(proto::FestivalGiftReq::Kind gift, Vec2 center, Size size, int z);
  void takeGift(proto::FestivalGiftReq::Kind gift, MMSButton& area);
  void checkboxstatus();
  void onScreensClosed(const bool& allClosed);
  void bringFigures();
  void checkWayBack();
  void onNewHero(const proto::NewHeroNtf& push);

  int festival_ = 0;
  bool festivalNight_ = false;  // by the hour, not by the picture
  bool figuresWait_ = false;
  bool giftsOver_ = false;  // the festival has ended while he stood here
  Ref<Sprite> back_, front_;
  Ref<Node> air_, clouds_;
  Ref<Armature> dayEffect_, greetingBox_, dailyBox_;
  Ref<Sprite> dailyBoxOpen_;
  Ref<CityFigures> figures_;
  Ref<GameMainLazhuRender> candles_[2];
  Ref<Node> veils_[2];
};

}  // namespace zaro
