/*
 * Builds the modal box and keeps the open boxes in order on the alert layer, with the latest one
 * in view. show() removes or hides the box that is there before it adds the new one, and onExit()
 * brings back the one below or removes it if its asker has left. Buttons answer through close(),
 * which takes the box away before it calls the answer, while clear() goes without an answer.
 * MMAloneLayer shares just the shade with it: it waits invisibly on its own layer until show() is
 * called.
 */
#include "widgets/mm_alert.h"

#include "engine/action.h"
#include "engine/engine.h"
#include "engine/touch.h"
#include "qx/keypad_handler.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "widgets/dialog.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_button.h"

namespace zaro {

constexpr int kAlertTag = 20140807;
constexpr int kOkStep = 10451;  // the guide step that presses OK

static Ref<Node> shade(float opacity) {
  auto rect = make<ColorRect>(g_gameManager->winSize, C3_BLACK, opacity);
  rect->setPosition(g_gameManager->getLeftBottomPos());
  return rect;
}

// Searches from the last child backwards for the latest open box. A box that is leaving has
// already reset `open_` and is passed over, even if it is still among the children.
MMAlert* MMAlert::current() {
  if (!g_LayerManager) return nullptr;
  auto& all = g_LayerManager->alertLayer->children();
  for (auto child = all.rbegin(); child != all.rend(); ++child)
    if (auto* alert = dynamic_cast<MMAlert*>(child->get()); alert && alert->open_) return alert;
  return nullptr;
}

MMAlert* MMAlert::show(const std::string& text, AlertOptions options) {
  // Read beforehand, because `options` is moved from in the call below and the order in which
  // arguments are evaluated is not fixed.
  HAlign align = options.alertAlign;
  return show(createMMLabel(text, 24, {}, {.dimensions = {395, 0}, .hAlign = align}), std::move(options));
}

MMAlert* MMAlert::show(const Ref<Node>& content, AlertOptions options) {
  if (MMAlert* old = current(); old && !old->outlives(options)) old->removeFromParent();
  // Asked anew, because removing the old box may have brought an earlier one back into view
  // through onExit(). If A's question is open and B shows a box, A's is hidden here and returns
  // later; a second box from A replaces the first instead.
  if (MMAlert* old = current()) old->setVisible(false);
  // Copied before the options are moved into the box, as addChild needs it afterwards.
  Owner target = options.target;
  auto alert = make<MMAlert>(content, std::move(options));
  g_LayerManager->alertLayer->addChild(alert, target, LayerDepth::Question);
  return alert.get();
}

void MMAlert::ctor(const Ref<Node>& content, AlertOptions options) {
  options_ = std::move(options);
  setTag(kAlertTag);
  setName("MMAlert");
  auto cover = shade(150);
  // Each phase is taken, so no touch passes through to what lies below, whether or not a tap
  // closes the box.
  cover->setTouchHandler([this](TouchPhase phase, Vec2) {
    if (phase == TouchPhase::Ended && options_.emptyClose) clear();
    return true;
  });
  addChild(cover);

  auto box = createSprite(g_load_ui + "alert_bg.png");
  g_gameManager->toCenter(box.get());
  addChild(box);
  float width = box->width(), height = box->height();
  add_img(g_load_ui + "gameAlertPanelLine.png", "", width / 2, height - 62, box.get());
  add_txt(24, getTxt("f00035"), width / 2, height - 38, box.get());
  content->setAnchor(0.5f, 0.5f);
  content->setPosition(width / 2, height / 2 + 10);
  box->addChild(content);

  auto title = [](const std::string& own, const char* usual) { return own.empty() ? getTxt(usual) : own; };
  Answer yes{"btn_ok", title(options_.okBtnStr, "f00013"), [this] { close(options_.ok); }}, no;
  // Without isCancel `no` stays an empty Answer.
  if (options_.isCancel) no = {"btn_cancel", title(options_.cancelStr, "f00014"), [this] { close(options_.cancel); }};
  auto ok = addAnswers(*box, {90, 52}, yes, no);
  if (options_.showClose) {
    add_btn(g_load_ui + "btn/closeBtn.png", "btn_close", width - 20, height - 20, box.get())
        ->setOnClickHandlerWithSound([this] { clear(); }, "GameWinCloseClick");
  }
  if (!options_.isGuide && g_newGuideManager) setCheckButton(kOkStep, ok.get(), "MMAlert");
}

void MMAlert::onEnter() {
  open_ = true;
  onBackKey(this, [this] {
    // The back key closes the box or cancels; it never answers "ok".
    if (options_.showClose || options_.emptyClose || (options_.isCancel && options_.cancelGivesUp)) clear();
    else if (options_.isCancel) close(options_.cancel);
    else if (!options_.ok) clear();
    // The key is taken in every case. A box with an `ok` to call but no cancel or other way to
    // close stays open, as its button has to be pressed.
    return true;
  });
  g_LayerManager->setAsking(options_.isGuide);  // false: the guide's hand stays, to point into the box
  if (options_.isGuide) box_.emplace();
  else if (g_newGuideManager) g_newGuideManager->check(kOkStep);
}

// However the box goes (answered, replaced, or with its layer), the guide and the message layer are free again.
void MMAlert::onExit() {
  // Reset before current() is asked, which would otherwise find this very box instead of the one
  // below.
  if (std::exchange(open_, false)) {
    box_.reset();
    MMAlert* below = current();
    if (below && below->options_.target.hasLeft()) {
      below->removeFromParent();  // which ends those below it, too, whose askers have left
    } else {
      if (below) below->setVisible(true);
      g_LayerManager->setAsking(below && below->options_.isGuide);
    }
  }
  MMNode::onExit();
}

// A box waits below the next one if it has an answer to call, its asker is still there, and the
// next box comes from somebody else. Otherwise it is replaced.
bool MMAlert::outlives(const AlertOptions& next) const {
  bool isQuestion = options_.ok || options_.cancel;
  return isQuestion && !options_.target.hasLeft() && !next.target.isSame(options_.target);
}

void MMAlert::clear() { removeFromParent(); }

// The box goes first: the answer may open the next one.
void MMAlert::close(const std::function<void()>& answer) {
  // onExit() has reset `open_` once the box is gone, so a second press cannot answer again.
  if (!open_) return;
  clear();
  if (answer && !options_.target.hasLeft()) answer();
}

// --- the waiting layer

void MMAloneLayer::ctor(float opacity) {
  addChild(shade(opacity));
  // The shade is the only child at this point, so front() is sure to be it; content comes later.
  children().front()->setTouchHandler([this](TouchPhase phase, Vec2) {
    // A copy, since the handler may set clickHandle anew or dispose of the layer while it runs.
    auto handle = clickHandle;
    if (phase == TouchPhase::Ended && handle) handle();
    return phase == TouchPhase::Began || handle;
  });
  setVisible(false);
  scheduleUpdate();
}

void MMAloneLayer::update(float) {
  if (isVisible()) engine().touches().stretchHaste();
}

// The layer comes back hidden and takes effect with show().
Ref<MMAloneLayer> MMAloneLayer::create(float shade) {
  auto layer = make<MMAloneLayer>(shade);
  g_LayerManager->waitLayer->addChild(layer, nullptr);
  return layer;
}

void MMAloneLayer::show(const std::string& text) {
  // An empty node takes away the previous text and leaves the bare shade. The explicit type
  // selects the other overload.
  if (text.empty()) return show(Ref<Node>());
  auto label = createMMLabel(text, 28);
  auto box =
      createScale9Sprite(g_load_ui + "bg/tip_bg.png", {15, 15, 15, 15}, {label->width() + 60, label->height() + 30});
  label->setPosition(box->width() / 2, box->height() / 2);
  box->addChild(label);
  g_gameManager->toCenter(box.get());
  show(Ref<Node>(box));
}

void MMAloneLayer::show(const Ref<Node>& content) {
  setVisible(true);
  if (content_) content_->removeFromParent();
  content_ = content;
  if (content) addChild(content);
}

}  // namespace zaro
