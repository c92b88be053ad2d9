/*
 * Turns the arena's messages into the faces that MMLineUpCell draws, and wraps such a cell in a
 * tip that fits its size.
 */
#include "widgets/arena/line_up_tip.h"

#include <algorithm>

#include "widgets/gui_creator.h"

namespace zaro {

HeroFace faceOf(const proto::ArenaHero& hero) {
  // A quality below g_startQuality is raised to it.
  return {hero.entry(), std::max(hero.quality(), g_startQuality), hero.star(), hero.level()};
}

void showLineUp(MMLineUpCell& cell, const ArenaHeroes& heroes, const proto::ArenaAngel& angel) {
  std::array<HeroFace, 6> faces;
  // Heroes beyond the sixth are ignored; places without one keep an empty face.
  for (int i = 0; i < std::min(6, heroes.size()); ++i) faces[size_t(i)] = faceOf(heroes[i]);
  cell.updatePanelData(faces, AngelFace(angel.entry(), angel.star(), angel.level()));
}

void CommonLayout::ctor(const ArenaHeroes& heroes, const proto::ArenaAngel& angel, const std::string& name) {
  constexpr float edge = 24, scale = 1.15f;
  auto cell = make<MMLineUpCell>(true);
  showLineUp(*cell, heroes, angel);
  cell->setDirection(-1);
  cell->setScale(scale);
  // Empty places would show as blank frames, so they are hidden.
  for (auto& place : cell->children())
    if (auto* hero = dynamic_cast<MMHeroItem*>(place.get())) hero->setVisible(hero->hero().entry > 0);
  Size size{cell->width() * scale + 2 * edge, cell->height() * scale + 2 * edge};
  cell->setPosition(size.width / 2, size.height / 2);
  addChild(cell);
  if (!name.empty()) {
    // The name is centred on the old top edge before the height grows by 24, so it gets a strip of
    // its own above the cell.
    add_txt(24, name, size.width / 2, size.height, this, {.color = C3_GOLD, .maxWidth = size.width - 2 * edge});
    size.height += edge;
  }
  initBg(size.width, size.height);
}

}  // namespace zaro
