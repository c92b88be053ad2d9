/*
 * Runs SQL scripts against table files in small batches, so that the progress bar can be drawn
 * between them. onEnter starts next(), which opens one script's database and hands over to step();
 * step() repeats itself after a pause until the statements are through, then returns to next().
 * With no file left, the completion callback runs and the node leaves its parent.
 */
#include "app/update_db_manager.h"

#include <sqlite3.h>

#include <nlohmann/json.hpp>

#include "base/log.h"
#include "base/text.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "services/game_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr size_t kUpdateMaxNum = 500;                   // statements in one step
constexpr float kFilePause = 0.1f, kStepPause = 0.05f;  // seconds, in which the bar is drawn

void UpdateDBManager::ctor(std::vector<std::string> files, const std::string& folder, std::function<void()> complete) {
  MMNode::ctor();
  fileTable_ = std::move(files);
  folder_ = folder;
  updateComplete_ = std::move(complete);
  float middle = g_gameManager->hSceneWidth;
  tipsTF_ = add_txt(32, "正在更新数据库请稍后", middle, 80, this);
  add_img(g_load_ui + "loading_barBg.png", "", middle, 40, this);
  loadingBar_ = add_bar(g_load_ui + "loading_bar.png", middle, 40, 0, this);
}

UpdateDBManager::~UpdateDBManager() { closeTable(); }

void UpdateDBManager::closeTable() {
  sqlite3_close(table_);
  table_ = nullptr;
}

void UpdateDBManager::showPercent(int percent) {
  tipsTF_->setText(format("正在更新数据库请稍后 (%d%%)", percent));
  loadingBar_->setPercent(float(percent));
}

void UpdateDBManager::next() {
  closeTable();
  if (fileTable_.empty()) {
    trace("全部处理完成");
    if (auto complete = std::exchange(updateComplete_, {})) complete();
    // Removal waits for a later call, so the node isn't taken out while onEnter or step is still
    // running on it.
    performWithDelay([this] { removeFromParent(); }, 0);
    return;
  }
  showPercent(1);
  performWithDelay(
      [this] {
        std::string file = fileTable_.front();
        fileTable_.erase(fileTable_.begin());
        auto script =
            nlohmann::json::parse(engine().files().read("updateDB/" + file + ".json").value_or(""), nullptr, false);
        fileData_.clear();
        done_ = 0;
        // is_object() must come first, since operator[] with a key throws on text that failed to
        // parse. A missing key gives null and fails its check.
        if (script.is_object() && script["statements"].is_array() && script["table"].is_string() &&
            isPlainFileName(script["table"].get<std::string>())) {
          for (auto& statement : script["statements"])
            if (statement.is_string()) fileData_.push_back(statement);
          std::string database = folder_ + script["table"].get<std::string>() + ".db";
          // Without the CREATE flag a missing database is an error, not a new empty file.
          if (sqlite3_open_v2(database.c_str(), &table_, SQLITE_OPEN_READWRITE, nullptr) != SQLITE_OK) {
            logError("%s can't be changed: %s", database.c_str(), sqlite3_errmsg(table_));
            fileData_.clear();
          }
        } else {
          logError("no database script %s", file.c_str());
        }
        dataMaxNum_ = fileData_.size();
        trace("当前更新的文件 %s 当前更新条数 %zu", file.c_str(), dataMaxNum_);
        step();
      },
      kFilePause);
}

void UpdateDBManager::step() {
  // Having no statements, as after a bad script, leads straight on to the next file and keeps the
  // division below from meeting zero.
  if (done_ >= dataMaxNum_) return next();
  sqlite3_exec(table_, "begin transaction", nullptr, nullptr, nullptr);
  // 1200 statements take three steps, ending at 500, 1000 and 1200 and shown as 41, 83 and 100%. A
  // failing statement is logged and the loop goes on with the next.
  for (size_t end = std::min(done_ + kUpdateMaxNum, dataMaxNum_); done_ < end; ++done_) {
    if (sqlite3_exec(table_, fileData_[done_].c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
      logError("数据库更新错误 >>>>  %s", fileData_[done_].c_str());
  }
  sqlite3_exec(table_, "commit transaction", nullptr, nullptr, nullptr);
  showPercent(int(100 * done_ / dataMaxNum_));
  performWithDelay([this] { step(); }, kStepPause);
}

}  // namespace zaro
