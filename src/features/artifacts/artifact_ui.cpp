/*
 * Runs the artifact screen: an overview with the ring of worn artifacts, and one artifact's view
 * that takes its place. A tap creates artifact_, which asks the server; the view is built only
 * when ARTIFACT_TOLD brings the answer, and later answers refresh it. ARTIFACTS_TOLD redraws the
 * overview and, if other artifacts are worn now, closes the view. Changes in strength arrive
 * separately and float over the ring as messages.
 */
#include "features/artifacts/artifact_ui.h"

#include "features/artifacts/artifact_bag.h"
#include "net/msg_dispatcher.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/artifacts_open.h"
#include "shell/system_event_manager.h"
#include "shell/window_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_points.h"
#include "widgets/help_panel.h"

namespace zaro {

constexpr int kBackStep = 14090, kSmeltStep = 14100, kShopStep = 14150, kTowerStep = 14170;
constexpr Vec2 kRing{900, 342};

void ArtifactUI::ctor(const OpenArgs& data) {
  uiLayerBg = "artifact/ground";
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .showResources = true});
  fitWindow(*this);
  overview_ = make<MMNode>();
  addChild(overview_);
  totalPowerPanel_ = make<ArtifactTotalPower>();
  totalPowerPanel_->setPosition(100, 104);
  overview_->addChild(totalPowerPanel_);
  pandectView_ = make<ArtifactPandectView>([this](const ArtifactSlot& slot) { openSlot(slot); });
  pandectView_->setPosition(kRing);
  overview_->addChild(pandectView_);
  addButtons();
  addEventListener(ARTIFACTS_TOLD, this, &ArtifactUI::onWorn);
  addEventListener(ARTIFACT_TOLD, this, &ArtifactUI::onArtifact);
  updateUI();
  // Asks only if nothing has been told yet. The listeners are added above, so that they are in
  // place when the answer comes.
  if (!*g_wornArtifacts) g_wornArtifacts->ask();
  g_socketListener->addEventListener(this, &ArtifactUI::onStrength);
  // The guide gets the same handler as the back button, so a guided step leads one level back as
  // well.
  g_newGuideManager->setCheckPoint(kBackStep, childByName("baseUIBackBtn"), UI_ARTIFACT, [this] { onBackHandler(); });
  g_newGuideManager->check(kPlaceSteps[0]);
}

void ArtifactUI::addButtons() {
  auto add = [this](const char* picture, const char* name, Vec2 at, int step, std::function<void()> click) {
    auto button = add_btn(g_load_ui + picture + ".png", name, at.x, at.y, overview_.get());
    // The button takes a copy of click, and the guide below takes the original by move. The other
    // order would leave the button with an emptied function. Step 0 means that the guide doesn't
    // use this button.
    button->setOnClickHandlerWithSound(click);
    if (step) g_newGuideManager->setCheckPoint(step, button.get(), "game_ui", std::move(click));
  };
  // Announcements run further right.
  add("artifact/storeIcon", "btn_artifact_shop", {120, 54}, kShopStep, openArtifactShop);
  add("artifact/semltIcon", "btn_artifact_smelt", {220, 54}, kSmeltStep,
      [] { g_systemEventManager->openUI(UI_ARTIFACT_COMPOSE); });
  add("artifact/artifactIcon", "btn_artifact_bag", {320, 54}, 0, [] { openArtifactBag(); });
  add("artifact/challengeIcon", "btn_artifact_tower", {1212, 64}, kTowerStep,
      [] { g_functionType->openUIByIdNotCheck(FunctionType::NPC_TOWER); });
  add("train_type_select_helpBtn", "btn_artifact_rule", {1232, 628}, 0,
      [this] { HelpPanel::open(getTxt("x08010"), getTxt("x08011"), this); });
}

// Keeps the ids besides drawing them, so that onWorn() can tell a change of artifacts from mere
// growth.
void ArtifactUI::updateUI() {
  worn_.clear();
  for (auto& artifact : (*g_wornArtifacts)->equiped()) worn_.push_back(artifact.id());
  pandectView_->updatePandectView((*g_wornArtifacts)->equiped());
  totalPowerPanel_->update((*g_wornArtifacts)->af_info());
}

void ArtifactUI::onWorn() {
  // Copied first, since updateUI() rebuilds worn_. Feeding and advancing also raise this event but
  // leave the ids alone, so the view stays open; a change from {7, 9} to {7, 12} closes it.
  auto before = worn_;
  updateUI();
  if (worn_ == before) return;
  dispatchEvent(equip_succees_from_bag_event);
  closeView();
  g_newGuideManager->check(kPlaceSteps[1]);
}

// --- one artifact

void ArtifactUI::openSlot(const ArtifactSlot& slot) {
  // An empty place leads to the bag, which is told the place to fill.
  if (!slot.artifact()) return openArtifactBag({.mainPosition = slot.place()});
  // Creating it sends the question; the overview stays visible until onArtifact() runs.
  artifact_.emplace(slot.artifact()->id);
}

void ArtifactUI::onArtifact() {
  // The first star opens the optional, the second gives the server's answer inside.
  if (artifactView_) return artifactView_->update(**artifact_);
  overview_->setVisible(false);
  artifactView_ = make<ArtifactView>(**artifact_, *this);
  addChild(artifactView_);
}

void ArtifactUI::closeView() {
  if (artifactView_) artifactView_->removeFromParent();
  artifactView_ = nullptr;
  // Drops the answer together with the view, so that the next tap starts afresh. Works without an
  // open view too, as onWorn() needs.
  artifact_.reset();
  overview_->setVisible(true);
}

void ArtifactUI::onBackHandler() {
  if (artifactView_) closeView();
  else onCloseHandler();
}

// --- what the heroes gain or lose

void ArtifactUI::onStrength(const proto::ArtifactStrengthNtf& change) {
  auto floats = [&](const std::string& text, bool gain, bool slow) {
    g_alertManager->floatMsg1(text, {.color = gain ? C3_GREEN : C3_RED,
                                     .position = pandectView_->toWorld({320, 320}),
                                     .sound = true,
                                     .interval = slow ? 0.8f : 0.3f,
                                     .speed = slow ? 1.f : 0.6f});
  };
  auto number = [&](const std::string& name, int delta) {
    // A loss brings its own minus sign, so only a gain gets a plus: 25 gives " +25", -8 gives "
    // -8", and 0 shows nothing.
    if (delta) floats(name + (delta > 0 ? " +" : " ") + toText(delta), delta > 0, false);
  };
  auto sets = [&](auto& tiers, const char* text, bool gain) {
    for (auto& tier : tiers) {
      // Tiers missing from the table are passed over without a message.
      if (Row row = g_dataManager->getRow("artifact_set", tier.entry(), "entry"))
        floats(format(getTxt(text).c_str(), row.text("name").c_str(), int(row.integer("set_number"))), gain, true);
    }
  };
  number(getTxt("f00265"), change.ability());
  for (auto& attribute : change.attrs()) number(ArtifactAttr{attribute.attr_type()}.name(), attribute.attr_delta());
  sets(change.add(), "f00266", true);
  sets(change.remove(), "f00267", false);
}

}  // namespace zaro
