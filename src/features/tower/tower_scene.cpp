/*
 * Draws one tower floor and animates what happens on it: enemies approach, fall and turn into
 * tombs, and the ground scrolls or is replaced on the way up. While a cleared floor is in view,
 * its figures are in dieList_ and those of the next floor already wait 600 further right in
 * npcAvtList_; goOn drops the first list and brings in the second. The longer moves run as timed
 * actions and animation events, so what has to follow them belongs in the callbacks and not after
 * the call.
 */
#include "features/tower/tower_scene.h"

#include "battle/view/copy_bg.h"
#include "engine/action.h"
#include "engine/clip.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/media_player.h"
#include "widgets/chat_bubble.h"
#include "widgets/gui_creator.h"
#include "widgets/team_slot.h"

namespace zaro {

constexpr Vec2 kPrincess{220, 240};
constexpr float kFurther = 600;  // from a floor to the next one, along the road

void TowerScene::ctor(const TowerPlace& place) {
  place_ = place;
  setAnchor(0.5f, 0.5f);
  setContentSize(kSize);
  view_ = make<ClipRect>(Rect{0, 0, kSize.width, kSize.height});
  addChild(view_);
  showGround(place.cleared ? *place.cleared : *place.floor);
  if (place.cleared) {
    dieList_ = initNpcList(*place.cleared, 0);
    for (auto& figure : dieList_) showTomb(figure, true);
  }
  // Behind a cleared floor the first figure starts at 740 + 600 = 1340, outside the 1000 wide
  // clip, until goOn brings it in.
  npcAvtList_ = initNpcList(*place.floor, place.cleared ? kFurther : 0);
  refresh();
  angelGirl_ = createArmature("avt/hero1/" + g_roleData->getPrincessAvt() + "/" + g_roleData->getPrincessAvt());
  angelGirl_->setPosition(kPrincess);
  angelGirl_->playAnimation(ActionType::FIDLE, true);
  view_->addChild(angelGirl_, 5);
}

void TowerScene::showGround(const Stage& floor) {
  if (ground_) ground_->removeFromParent();
  // Twice the view's width, because stroll pushes the ground 600 to the left: 2000 - 600 = 1400
  // still covers the 1000 in view.
  ground_ = make<BattleCopyBg>(floor.info.text("fight_bg"), Size{2 * kSize.width, kSize.height});
  view_->addChild(ground_, -10);
}

std::vector<TowerScene::Figure> TowerScene::initNpcList(const Stage& floor, float further) {
  std::vector<Figure> figures;
  for (int group = 0; group < 3; ++group) {
    int64_t entry = floor.info.integer("group" + toText(group));
    Row strongest = entry > 0 ? strongestOf(g_dataManager->getRow("npc_group_info", entry, "entry")) : Row();
    if (!strongest) continue;
    auto stand = make<Node>();
    // Each group stands 60 further right and higher than the one before and is drawn behind it:
    // group 2 is at 860, 300 with z-order 2.
    Vec2 place{740 + 60 * float(group), 180 + 60 * float(group)};
    stand->setPosition(place.x + further, place.y);
    view_->addChild(stand, 4 - group);
    auto body = createNpcFigure(strongest);
    stand->addChild(body);
    auto tomb = createSprite(g_load_ui + "npc_tower_dead_role.png", 0, 0, {0.5f, 0});
    tomb->setVisible(false);
    stand->addChild(tomb);
    // The start leaves out `further`, so putBack lands even a figure made 600 away at its place in
    // the view.
    figures.push_back({stand, tomb, body, group, place.x});
  }
  return figures;
}

bool TowerScene::isBeaten(const Figure& figure) const { return g_roleData->player.isGodPveMonstorPass(figure.group); }

void TowerScene::showTomb(const Figure& figure, bool dead) {
  figure.tomb->setVisible(dead);
  figure.body->setVisible(!dead);
  if (!dead) figure.body->playAnimation(ActionType::IDLE, true);
}

void TowerScene::refresh() {
  for (auto& figure : npcAvtList_) showTomb(figure, isBeaten(figure));
}

void TowerScene::showFigures(bool shown) {
  angelGirl_->setVisible(shown);
  for (auto* figures : {&npcAvtList_, &dieList_})
    for (auto& figure : *figures) figure.stand->setVisible(shown);
}

void TowerScene::putBack() {
  for (auto& figure : npcAvtList_) {
    // Stopped before the position is set, or a move still running would shift the figure away
    // again.
    figure.stand->stopAllActions();
    figure.stand->setX(figure.startX);
  }
  angelGirl_->stopAllActions();
  angelGirl_->setPosition(kPrincess);
  angelGirl_->playAnimation(ActionType::FIDLE, true);
  refresh();
}

void TowerScene::walk(const Figure& figure, float way, float seconds) {
  figure.body->playAnimation(ActionType::MOVE, true);
  auto arrived = [body = figure.body.get()] { body->playAnimation(ActionType::IDLE, true); };
  figure.stand->runAction(act::sequence({act::moveBy(seconds, {way, 0}), act::call(arrived)}));
}

void TowerScene::walkUp(std::function<void()> done) {
  angelGirl_->moveTo(kPrincess + Vec2{100, 0}, 0.5f, [this] { angelGirl_->playAnimation(ActionType::FIDLE, true); });
  for (auto& figure : npcAvtList_) {
    if (!isBeaten(figure))
      make<MMChatBubble>()->show(view_.get(), "!", figure.stand->x() - 50, figure.stand->y() + 130, {.seconds = 2});
  }
  // As long as the bubbles stay, so the enemies set off when these go.
  performWithDelay([this, done = std::move(done)] { meet(done); }, 2);
}

void TowerScene::meet(std::function<void()> done) {
  for (auto& figure : npcAvtList_)
    if (!isBeaten(figure)) walk(figure, -150, 0.5f);
  // Measured from kPrincess and not from where she stands: after the first 100 this leg is 150, as
  // long as the enemies' step towards her.
  angelGirl_->moveTo(kPrincess + Vec2{250, 0}, 0.5f, [this, done = std::move(done)] {
    angelGirl_->playAnimation(ActionType::FIDLE, true);
    done();
  });
}

void TowerScene::fall(int group, std::function<void()> done) {
  // If the defeat cleared the floor, its figures are in dieList_, since npcAvtList_ holds the next
  // floor's. Groups count from 1 here and from 0 in Figure, so group 3 is the figure with 2.
  for (auto& figure : place_.cleared ? dieList_ : npcAvtList_) {
    if (figure.group != group - 1) continue;
    // The figure can be a tomb already, from the constructor or refresh, so its body has to show
    // again before it can die.
    showTomb(figure, false);
    figure.body->registerMovementEvent(ActionType::DIE,
                                       [body = figure.body.get(), tomb = figure.tomb.get(), done = std::move(done)] {
                                         body->setVisible(false);
                                         tomb->setVisible(true);
                                         done();
                                       });
    return figure.body->playAnimation(ActionType::DIE);
  }
  // Without a figure for the group `done` is still called, or the caller would wait forever.
  done();
}

// --- the way to the next floor

void TowerScene::goOn(std::function<void()> changed, std::function<void()> done) {
  // The view holds the stands as children until removeSelf, so the list can be emptied while they
  // fade.
  for (auto& figure : dieList_) figure.stand->runAction(act::sequence({act::fadeOut(1), act::removeSelf()}));
  dieList_.clear();
  // Compared before the next line forgets the cleared floor.
  bool newChapter = place_.cleared && place_.cleared->chapter != place_.floor->chapter;
  place_.cleared = nullptr;
  performWithDelay(
      [this, newChapter, changed = std::move(changed), done = std::move(done)] {
        if (newChapter) fly(changed, done);
        else stroll(changed, done);
      },
      1);
}

void TowerScene::fly(std::function<void()> changed, std::function<void()> done) {
  g_mediaManager->playEffect("level_ui_voice/level_cloud_open_close");
  auto cloud = createEffect("level_cloud_effect");
  cloud->setPosition(kSize.width / 2, kSize.height / 2);
  cloud->setScale(1.5f);
  // Ground and figures change between the two cloud animations; putBack moves the new figures in
  // from 600 away, so no walk is needed.
  cloud->registerMovementEvent("effect1", [this, cloud = cloud.get(), changed = std::move(changed)] {
    showGround(*place_.floor);
    putBack();
    changed();
    cloud->playAnimation("effect2");
  });
  cloud->registerMovementEvent("effect2", [cloud = cloud.get(), done = std::move(done)] {
    cloud->removeFromParent();
    done();
  });
  view_->addChild(cloud, 10);
  cloud->playAnimation("effect1");
}

void TowerScene::stroll(std::function<void()> changed, std::function<void()> done) {
  constexpr float seconds = 2;
  angelGirl_->playAnimation(ActionType::MOVE, true);
  // Ground and enemies shift by the same distance in the same time, so the enemies seem to stand
  // still while she walks on the spot.
  ground_->runAction(act::moveBy(seconds, {-kFurther, 0}));
  for (auto& figure : npcAvtList_) figure.stand->runAction(act::moveBy(seconds, {-kFurther, 0}));
  changed();
  performWithDelay(
      [this, done = std::move(done)] {
        putBack();
        done();
      },
      seconds);
}

}  // namespace zaro
