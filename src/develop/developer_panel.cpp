/*
 * Shows live facts about the running game as pages of text lines. A button picks a page method,
 * which builds a fresh list of PanelLine; the table draws lines_ and a touched cell runs the tap
 * of its line. A timer calls the same method again twice a second, so pages hold no state of their
 * own except what the texture page remembers between calls. lines_ and the table must agree:
 * whoever changes the number of lines has to reload the table.
 */
#include "develop/developer_panel.h"

#include <algorithm>
#include <typeindex>
#include <unordered_map>

#include "base/log.h"
#include "base/text.h"
#include "develop/debug_figures.h"
#include "develop/debug_helper.h"
#include "develop/game_monitor.h"
#include "develop/scene_monitor.h"
#include "develop/test_screens.h"
#include "engine/action.h"
#include "engine/armature.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/find.h"
#include "engine/renderer.h"
#include "engine/scheduler.h"
#include "engine/texture_watch.h"
#include "net/net_manager.h"
#include "services/config.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "shell/feature_registry.h"
#include "shell/open/develop_open.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "tables/checked_tables.h"
#include "tables/sql_manager.h"

namespace zaro {
namespace {

constexpr Size kRow{910, 27};
constexpr float kTextSize = 18, kRefresh = 0.5f;  // seconds

// One table cell: the text at the left, the value at the right. It can be given another line
// later, which lets refresh update a page without building new cells.
class PanelRow : public MMNode {
 public:
  void ctor(const PanelLine& line) {
    setContentSize(kRow);
    text_ = make<Label>("", kTextSize);
    text_->setAnchor(0, 0.5f);
    text_->setPosition(8, kRow.height / 2);
    value_ = make<Label>("", kTextSize);
    value_->setAnchor(1, 0.5f);
    value_->setPosition(kRow.width - 8, kRow.height / 2);
    for (auto& label : {text_, value_}) addChild(label);
    show(line);
  }
  // Runs for the existing rows at each refresh, so a label is set anew just when its text differs.
  // The value comes before the width limit, which depends on it: a value 100 wide leaves 910 - 30
  // - 100 = 780 for the text.
  void show(const PanelLine& line) {
    if (text_->text() != line.text) text_->setText(line.text);
    if (value_->text() != line.value) value_->setText(line.value);
    text_->setMaxWidth(kRow.width - 30 - value_->width());
    for (auto& label : {text_, value_}) label->setColor(line.color);
  }

 private:
  Ref<Label> text_, value_;
};

// Has no tap, so the touch handler passes over it.
PanelLine title(const std::string& text, const std::string& value = "") { return {text, value, C3_YELLOW_GOLD}; }
PanelLine action(const std::string& text, std::function<void()> tap) {
  return {"▶ " + text, "", C3_GREEN, std::move(tap)};
}

template <class Visit>
void walk(Node& node, const Visit& visit) {
  // Returning here leaves out the panel's whole subtree, rows included; otherwise the figures
  // would change with the page on show.
  if (dynamic_cast<DeveloperPanel*>(&node)) return;  // it doesn't count itself
  visit(node);
  for (auto& child : node.children()) walk(*child, visit);
}

// The top node is a tree beside the scene, so both are walked; without a running scene the top
// node alone is.
template <class Visit>
void walkDisplay(const Visit& visit) {
  auto& director = engine().director();
  if (director.runningScene()) walk(*director.runningScene(), visit);
  walk(director.topNode(), visit);
}

int countNodes(Node& node) {
  // The walk visits the node itself too: three descendants make four visits, and -1 + 4 = 3.
  int count = -1;  // without itself
  walk(node, [&](Node&) { ++count; });
  return count;
}

// Lines around everything that has a size, bright ones around what takes touches.
class Outlines : public MMNode {
 protected:
  // Draws straight from world rectangles and so ignores the state handed down. An invisible node
  // ends the descent, since its children can't be seen either; the panel and the outlines
  // themselves are left out.
  void visit(Renderer& renderer, const DrawState&) override {
    DrawState faint{.green = 0.8f, .blue = 0.2f, .alpha = 0.35f}, bright{.red = 0.2f, .blue = 0.4f, .alpha = 0.9f};
    // A lambda can't name itself, so it gets itself as the second argument to recurse.
    auto outline = [&](Node& node, auto& self) -> void {
      if (!node.isVisible() || &node == this || dynamic_cast<DeveloperPanel*>(&node)) return;
      if (node.width() > 0 && node.height() > 0) {
        Rect r = node.worldRect();
        const DrawState& look = node.isTouchEnabled() ? bright : faint;
        // Four fills one unit thick, as the edges of the rectangle.
        for (Rect side : {Rect{r.x, r.y, r.width, 1}, Rect{r.x, r.y + r.height, r.width, 1},
                          Rect{r.x, r.y, 1, r.height}, Rect{r.x + r.width, r.y, 1, r.height}})
          renderer.fill(side, look);
      }
      for (auto& child : node.children()) self(*child, self);
    };
    auto& director = engine().director();
    if (director.runningScene()) outline(*director.runningScene(), outline);
    outline(director.topNode(), outline);
  }
};

}  // namespace

void DeveloperPanel::toggle() {
  Node& layer = *g_LayerManager->happyLandingLayer;  // nothing lies above it
  // The name is the only record of an open panel, so no pointer can go stale when it is closed in
  // another way.
  if (auto* open = layer.childByName<DeveloperPanel>("developer_panel")) return open->close();
  auto panel = make<DeveloperPanel>();
  Vec2 corner = g_gameManager->getLeftTopPos();
  panel->setPosition(corner.x + 10, corner.y - panel->height() - 6);
  layer.addChild(panel, LayerDepth::Dialog);
}

// The handlers are set before the first reloadData, which showPage does at the end. Without a
// "page" node it stops early, and then no button is wired and no timer runs.
void DeveloperPanel::onLayerLoad() {
  table_ = make<CCBTableView>();
  table_->setCellSize(kRow);
  table_->setNumberOfCellHandler([this] { return int(lines_.size()); });
  table_->setCellAtIndexHandler([this](int index) { return make<PanelRow>(lines_[size_t(index)]); });
  table_->setCellTouchedHandler([this](int index) {
    if (size_t(index) >= lines_.size() || !lines_[size_t(index)].tap) return;
    // A copy, because a tap that replaces lines_ would otherwise destroy the function while it
    // runs. The refresh afterwards shows the new state at once instead of at the next tick.
    auto tap = lines_[size_t(index)].tap;
    tap();
    refresh();
  });
  Node* page = childByName("page");
  if (!page) return;
  page->addChild(table_);
  list_ = table_->createCCBTableView({page->width(), page->height() - 12});
  page->setTouchHandler(keepTouch);  // the game below gets no taps

  for (const char* button : {"SceneMonitor", "btnTex", "btnObj", "btnLog", "btnUI"})
    registerMenuHandler(button, [this, button] { showPage(button); });
  // The strip is folded and the open screens are closed first, so that nothing covers the test
  // scene.
  registerMenuHandler("btnAni", [this] {
    openStrip(false);
    g_systemEventManager->closeAllUI();
    g_systemEventManager->openScene(SCENE_TEST);
  });
  registerMenuHandler("widgetRect", [this] { toggleOutlines(); });
  registerMenuHandler("btnHide", [this] { openStrip(false); });
  registerMenuHandler("btnDebug", [this] { openStrip(true); });
  showPage("SceneMonitor");
  schedule([this] { refresh(); }, kRefresh);
}

// Strip and "btnDebug" take turns, so there is a way back. A folded strip also stops the work of
// refresh.
void DeveloperPanel::openStrip(bool open) {
  childByName("strip")->setVisible(open);
  childByName("btnDebug")->setVisible(!open);
}

void DeveloperPanel::toggleOutlines() {
  // exchange empties the member in the same step, so the caption below can read outlines_ as the
  // new state.
  if (auto shown = std::exchange(outlines_, nullptr)) {
    shown->removeFromParent();
  } else {
    outlines_ = make<Outlines>();
    // Below the panel's own contents, so the lines don't cross its text.
    addChild(outlines_, -1);
  }
  childByName<Button>("widgetRect")->title().setText(outlines_ ? "HideWidgetRect" : "ShowWidgetRect");
}

// The button must be one of the five names, as pages.at throws on others. "SceneMonitor" is also a
// switch: pressed while its page is open it sets page_ to null and hides the page; pressed from
// "btnTex" it just changes to the scenes. The other buttons rebuild their page when pressed twice.
void DeveloperPanel::showPage(const std::string& button) {
  static const std::map<std::string, Page> pages{{"SceneMonitor", &DeveloperPanel::scenes},
                                                 {"btnTex", &DeveloperPanel::textures},
                                                 {"btnObj", &DeveloperPanel::objects},
                                                 {"btnLog", &DeveloperPanel::log},
                                                 {"btnUI", &DeveloperPanel::screens}};
  constexpr Page monitor = &DeveloperPanel::scenes;
  bool hides = page_ == monitor && pages.at(button) == monitor;
  page_ = hides ? nullptr : pages.at(button);
  for (auto& [name, page] : pages)
    if (auto* tab = childByName<Button>(name)) tab->title().setColor(page == page_ ? C3_YELLOW : C3_WHITE);
  childByName<Button>("SceneMonitor")->title().setText(page_ == monitor ? "HideSceneMonitor" : "ShowSceneMonitor");
  childByName("page")->setVisible(page_);
  if (!page_) return;
  // Filled before the reload, because the table's handlers read their count and rows from lines_.
  lines_ = (this->*page_)();
  table_->reloadData();
}

// In place while the lines stay as many, so that the page stays where it was scrolled to.
void DeveloperPanel::refresh() {
  if (!page_ || !childByName("strip")->isVisible()) return;
  size_t before = lines_.size();
  lines_ = (this->*page_)();
  // Another number of lines needs new cells; the scroll place is read before the reload and put
  // back after it.
  if (lines_.size() != before) {
    float place = list_->percent();
    table_->reloadData();
    return list_->scrollToPercent(place);
  }
  // The count is unchanged here, so the index of a cell fits the new lines_ too. An index without
  // a PanelRow is skipped.
  for (int i = 0; i < list_->count(); ++i)
    if (auto* row = list_->cell<PanelRow>(i)) row->show(lines_[size_t(i)]);
}

// --- the pages

static PanelLine onOff(const std::string& text, bool on, std::function<void()> tap) {
  return action(text + (on ? ": on" : ": off"), std::move(tap));
}

// The closure keeps a reference to the switch, so `on` must outlive the line; both callers pass
// fields of g_config. show is called when switching off as well, which adds nothing if the node is
// there.
static PanelLine figure(const std::string& text, bool& on) {
  return onOff(text, on, [&on] {
    on = !on;
    DebugFigures::show();
  });
}

std::vector<PanelLine> DeveloperPanel::scenes() {
  std::vector<PanelLine> lines;
  auto& director = engine().director();
  lines.push_back(title("Scenes, the running one first", "nodes"));
  // Counts down because the running scene is last in the list: of three scenes, index 2 gets
  // number 1 and index 0 number 3. Testing before the decrement keeps the unsigned index from
  // wrapping at zero.
  for (size_t i = director.scenes().size(); i-- > 0;) {
    auto& scene = *director.scenes()[i];
    lines.push_back(
        {format("%zu  %s", director.scenes().size() - i, className(scene).c_str()), toText(countNodes(scene))});
  }
  lines.push_back(title("Open screens", "takes touches"));
  if (QXCCSSceneMonitor) {
    for (auto& [name, count] : QXCCSSceneMonitor->layers()) {
      lines.push_back(
          {count > 1 ? format("%s ×%d", name.c_str(), count) : name, QXCCSSceneMonitor->swallowing(name) ? "yes" : ""});
    }
  }
  lines.push_back(title("Layers above the scene, from back to front", "nodes"));
  for (auto& layer : director.topNode().children()) {
    if (!layer->name().empty())
      lines.push_back({layer->name(), toText(countNodes(*layer)), layer->isVisible() ? C3_WHITE : C3_GRAY2});
  }
  lines.push_back(title("Work"));
  if (engine().hasVideo()) {
    lines.push_back(
        {"draw calls, quads", format("%d, %d", engine().renderer().drawCalls(), engine().renderer().quads())});
  }
  lines.push_back({"timers, event listeners, open requests",
                   format("%zu, %zu, %d", engine().scheduler().timerCount(), qx_eventManager->listenerCount(),
                          g_socketManager->openRequests())});
  lines.push_back(figure("frame rate on the screen", g_config.DEBUG_FPS));
  lines.push_back(figure("memory of pictures on the screen", g_config.DEBUG_MEM));
  return lines;
}

// Lists the held textures by size and works out which have gone since the previous call. That
// comparison uses held_, so it covers the time since this page was last built, not a fixed
// interval.
std::vector<PanelLine> DeveloperPanel::textures() {
  auto held = heldTextures();
  // Four bytes a pixel: 1024 × 512 counts as 2,097,152 bytes, or 2.0 MB. The cast comes first so
  // that the product is taken in 64 bits.
  auto bytes = [](const HeldTexture& one) { return int64_t(one.width) * one.height * 4; };
  // Equal sizes go by path, so rows don't swap places from one refresh to the next.
  std::sort(held.begin(), held.end(),
            [&](auto& a, auto& b) { return bytes(a) != bytes(b) ? bytes(a) > bytes(b) : a.path < b.path; });
  int64_t all = 0, unused = 0;
  std::vector<std::string> names;
  for (auto& one : held) {
    all += bytes(one);
    if (!one.isUsed) unused += bytes(one);
    names.push_back(one.path);
  }
  // set_difference needs both ranges sorted; held_ is, since it was stored from here. On the first
  // call it is empty and nothing counts as gone.
  std::sort(names.begin(), names.end());
  std::vector<std::string> gone;
  std::set_difference(held_.begin(), held_.end(), names.begin(), names.end(), std::back_inserter(gone));
  // Kept when nothing has gone, so the row shows the last release and doesn't fall back to 0 half
  // a second later.
  if (!gone.empty()) released_ = gone;
  held_ = names;

  auto megabytes = [](int64_t size) { return format("%.1f MB", double(size) / (1 << 20)); };
  std::vector<PanelLine> lines{title(format("%zu textures held", held.size()), megabytes(all)),
                               {"of them nobody uses", megabytes(unused), C3_GRAY},
                               {"released last", toText(released_.size()), C3_GRAY},
                               action("release what nobody uses",
                                      [] {
                                        Armature::removeUnused();
                                        engine().textures().removeUnused();
                                      }),
                               action(logsReleases_ ? "log releases: on" : "log releases: off",
                                      [this] { showTextureLog(logsReleases_ = !logsReleases_); })};
  for (auto& one : held) {
    lines.push_back({one.path, format("%d × %d   %.0f kB", one.width, one.height, double(bytes(one)) / 1024),
                     one.isUsed ? C3_WHITE : C3_GRAY2});
  }
  return lines;
}

std::vector<PanelLine> DeveloperPanel::objects() {
  std::vector<PanelLine> lines;
  if (g_GameMonitor) {
    lines.push_back(title("Screens and scenes that live; red ones are closed already", "seconds"));
    for (auto& one : g_GameMonitor->living()) {
      // White needs a Node that is running; whatever else is still alive turns red.
      auto* node = dynamic_cast<const Node*>(one.object);
      lines.push_back({one.key, format("%.0f", double(one.seconds)), node && node->isRunning() ? C3_WHITE : C3_RED1});
    }
    lines.push_back(action(
        g_GameMonitor->isStarted() ? "tell the log every two seconds: on" : "tell the log every two seconds: off", [] {
          if (g_GameMonitor->isStarted()) g_GameMonitor->stop();
          else g_GameMonitor->start();
        }));
  }
  struct Kind {
    std::string name;
    int count = 0;
  };
  // Grouped by the dynamic type, so className is asked just for the first node of a kind, when its
  // count is still 0.
  std::unordered_map<std::type_index, Kind> kinds;
  int all = 0;
  walkDisplay([&](Node& node) {
    Kind& kind = kinds[typeid(node)];
    if (!kind.count++) kind.name = className(node);
    ++all;
  });
  std::vector<Kind> sorted;
  for (auto& [type, kind] : kinds) sorted.push_back(kind);
  // The map has no useful order, so equal counts go by name to keep the rows steady.
  std::sort(sorted.begin(), sorted.end(),
            [](auto& a, auto& b) { return a.count != b.count ? a.count > b.count : a.name < b.name; });
  lines.push_back(title("Nodes on the display", toText(all)));
  for (auto& kind : sorted) lines.push_back({kind.name, toText(kind.count)});
  return lines;
}

std::vector<PanelLine> DeveloperPanel::log() {
  if (!g_debugHelper) return {title("The log is kept from the login on")};
  std::vector<PanelLine> lines{title("Tags: a tap shows or hides one")};
  for (auto& tag : g_debugHelper->tags()) {
    bool shown = g_debugHelper->isShown(tag);
    // The tap sets the opposite of what this row showed when it was built, and the refresh after
    // it builds the row anew.
    lines.push_back({(shown ? "● " : "○ ") + tag, "", shown ? C3_GREEN : C3_GRAY2,
                     [tag, shown] { g_debugHelper->showTag(tag, !shown); }});
  }
  lines.push_back(action("tell the digests of the tables that decide fights", [] { outMD5(*g_SqlManager); }));
  const std::string folder = engine().files().writableFolder();
  lines.push_back(onOff("all lines to zaro.log", logsToFile(),
                        [file = folder + "zaro.log"] { logToFile(logsToFile() ? "" : file); }));
  // A reference to the manager's own string: the tap writes through it, so the manager must
  // outlive the row.
  std::string& requests = g_socketManager->requestLog;
  lines.push_back(onOff("all requests to requests.log", !requests.empty(),
                        [&requests, folder] { requests = requests.empty() ? folder + "requests.log" : ""; }));
  lines.push_back(title("The newest lines first"));
  for (auto& line : g_debugHelper->lines()) lines.push_back({line.text, "", line.tag == "ERROR" ? C3_RED1 : C3_WHITE});
  // The limit includes the rows above: with eight tags they take 13, which leaves 187 for the log.
  // At the limit the number of lines stays the same, so new ones come in without a reload.
  if (lines.size() > 200) lines.resize(200);
  return lines;
}

std::vector<PanelLine> DeveloperPanel::screens() {
  std::vector<PanelLine> lines{title("A tap opens a screen without data")};
  for (auto& name : g_features->screenNames()) {
    // The strip is folded first, to uncover the screen that opens.
    lines.push_back({name, "", C3_WHITE, [this, name] {
                       openStrip(false);
                       g_systemEventManager->openUI(name);
                     }});
  }
  lines.push_back(title("Single widgets"));
  for (auto& exercise : TestUI2::exercises()) {
    lines.push_back(action(exercise.name, [this, start = exercise.start] {
      openStrip(false);
      // An open test screen is used again. After openUI the first screen is asked for once more,
      // and if it still isn't a TestUI2 the exercise is left out.
      if (!dynamic_cast<TestUI2*>(g_RPGGame->getFirstUI())) g_systemEventManager->openUI(UI_TEST2);
      if (auto* screen = dynamic_cast<TestUI2*>(g_RPGGame->getFirstUI())) (screen->*start)();
    }));
  }
  return lines;
}

}  // namespace zaro
