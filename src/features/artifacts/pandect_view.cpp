/*
 * Draws the ring of artifact places on its turning background, and a separate panel with the total
 * that the worn artifacts give. updatePandectView() counts the records by quality, fills the
 * slots, picks the commonest quality for the picture and gem in the middle, and then starts a
 * single show of light. While the show runs, the steady lines and the gem are hidden; its last
 * step brings them back. A tap on a slot goes through onClick() to the callback that ctor() was
 * given.
 */
#include "features/artifacts/pandect_view.h"

#include <map>

#include "engine/action.h"
#include "services/language_manager.h"
#include "widgets/arena/ability_num.h"
#include "widgets/armature_box.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_points.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

// From the middle of the ring: the first at the top, the others clockwise.
constexpr Vec2 kPlaces[kArtifactPlaces] = {{2, 255},  {180, 169},   {242, 3},  {179, -168},
                                           {1, -255}, {-176, -168}, {-241, 0}, {-177, 170}};
constexpr float kRing = 640, kMiddle = kRing / 2;
// The place at the left of the ring, at index 6 of kPlaces.
constexpr int kGuidedPlace = 7;
// With one record for each of the eight places, this takes a full ring of a single quality.
constexpr int kMany = 8;  // of one quality: stronger lights
// Marks the running show, so that the next one can find and stop it.
constexpr ActionTag kShow;

static std::string colourOf(int quality) {
  constexpr const char* kColours[] = {"white", "green", "blue", "purple", "orange"};
  // Qualities outside 1 to 5 take the nearest colour: 0 gives white and 7 gives orange.
  return kColours[std::clamp(quality, 1, 5) - 1];
}

// --- a place

void ArtifactSlot::ctor(int place, std::function<void()> click) {
  place_ = place;
  setAnchor(0.5f, 0.5f);
  setContentSize({kSide, kSide});
  auto button = createButton(g_load_ui + "artifact/positionbg_" + toText(place) + ".png", "", {kSide / 2, kSide / 2},
                             "artifact_slot_" + toText(place));
  button->setOnClickHandlerWithSound(std::move(click));
  addChild(button);
}

void ArtifactSlot::refreshUI(const ArtifactInfo* artifact) {
  // The slot is rebuilt from nothing, and its line goes too, so showLine() has to come after this
  // call. For an empty place artifact_ gets entry 0, which makes artifact() return null.
  if (content_) content_->removeFromParent();
  content_ = nullptr;
  showLine("");
  artifact_ = artifact ? *artifact : ArtifactInfo(0);
  if (!artifact) return;
  content_ = make<MMPieceItem>(artifact->picture());
  content_->setPosition((kSide - MMDropItem::kSize) / 2, (kSide - MMDropItem::kSize) / 2);
  addChild(content_);
}

void ArtifactSlot::showLine(const std::string& effect) {
  if (line_) line_->removeFromParent();
  line_ = nullptr;
  if (effect.empty()) return;
  auto line = createEffect(effect);
  line->setPosition(kSide / 2, kSide / 2);
  // Place 1, at the top, gives 90 degrees, which turns a beam drawn to the right so that it points
  // down. Place 3, on the right, gives 180 and points left.
  line->setRotation(towardsMiddle());
  line->playAnimation("effect", true);
  line_ = line;
  // The order of -1 puts the beam behind the slot's button and picture.
  addChild(line_, -1);
}

void ArtifactSlot::setLineVisible(bool visible) {
  if (line_) line_->setVisible(visible);
}

// --- the ring

void ArtifactPandectView::ctor(Click click) {
  click_ = std::move(click);
  setAnchor(0.5f, 0.5f);
  setContentSize({kRing, kRing});
  auto turn = [&](const char* picture, float degrees) {
    auto part = add_img(g_load_ui + "artifact/" + picture + ".png", "", kMiddle, kMiddle, this);
    // A full turn in 8 seconds ends where it began, so the repeat shows no jump. The two parts
    // turn in opposite directions.
    part->runAction(act::repeatForever(act::rotateBy(8, degrees)));
  };
  turn("zaro_rl_bg", 360);
  turn("zaro_rl_ring", -360);
  add_img(g_load_ui + "artifact/center_bg.png", "", kMiddle, kMiddle, this);
  for (int place = 1; place <= kArtifactPlaces; ++place) {
    auto& slot = slots_[size_t(place) - 1];
    slot = make<ArtifactSlot>(place, [this, place] { onClick(place); });
    // kPlaces counts from the middle of the ring, while children are placed from its corner. Place
    // 1 therefore lands at 322, 575.
    slot->setPosition(kPlaces[place - 1] + Vec2{kMiddle, kMiddle});
    addChild(slot, 1);
  }
  Node* slot = slots_[kGuidedPlace - 1].get();
  // Both steps point at the same slot and do what a tap on it does.
  for (int step : kPlaceSteps)
    g_newGuideManager->setCheckPoint(step, slot, "game_ui", [this] { onClick(kGuidedPlace); });
}

void ArtifactPandectView::updatePandectView(const ArtifactDataHelp::Records& equiped) {
  std::map<int, int> counts;
  std::map<int, ArtifactInfo> worn;
  for (auto& record : equiped) {
    ArtifactInfo artifact(record);
    ++counts[artifact.quality()];
    // emplace keeps the first record for a position and ignores later ones.
    worn.emplace(artifact.position(), artifact);
  }
  int common = 0;  // the quality that most have; of equal ones the higher
  // The map runs from low to high quality, so >= lets the higher one win a tie: three of quality 3
  // and three of quality 4 give 4. With nothing worn, common stays 0.
  for (auto& [quality, count] : counts)
    if (!common || count >= counts[common]) common = quality;

  for (auto& slot : slots_) {
    auto at = worn.find(slot->place());
    slot->refreshUI(at == worn.end() ? nullptr : &at->second);
    // Empty places and quality 1 have no line. Quality 4 gets "line_purple1", or "line_purple2"
    // once kMany is reached.
    if (at == worn.end() || at->second.quality() <= 1) continue;
    int quality = at->second.quality();
    slot->showLine("line_" + colourOf(quality) + (counts[quality] >= kMany ? "2" : "1"));
  }
  if (centre_) centre_->removeFromParent();
  // The old gem went with centre_. Clearing the reference keeps showLights() from working on a
  // node that is no longer shown.
  light_ = nullptr;
  centre_ = make<MMNode>();
  centre_->setPosition(kMiddle, kMiddle);
  addChild(centre_, 2);
  if (common > 1) {
    add_img(g_load_ui + "artifact/center_" + toText(common) + ".png", "", 0, 0, centre_.get());
    std::string gem = "gem_" + colourOf(common) + (counts[common] >= kMany ? "2" : "1");
    auto light = createEffect(gem);
    light->playAnimation("effect", true);
    centre_->addChild(light, -1);  // behind the picture, which stays recognisable
    light_ = light;
  }
  // This has to follow the building of the lines and the gem, because the show begins by hiding
  // them.
  if (common) showOnceEffect(colourOf(common));
}

void ArtifactPandectView::showLights(bool shown) {
  if (light_) light_->setVisible(shown);
  for (auto& slot : slots_) slot->setLineVisible(shown);
}

// Light runs from every artifact to the middle.
void ArtifactPandectView::showOnceEffect(const std::string& colour) {
  constexpr float kFlash = 16 / 30.f, kBeam = 12 / 30.f;
  // An update in the middle of a show must stop the old sequence, or its last step would switch
  // the steady lights on during the new show.
  stopActionByTag(kShow);
  showLights(false);
  auto nameOf = [](const std::string& colour, const char* part) { return "f_" + colour + part; };
  auto each = [this, nameOf](const char* part, bool turned) {
    for (auto& slot : slots_) {
      if (!slot->artifact()) continue;
      auto effect =
          playEffect(*this, nameOf(colourOf(slot->artifact()->quality()), part), "effect", slot->position(), 3);
      if (turned) effect->setRotation(slot->towardsMiddle());
    }
  };
  each("_outside", false);
  // Flashes start at once, the beams after 0.53 seconds, the light in the middle 0.4 later and the
  // steady lights 0.2 after that, about 1.13 seconds in all. The lambdas hold copies of each and
  // nameOf, since they run long after this method has returned.
  runAction(act::sequence({act::delay(kFlash), act::call([=] { each("_line", true); }), act::delay(kBeam),
                           act::call([this, inside = nameOf(colour, "_inside")] {
                             playEffect(*this, inside, "effect", {kMiddle, kMiddle}, 3);
                           }),
                           act::delay(0.2f), act::call([this] { showLights(true); })}))
      ->setTag(kShow);
}

// --- the total

void ArtifactTotalPower::ctor() {
  setContentSize(kSize);
  addChild(createScale9Sprite(g_load_ui + "bg/ui_bg.png", {60, 60, 60, 60}, kSize, {0, 0}));
  scrollPanel_ = make<MMScrollPanel>((kSize.width - kAttrWidth) / 2, 20.f, kAttrWidth, kSize.height - 40);
  addChild(scrollPanel_);
  noThingTxt_ = add_txt(26, getTxt("f00304"), kSize.width / 2, kSize.height / 2, this, {.color = C3_GRAY});
}

void ArtifactTotalPower::update(const proto::ArtifactSummary& total) {
  // The list is cleared before the check for empty, so that old rows don't remain behind the text
  // that says there is nothing.
  scrollPanel_->clearListHdr();
  bool empty = total.base_attrs().empty() && total.set_attrs().empty();
  noThingTxt_->setVisible(empty);
  if (empty) return;
  auto head = make<MMNode>();
  head->setContentSize({kAttrWidth, 60});
  auto power = make<AbilityNum>(total.ability(), "artifact/allPowerIcon.png");
  power->setPosition(kAttrWidth / 2, 30);
  head->addChild(power);
  scrollPanel_->addScrollNode(head);
  std::vector<ArtifactAttr> attributes;
  for (auto& attribute : total.base_attrs()) attributes.push_back({attribute.attr_type(), attribute.attr_value()});
  ArtifactDataHelp::sortAttr(attributes);
  scrollPanel_->addScrollNode(make<ArtifactBaseAttr>(attributes));
  scrollPanel_->addScrollNode(make<AtrifactShowAttrPanel>(ArtifactDataHelp::suitServerInfo(total.set_attrs())));
}

}  // namespace zaro
