/*
 * Lays out one row of the guild list, where the bar is measured against the leading guild and the
 * percentage against the whole war.
 */
#include "features/guildwar/guild_share.h"

#include <algorithm>

#include "base/text.h"
#include "services/number_text.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {

void SociatyBattleSituationItem::ctor(const GuildShare& guild) {
  constexpr float middle = kSize.height / 2, barWidth = 160;
  setContentSize(kSize);
  addChild(createScale9Sprite(g_load_ui + "sociatyBattle/situation/item_bg.png", {20, 20, 20, 20},
                              {kSize.width, kSize.height - 4}, {0, 0}));
  // Flag and bar pictures use the place held within 1 to 8, so place 11 takes number 8; the name's
  // colour gets the place as it is.
  int flag = std::clamp(guild.place, 1, 8);
  add_img(flagPicture(flag), "", 36, middle, this)->setScale(0.55f);
  std::string name = guild.district.empty() ? guild.name : guild.name + "（" + guild.district + "）";
  add_txt(24, name, 72, middle, this,
          {.anchor = {0, 0.5f}, .color = getColorByCampsiteIndex(guild.place), .maxWidth = 186});
  auto bar = make<MMProcessBar>(g_load_ui + "sociatyBattle/situation/item_progressBg.png",
                                g_load_ui + "sociatyBattle/situation/item_progress" + toText(flag) + ".png");
  bar->setScale(barWidth / std::max(bar->totalWidth(), 1.f), 1);
  bar->setPosition(346, middle);
  // With 12 mines, most 48 and all 200, the bar is a quarter full and the text stands for 0.06. A
  // zero total is caught in both.
  bar->setProgress(guild.mines, std::max(guild.most, 1));
  addChild(bar);
  add_txt(22, rateToPercent(guild.all > 0 ? double(guild.mines) / guild.all : 0, 1), kSize.width - 14, middle, this,
          {.anchor = {1, 0.5f}});
}

}  // namespace zaro
