/*
 * Runs one dialogue at a time on the story layer. show() ends what still runs and puts up a panel,
 * which goes through its rows: next() sets a row up, update() types the text and then lets the
 * whole line stand, and leave() slides everything out. A tap cuts the current phase short through
 * hurry(). Whether a dialogue ends by itself or is ended from outside, storyPlayerOver() removes
 * the panel and calls the caller's function.
 */
#include "shell/guide/story_manager.h"

#include <algorithm>
#include <array>

#include "base/text.h"
#include "engine/action.h"
#include "engine/touch.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

StoryManager* g_storyManager = nullptr;

namespace {

constexpr float kHiddenBar = -260, kTextSize = 30;

// One dialogue on the display.
class StoryPanel : public MMNode {
 public:
  void ctor(std::vector<TalkRow> talks, bool slides, std::function<void()> over) {
    talks_ = std::move(talks);
    over_ = std::move(over);
    setName("StoryPanel");
    setContentSize(g_gameManager->winSize);
    // Counts as one open box itself, which is why update() waits only when there is more than one.
    addChild(make<OpenBoxNode>());
    auto touch = make<MMNode>();
    touch->setPosition(g_gameManager->getLeftBottomPos());
    touch->setContentSize(g_gameManager->winSize);
    touch->setTouchHandler([this](TouchPhase phase, Vec2) {
      if (phase == TouchPhase::Ended) hurry();
      return true;
    });
    TouchDispatcher::setQuick(*touch);
    addChild(touch);
    heads_ = make<MMNode>();
    addChild(heads_);
    bar_ = make<MMNode>();
    bar_->setPosition(0, slides ? kHiddenBar : 0);
    addChild(bar_);

    float middle = g_gameManager->hSceneWidth;
    ground_ = createSprite(g_load_ui + "story_talk_bg.png", middle, g_gameManager->getLeftBottomPos().y, {0.5f, 0});
    bar_->addChild(ground_);
    text_ = createMMLabel("", kTextSize, {300, 140},
                          {.dimensions = {g_gameManager->sceneWidth - 600, 0}, .anchor = {0, 1}});
    bar_->addChild(text_);
    plate_ = make<MMNode>();
    bar_->addChild(plate_);
    // The first row already turns the background the right way while the bar slides in; its name
    // plate stays hidden until next(). Without rows, next() goes straight to leave().
    if (!talks_.empty()) prepare(talks_.front());
    plate_->setVisible(false);
    bar_->runAction(act::sequence({act::moveTo(slides ? 0.3f : 0, {}), act::call([this] { next(); })}));
  }

  void update(float seconds) override {
    if (OpenBox::count() > 1) return;  // what covers the dialogue is read first
    // The share of the time that has passed is the share of the text on display: 2 of 5 seconds
    // show 4 of 10 characters.
    elapsed_ += seconds;
    if (typing_)
      text_->setText(firstCharacters(row().talk, size_t(elapsed_ / length_ * float(characterCount(row().talk)))));
    if (elapsed_ >= length_) endPhase();
  }

 private:
  // Valid only from the first next() until leave(), as index_ is outside the list before and
  // after.
  const TalkRow& row() const { return talks_[size_t(index_)]; }

  void prepare(const TalkRow& row) {
    // A negative scale mirrors the background for a speaker on the right; the 100 points more let
    // it reach past the window's edges.
    ground_->setScaleX((row.right ? -1 : 1) * (g_gameManager->winSize.width + 100) / std::max(1.f, ground_->width()));
    plate_->removeAllChildren();
    plate_->setPosition(g_gameManager->hSceneWidth + (row.right ? 100 : -100), 200);
    plate_->addChild(createSprite(g_load_ui + "story_talk_name_bg_" + toText(row.bg) + ".png"));
    plate_->addChild(createMMLabel(row.name, 32));
  }

  void next() {
    if (++index_ >= int(talks_.size())) return leave();
    prepare(row());
    plate_->setVisible(true);
    text_->setText("");
    text_->setBox({lineWidth(row().talk), 0});
    showSpeaker();
    // Without a time of its own a row of 12 characters types for 6 seconds.
    start(true, row().time.value_or(0.5f * float(characterCount(row().talk))));
  }

  // Two lines are of much the same length: the last one never holds a single character.
  static float lineWidth(const std::string& text) {
    float widest = g_gameManager->sceneWidth - 600, length = Label::measure(text, kTextSize);
    // With 1000 points to fill, a text of 1100 needs two lines and gets 1100 / 2 + 60 = 610
    // instead of one full line and a short rest. The 60 points leave room for uneven breaks.
    return length <= widest ? widest : std::min(widest, length / std::ceil(length / widest) + 2 * kTextSize);
  }

  void start(bool typing, float length) {
    typing_ = typing;
    // Never zero, even for an empty text: update() divides by it, and hurry() takes zero to mean
    // that no phase runs.
    length_ = std::max(length, 0.01f);
    elapsed_ = 0;
    scheduleUpdate();
  }

  // Typing is followed by the standing phase of the same row, and only the end of that one leads
  // to the next row. Setting the whole text also completes a line that was cut short.
  void endPhase() {
    if (!typing_) return next();
    text_->setText(row().talk);
    start(false, row().last);
  }

  void hurry() {
    if (length_ <= 0) return;  // the bar is sliding
    // Taken before endPhase(), which starts another phase and overwrites both values. A tap after
    // 2 of 6 seconds reports 4.
    float saved = length_ - elapsed_;
    endPhase();
    if (saved > 0) dispatchEvent(talk_jump, saved);
  }

  // The speaker steps forward, the other one back.
  void showSpeaker() {
    size_t side = row().right;
    if (auto& other = speakers_[1 - side].node) turn(*other, !side, 0.9f, C3_DARK2);
    Speaker& speaker = speakers_[side];
    // The same portrait on the same side only steps forward again; another one pushes the old one
    // out and comes in from the edge.
    if (speaker.node && speaker.url == row().url) return turn(*speaker.node, side, 1, C3_WHITE);
    if (speaker.node) slideOut(speaker.node, side, 0.15f);
    speaker.url = row().url;
    speaker.node = createSprite(g_load_assets + "img/half/" + speaker.url + ".png", outside(side), 0, {0.5f, 0});
    speaker.node->setScaleX(side ? -1 : 1);
    speaker.node->setOpacity(0);
    heads_->addChild(speaker.node);
    float stand = side ? g_gameManager->sceneWidth - 210 : 210;
    speaker.node->runAction(act::spawn({act::ease(Ease::BackOut, act::moveTo(0.3f, {stand, 60})), act::fadeIn(0.3f)}));
  }

  static void turn(Node& node, bool right, float scale, Color color) {
    // The sign of the x scale keeps a portrait on the right mirrored while its size changes.
    node.runAction(act::spawn({act::scaleTo(0.15f, right ? -scale : scale, scale), act::tintTo(0.15f, color)}));
  }
  static float outside(bool right) { return right ? g_gameManager->sceneWidth + 300 : -300; }
  static void slideOut(const Ref<Sprite>& node, bool right, float seconds) {
    // A step or an entrance still under way would pull against the way out.
    node->stopAllActions();
    node->runAction(
        act::sequence({act::ease(Ease::BackIn, act::moveTo(seconds, {outside(right), node->y()})), act::removeSelf()}));
  }

  void leave() {
    unscheduleUpdate();
    // Makes hurry() ignore taps while the bar goes down, as index_ no longer names a row.
    length_ = 0;
    for (size_t side : {0, 1})
      if (speakers_[side].node) slideOut(speakers_[side].node, side, 0.2f);
    // Takes a little longer than the speakers' 0.2 seconds, so they are gone before over_ has the
    // panel removed.
    bar_->runAction(act::sequence({act::moveTo(0.21f, {0, kHiddenBar}), act::call(over_)}));
  }

  struct Speaker {
    std::string url;
    Ref<Sprite> node;
  };
  std::vector<TalkRow> talks_;
  std::function<void()> over_;
  std::array<Speaker, 2> speakers_;  // left, right
  Ref<Node> heads_, bar_, plate_;
  Ref<Sprite> ground_;
  Ref<Label> text_;
  int index_ = -1;
  bool typing_ = false;
  float elapsed_ = 0, length_ = 0;  // of the current phase
};

}  // namespace

void StoryManager::show(std::vector<TalkRow> talks, std::function<void()> onDone) {
  // Read before the loop below, which empties panel_.
  bool slides = isBarAway_ && !panel_;          // else it stands there already
  while (panel_ || onDone_) storyPlayerOver();  // the end of one may begin another
  // Stored only now, or the loop would have called it as the end of the earlier dialogue.
  onDone_ = std::move(onDone);
  auto panel = make<StoryPanel>(std::move(talks), slides, [this] {
    isBarAway_ = true;
    storyPlayerOver();
  });
  // The layer owns the panel and this only watches it. If the layer is emptied, onDone_ can
  // outlast the panel, so show() tests both.
  panel_ = Ref<Node>(panel);
  g_LayerManager->storyLayer->addChild(panel, nullptr);
}

void StoryManager::storyPlayerOver() {
  if (panel_) panel_->removeFromParent();
  panel_ = {};
  // onDone_ is emptied before the call, so that a function which starts another dialogue finds a
  // clear state and isn't called again.
  if (auto done = std::exchange(onDone_, {})) done();
}

}  // namespace zaro
