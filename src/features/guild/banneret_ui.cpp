/*
 * Runs the nobility's screen: a header with the current and next rank, a line of changing tips and
 * the panel of classes and gifts. The header is drawn anew from g_roleData by updateUIData(),
 * which runs when the screen is shown and when the promotion box closes. ctor() makes tip_ before
 * it calls updateUpUI(), which switches the tip's visibility.
 */
#include "features/guild/banneret_ui.h"

#include "engine/action.h"
#include "model/role_data.h"
#include "services/language_manager.h"

namespace zaro {

constexpr Size kWindow{960, 640};

void SociatyBanneretUI::ctor(const OpenArgs& data) {
  GuildUI::ctor(data, kWindow, getTxt("f00140"), {});
  panel_ = make<BanneretDetailPanel>([this](int level) { make<BanneretLevelPanel>(level)->show(*this); });
  panel_->setPosition((kWindow.width - BanneretDetailPanel::kSize.width) / 2, 32);
  addChild(panel_);
  tip_ = add_txt(22, "", kWindow.width - 60, 438, this, {.anchor = {1, 0.5f}, .color = C3_WHITE2});
  nextTip();
  schedule([this] { nextTip(); }, 10);
  updateUpUI();
  addEventListener(banneret_level_up_event, this, &SociatyBanneretUI::updateUIData);
}

void SociatyBanneretUI::show() {
  BaseUI::show();
  // Without a panel there is nothing to redraw yet, and updateUIData() would follow an empty
  // pointer.
  if (panel_) updateUIData();
}

void SociatyBanneretUI::updateUIData() {
  panel_->updateDetailPanel();
  updateUpUI();
}

// The rank at the left end of the bar, the next one at its right; at the top the rank alone.
void SociatyBanneretUI::updateUpUI() {
  const ClientPlayer& player = g_roleData->player;
  Row now = nobilityLevel(player.nobility_level), next = nobilityLevel(player.nobility_level + 1);
  // Icons, bar, texts and the endlessly turning halo are children of header_, so removing it
  // clears the old drawing in one go.
  if (header_) header_->removeFromParent();
  header_ = make<Node>();
  addChild(header_);
  tip_->setVisible(bool(next));
  const float middle = kWindow.width / 2, y = 524;
  auto icon = [&](const Row& level, float x) {
    auto made = make<BanneretIcon>(level);
    made->setPosition(x, y);
    header_->addChild(made);
  };
  if (!next) {
    auto halo = add_img(g_load_ui + "sociaty/rank_halo.png", "", middle - 190, y, header_.get());
    halo->runAction(act::repeatForever(act::rotateBy(12, 360)));
    icon(now, middle - 190);
    add_img(g_load_ui + "sociaty/rank_top.png", "", middle - 130, y + 44, header_.get());
    add_txt(30, nobilityName(now), middle + 40, y + 18, header_.get(), {.color = C3_GOLD});
    add_txt(24, getTxt("f00141"), middle + 40, y - 20, header_.get());
    add_txt(22, getTxt("f00155"), middle + 40, y - 52, header_.get(), {.color = C3_WHITE2});
    return;
  }
  icon(now, 116);
  icon(next, kWindow.width - 116);
  auto bar = make<MMProgressBar>(g_load_ui + "vip_bar_img2.png", g_load_ui + "vip_bar_img1.png", middle, y - 18);
  bar->setScaleX(1.2f);
  // Progress is measured against exp in the current rank's row, not the next one's.
  bar->setPercent(player.nobility_exp, now.integer("exp"));
  header_->addChild(bar);
  add_txt(24, nobilityName(now), middle - 240, y + 22, header_.get(), {.anchor = {0, 0.5f}, .color = C3_YELLOW_5});
  add_txt(24, nobilityName(next), middle + 240, y + 22, header_.get(), {.anchor = {1, 0.5f}, .color = C3_YELLOW_5});
}

void SociatyBanneretUI::nextTip() {
  constexpr const char* tips[] = {"f00137", "f00138", "f00139"};
  std::string text = getTxt(tips[tipIndex_++ % 3]);
  // The first tip is set at once, as there is nothing to fade out; later ones change while the
  // text is invisible. The new text is captured by value because the action runs after this method
  // returns.
  if (tip_->text().empty()) return tip_->setText(text);
  tip_->runAction(act::sequence({act::fadeOut(1), act::call([this, text] { tip_->setText(text); }), act::fadeIn(1)}));
}

}  // namespace zaro
