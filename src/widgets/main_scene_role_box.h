// A standing figure of a hero, an angel or the princess: idles, answers a tap with an action and its voice.
// City, hero screen, angel screens, trials and tavern stand their figures with it.
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/armature.h"
#include "engine/scheduler.h"
#include "qx/mm_node.h"

namespace zaro {

enum class FigureKind { Hero, Angel, Princess };

class MainSceneRoleBox : public MMNode {
 public:
  // In the main city a figure also does something by itself now and then.
  void ctor(FigureKind kind, const std::string& avtID, bool isMainScene = false);

  Armature& body() const { return *body_; }

  // These end in standing idle, the others go on.
  void playUserAction(const std::string& action);
  void playSkill() { playUserAction("win"); }
  void playStyle();
  void playIdle();
  void playFIdle(bool silent = false);
  void playMove(bool silent = false);
  void playActionEffect(const std::string& action);  // its voice
  // For scenes that tell what a figure does next: a silent movement, for ever or once, and then `done` instead of idle.
  void playAction2(const std::string& action, bool loops, std::function<void(MainSceneRoleBox&)> done = {});

  void setTouchEnableHdr(bool enabled) { answersTaps_ = enabled; }
  void setFlip(bool mirrored, std::optional<float> scale = {});

 protected:
  void onEnter() override;
  void onExit() override;

 private:
  void play(const std::string& action, bool loops);
  std::string randomAction(std::initializer_list<const char*> actions) const;
  void waitForRandomAction();

  FigureKind kind_ = FigureKind::Hero;
  std::string avtID_;
  Ref<Armature> body_;
  std::function<void(MainSceneRoleBox&)> done_;
  Timer randomAction_;
  bool isMainScene_ = false, answersTaps_ = true, loops_ = true;
};

}  // namespace zaro
