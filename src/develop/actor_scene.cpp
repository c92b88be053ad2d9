/*
 * Fills a test scene with up to six hero figures, three a side. init lays the ground, sets the tap
 * handler and starts addActor, which places one figure, reports progress and puts off its own next
 * run. When no place or no hero is left, addActor calls TestScene::init, so the base's set-up
 * comes last. actors_ ties it together: its size picks the next side and hero, its order the
 * offsets after a tap.
 */
#include "develop/actor_scene.h"

#include "battle/view/copy_bg.h"
#include "model/role_data.h"
#include "services/game_manager.h"
#include "services/lists.h"

namespace zaro {

constexpr int kNumbersASide = 10, kPlaces = 3;

int TutenManager::getEmptyTutenIndex(int side) {
  for (int place : {2, 1, 3}) {
    // Side 1, place 2 is slot 10 + 2 - 1 = 11, the one that delTutenIndex(12) frees again.
    bool& taken = taken_[size_t(side * kNumbersASide + place - 1)];
    if (!std::exchange(taken, true)) return place;
  }
  return 0;
}

void TutenManager::delTutenIndex(int index) {
  if (index >= 1 && index <= int(taken_.size())) taken_[size_t(index) - 1] = false;
}

void MapsBasic::ctor(const Ref<Node>& back, const Ref<Node>& front) {
  MMNode::ctor();
  back_ = back;
  front_ = front;
  addChild(back, -1);
  addChild(front, 1);
}

void MapsBasic::move(float dx) {
  back_->setX(back_->x() + dx * 0.5f);
  front_->setX(front_->x() + dx);
}

void ActorScene::init(const OpenArgs& data) {
  Size window = g_gameManager->winSize;
  Vec2 corner = g_gameManager->getLeftBottomPos();
  // Wider than the window by half and shifted left by a quarter: with a width of 1000 it runs from
  // 250 before the corner to 1250 after it.
  auto ground = make<BattleCopyBg>("2", Size{window.width * 1.5f, window.height});
  ground->setPosition(corner.x - window.width / 4, corner.y);
  map_ = make<MapsBasic>(ground, make<MMNode>());
  addChild(map_, -1);
  map_->setContentSize(window);
  map_->setTouchHandler([this](TouchPhase phase, Vec2 world) {
    if (phase == TouchPhase::Ended) {
      // The figures spread around the tap, 70 apart: the first goes 175 to the left, the sixth 175
      // to the right, odd indexes 30 lower.
      for (size_t i = 0; i < actors_.size(); ++i)
        actors_[i]->moveTo({world.x + 70 * (float(i) - 2.5f), world.y - 30 * float(i % 2)});
    }
    return true;
  });
  addActor(data);
}

// A figure a frame.
void ActorScene::addActor(const OpenArgs& data) {
  int side = int(actors_.size()) / kPlaces;
  int place = side < 2 && actors_.size() < g_roleData->heroes.size() ? places_.getEmptyTutenIndex(side) : 0;
  if (!place) return TestScene::init(data);
  auto& hero = g_roleData->heroes[actors_.size()];
  auto actor = make<FightRole>();
  actor->initByInfo(hero->entry, "avt/hero1/" + std::to_string(hero->entry));
  actor->setNameShow(RoleData::getHeroName(hero->entry));
  Vec2 middle = g_gameManager->screenCenter();
  actor->setPosition(middle.x + (side ? 1.f : -1.f) * (120 + 90 * float(place)), 120 + 70 * float(place));
  if (side) actor->faceTo(Facing::West);
  // A plain pointer, because a Ref inside the figure's own timer would keep the figure alive. The
  // periods grow from 3 to 5 seconds, so the figures don't set off together.
  actor->schedule([this, role = actor.get()] { stroll(*role); }, 3 + 0.4f * float(actors_.size()));
  addChild(actor);
  actors_.push_back(actor);
  onInitProgress(100 * float(actors_.size()) / (2 * kPlaces));
  performWithDelay([this, data] { addActor(data); }, 0);
}

void ActorScene::stroll(FightRole& role) {
  if (role.isMoving()) return;
  Vec2 middle = g_gameManager->screenCenter();
  role.moveTo({middle.x + float(randomBetween(-480, 480)), float(randomBetween(90, 360))});
}

}  // namespace zaro
