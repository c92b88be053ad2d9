/*
 * Extends the engine's button with click sounds, tab pictures, a lock for pending requests, badges
 * and repeated clicks. Badges are found again by their node tags, so showing one twice does not
 * pile them up. Delayed actions carry tags of their own, by which the lock's tint and the repeated
 * clicks are stopped. MMCheckBox is no button itself but shows one of two, which share a single
 * toggle function.
 */
#include "widgets/mm_button.h"

#include "base/text.h"
#include "engine/action.h"
#include "services/media_player.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

constexpr int kRedPoint = 19990804, kDouble = 19990806;  // tags of nodes
constexpr ActionTag kHeld, kAgain;

// An empty name and a "#frame" pass unchanged; "shop/buy" becomes g_load_ui + "shop/buy.png".
std::string uiPicture(const std::string& name) {
  return name.empty() || name.starts_with('#') ? name : g_load_ui + name + ".png";
}

}  // namespace

void MMSButton::ctor(const std::string& normal, float x, float y, const std::string& title,
                     const std::string& selected) {
  Button::ctor(normal);
  normalPicture_ = normal;
  selectedPicture_ = selected;
  setPosition(x, y);
  if (!title.empty()) setTitle(title);
}

void MMSButton::setOnClickHandlerWithSound(std::function<void()> handler, std::string sound) {
  onClick([handler = std::move(handler), sound = std::move(sound)] {
    // Without a media manager the sound is dropped, but the click is still handled.
    if (!sound.empty() && g_mediaManager) g_mediaManager->playEffect(sound);
    if (handler) handler();
  });
}

void MMSButton::setTabSelectStyle(bool selected) {
  // A button without a picture for the chosen state keeps its normal one.
  const std::string& picture = selected && !selectedPicture_.empty() ? selectedPicture_ : normalPicture_;
  if (!picture.empty()) setNormalPicture(picture);
}

// Callers who ask while the button is held share one token, so the lock ends once, when the last
// copy is dropped.
std::shared_ptr<void> MMSButton::hold() {
  if (auto held = held_.lock()) return held;
  setLocked(true);
  // Quick answers change nothing to see; a slow one shows that the button waits.
  runAction(act::sequence({act::delay(0.3f), act::tintTo(0.1f, C3_GRAY2)}))->setTag(kHeld);
  // The color is read before the delayed tint begins, so release can restore it even from halfway.
  // The button is held weakly because the token may outlive it.
  auto release = [button = Weak<MMSButton>(this), color = color()](void*) {
    if (!button) return;
    button->stopActionByTag(kHeld);
    button->setColor(color);
    button->setLocked(false);
  };
  // The pointer does not own the button: its deleter just runs `release`.
  std::shared_ptr<void> held(this, release);
  // Kept weakly, or the button would hold its own lock for ever.
  held_ = held;
  return held;
}

void MMSButton::showAlert(bool shown, std::optional<Vec2> at) { setRedPoint(*this, shown, at); }

void setRedPoint(Node& node, bool shown, std::optional<Vec2> at) {
  Node* point = node.childByTag(kRedPoint);
  if (!shown) {
    if (point) point->removeFromParent();
    return;
  }
  if (!point) {
    auto made = createSprite(g_load_ui + "game_btn_alert_img.png");
    // Brings the picture to a width of 22, so one 44 wide is scaled by 0.5. The check avoids
    // dividing by zero when the picture has no width.
    if (made->width() > 0) made->setScale(22 / made->width());
    made->setTag(kRedPoint);
    node.addChild(made, 100);
    point = made.get();
  }
  // An existing point is moved, too: a later call without `at` puts it back in the corner, at (92,
  // 52) on a node of 100 by 60.
  point->setPosition(at.value_or(Vec2{node.width() - 8, node.height() - 8}));
}

void MMSButton::showDoubleActivityAlert(bool shown) {
  if (Node* badge = childByTag(kDouble)) badge->removeFromParent();
  if (!shown) return;
  auto badge = createSprite(g_load_ui + "wonderfulActivity/doubleIcon.png", width() / 2, height() + 14);
  badge->setTag(kDouble);
  addChild(badge, 100);
}

void MMSButton::decorate(const Ref<Node>& node, float x, float y) {
  node->setPosition(x, y);
  addChild(node, 10);
}

void MMNodeButton::ctor(const std::string& picture, std::function<void()> click, const std::string& caption,
                        float size) {
  MMSButton::ctor(uiPicture(picture));
  setOnClickHandlerWithSound(std::move(click));
  if (!caption.empty()) showText(caption, size);
}

void MMNodeButton::showText(const std::string& text, float size, std::optional<Color> color) {
  // Sizes below 20 are raised to it, so 16 gives 20.
  title().setFontSize(std::max(size, 20.f));
  if (color) title().setColor(*color);
  setTitle(text);
}

void MMNodeButton::enableDownMulti(const DownMulti& how) {
  setCoolTime(0);
  onTouch([this, how](TouchPhase phase, Vec2) {
    // Moving the finger leaves the repetition running; any other phase stops it, and a new touch
    // starts it again from the slow end.
    if (phase == TouchPhase::Moved) return;
    stopActionByTag(kAgain);
    if (phase == TouchPhase::Began) clickAgain(how.firstDelay, how.startSpeed, how);
  });
}

void MMNodeButton::clickAgain(float wait, float speed, const DownMulti& how) {
  auto next = [this, speed, how] {
    // Scheduled before the click, so nothing here touches the button after its handler has run.
    // With the default values the first click comes after 2 seconds, the next after 1/1.5, 1/2 and
    // 1/2.5 of a second, down to 1/12.
    clickAgain(1 / speed, std::min(speed + how.addSpeed, how.maxSpeed), how);
    click();
  };
  performWithDelay(next, wait)->setTag(kAgain);
}

void MMSBtnWithNum::ctor(const std::string& normal, float x, float y, const std::string& title,
                         const std::string& selected) {
  MMSButton::ctor(normal, x, y, title, selected);
  btnNumBg_ = createScale9Sprite(g_load_ui + "btn_num_bg1.png", {18, 18, 18, 18}, {38, 38});
  btnNumBg_->setPosition(10, height() - 10);
  btnNumTfd_ = createMMLabel("", 22);
  btnNumBg_->addChild(btnNumTfd_);
  addChild(btnNumBg_, 100);
  updateBtnData(0);
}

void MMSBtnWithNum::updateBtnData(int count) {
  btnNumBg_->setVisible(count > 0);
  btnNumTfd_->setText(toText(count));
  // The text is set first because its width counts here: 12 keeps the badge at 38, 30 widens it to
  // 48.
  btnNumBg_->setContentSize({std::max(38.f, btnNumTfd_->width() + 18), 38});
  btnNumTfd_->setPosition(btnNumBg_->width() / 2, btnNumBg_->height() / 2);
}

void MMCheckBox::ctor(const std::string& off, const std::string& on, std::function<void(bool)> changed) {
  auto toggle = [this, changed = std::move(changed)] {
    // The state changes before `changed` is called, which therefore gets the new value.
    setSelected(!selected_);
    if (changed) changed(selected_);
  };
  off_ = make<MMSButton>(off);
  on_ = make<MMSButton>(on);
  for (auto& look : {off_, on_}) {
    look->setOnClickHandlerWithSound(toggle);
    addChild(look);
  }
  setSelected(false);
}

void MMCheckBox::setSelected(bool selected) {
  selected_ = selected;
  off_->setVisible(!selected);
  on_->setVisible(selected);
}

}  // namespace zaro
