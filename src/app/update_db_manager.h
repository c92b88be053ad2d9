// Changes tables by scripts, a few statements at a time, and shows how far it is. Switched off: today's patches bring
// whole tables, and nothing makes one of these. A script is updateDB/<file>.json in the resources:
//
//   {"table": "item_info", "statements": ["update item_info set ..."]}
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/label.h"
#include "engine/progress.h"
#include "qx/mm_node.h"

struct sqlite3;

namespace zaro {

class UpdateDBManager : public MMNode {
 public:
  // The tables lie in `folder` as <table>.db. `complete` is called once; then the manager leaves its parent.
  void ctor(std::vector<std::string> files, const std::string& folder, std::function<void()> complete);

 protected:
  ~UpdateDBManager() override;
  void onEnter() override { next(); }

 private:
  void next();
  void step();
  void showPercent(int percent);
  void closeTable();

  std::vector<std::string> fileTable_, fileData_;
  std::string folder_;
  size_t dataMaxNum_ = 0, done_ = 0;
  std::function<void()> updateComplete_;
  sqlite3* table_ = nullptr;
  Ref<Label> tipsTF_;
  Ref<ProgressBar> loadingBar_;
};

}  // namespace zaro
