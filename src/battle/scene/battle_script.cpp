/*
 * Chains steps through completion callbacks: starting a script stores what follows it, and
 * completing it calls that once. A queue and the manager start their next entry from that
 * callback, so steps that are done at once nest their calls. A parallel script counts down those
 * still open instead.
 */
#include "battle/scene/battle_script.h"

namespace zaro {

void BaseScript::start(std::function<void()> done) {
  Ref<BaseScript> self = this;  // it may be let go by what follows it
  done_ = std::move(done);
  exe();
}

void BaseScript::complete() {
  Ref<BaseScript> self = this;
  if (auto done = std::exchange(done_, nullptr)) done();
}

void BaseQueueScript::exeNext() {
  if (exeList_.empty()) {
    curScript_ = nullptr;
    return complete();
  }
  curScript_ = exeList_.front();
  exeList_.pop_front();
  curScript_->start([this] { exeNext(); });
}

void BaseQueueScript::dispose() {
  exeList_.clear();
  if (auto script = std::exchange(curScript_, nullptr)) script->dispose();
  BaseScript::dispose();
}

void BaseParallelScript::exe() {
  // The loop walks a copy, because a script that is done at once may lead to disposeAll(), which
  // empties exeList_ and thereby ends the loop.
  auto scripts = exeList_;
  // Set to the full number before the first start: of three scripts, one that is done at once
  // leaves 2 and not 0.
  open_ = scripts.size();
  if (!open_) return complete();
  for (size_t i = 0; i < scripts.size() && !exeList_.empty(); ++i) {
    scripts[i]->start([this] {
      if (--open_ == 0) complete();
    });
  }
}

void BaseParallelScript::disposeAll() {
  for (auto& script : std::exchange(exeList_, {})) script->dispose();
}

void BaseParallelScript::dispose() {
  disposeAll();
  BaseScript::dispose();
}

void BattleScriptManager::exeScript(const Ref<BaseScript>& script) {
  scriptList_.push_back(script);
  exe();
}

void BattleScriptManager::exe() {
  if (running_ || scriptList_.empty()) return;
  running_ = scriptList_.front();
  scriptList_.pop_front();
  running_->start([this] {
    // exe() returns early while running_ is set, so it has to be cleared first.
    running_ = nullptr;
    exe();
  });
}

void BattleScriptManager::dispose() {
  scriptList_.clear();
  if (auto script = std::exchange(running_, nullptr)) script->dispose();
}

}  // namespace zaro
