// The developer's panel: what the running game consists of, over whatever screen is open. The menu key (F1 on a
// keyboard) brings it and takes it away.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "develop/layout_controls.h"

namespace zaro {

// A line of a page: a text, what belongs to it at the right, and what a tap does.
struct PanelLine {
  std::string text, value;
  Color color = C3_WHITE;
  std::function<void()> tap{};
};

class DeveloperPanel : public CCSNormalLayerBase {
 public:
  static void toggle();
  void ctor() { CCSNormalLayerBase::ctor("developer_panel"); }

  // The pages by the names of their buttons.
  void showPage(const std::string& button);

 private:
  using Page = std::vector<PanelLine> (DeveloperPanel::*)();
  void onLayerLoad() override;
  void openStrip(bool open);
  void refresh();
  void toggleOutlines();

  std::vector<PanelLine> scenes();
  std::vector<PanelLine> textures();
  std::vector<PanelLine> objects();
  std::vector<PanelLine> log();
  std::vector<PanelLine> screens();

  Ref<CCBTableView> table_;
  MMListView* list_ = nullptr;
  Ref<Node> outlines_;
  std::vector<PanelLine> lines_;
  Page page_ = nullptr;
  std::vector<std::string> held_, released_;  // textures
  bool logsReleases_ = false;
};

}  // namespace zaro
