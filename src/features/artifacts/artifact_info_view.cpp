/*
 * Draws a fixed head with icon, name and level above a scrolling list of attributes and sets. Both
 * update() overloads go through showHead(), which clears the old content first, and then fill the
 * list. The one for a worn artifact also keeps attributes_, level_ and ability_, against which
 * preview() measures. After a candidate was shown attributes_ is null, and preview() does nothing.
 */
#include "features/artifacts/artifact_info_view.h"

#include "services/language_manager.h"
#include "widgets/arena/ability_num.h"
#include "widgets/growth_bar.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

void ArtifactInfoView::ctor(float footer) {
  setContentSize(kSize);
  addChild(createScale9Sprite(g_load_ui + "bg/ui_bg.png", {60, 60, 60, 60}, kSize, {0, 0}));
  // The footer raises the lower edge and shortens the panel by the same amount, so the upper edge
  // stays at 454: a footer of 100 gives 124 + 330.
  body_ = make<MMScrollPanel>((kSize.width - kAttrWidth) / 2, 24 + footer, kAttrWidth, 430 - footer);
  addChild(body_);
}

void ArtifactInfoView::clear() {
  if (head_) head_->removeFromParent();
  head_ = nullptr;
  body_->clearListHdr();
  // Its node belonged to the list just emptied. Null also tells preview() that there is nothing to
  // compare with.
  attributes_ = nullptr;
}

void ArtifactInfoView::showHead(const ArtifactInfo& artifact) {
  clear();
  head_ = make<MMNode>();
  addChild(head_);
  auto icon = make<MMPieceItem>(artifact.picture());
  icon->setPosition(28, kSize.height - 136);
  head_->addChild(icon);
  constexpr float x = 156;
  add_txt(28, artifact.name(), x, kSize.height - 50, head_.get(),
          {.anchor = {0, 0.5f}, .color = getQualityColor(artifact.quality()), .maxWidth = 260});
  // A mere kind (amount 0) and pieces have no level to show. The label is still made, empty,
  // because its width places nextLevel_.
  bool hasLevel = artifact.amount > 0 && !artifact.isPiece();
  auto level = add_txt(24, hasLevel ? getTxt("d00031") + toText(artifact.level) : "", x, kSize.height - 88, head_.get(),
                       {.anchor = {0, 0.5f}});
  nextLevel_ = add_txt(24, "", x + level->width() + 14, kSize.height - 88, head_.get(),
                       {.anchor = {0, 0.5f}, .color = C3_GREEN});
  nextLevel_->setVisible(false);
}

void ArtifactInfoView::update(const proto::ArtifactSummary& summary) {
  ArtifactInfo artifact(summary.base_info());
  showHead(artifact);
  level_ = artifact.level;
  ability_ = summary.ability();
  auto power = make<AbilityNum>(ability_);
  power->setAnchor(0, 0.5f);
  power->setPosition(156, kSize.height - 124);
  head_->addChild(power);
  morePower_ = add_txt(24, "", 156 + power->width() + 12, kSize.height - 124, head_.get(),
                       {.anchor = {0, 0.5f}, .color = C3_GREEN});
  morePower_->setVisible(false);

  std::vector<ArtifactAttr> lines;
  // The server's lines leave active at 0, which means open; the lines for later advances follow
  // and carry the advance that opens them.
  for (auto& attribute : summary.base_attrs()) lines.push_back({attribute.attr_type(), attribute.attr_value()});
  for (auto& later : ArtifactDataHelp::getArtifactBaseInfo(artifact.entry)) lines.push_back(later);
  attributes_ = make<ArtifactBaseAttr>(lines);
  body_->addScrollNode(attributes_);
  auto sets = ArtifactDataHelp::suitServerInfo(summary.set_attrs());
  // When the server reports no active tier, the artifact's own set is shown instead, with its
  // tiers inactive.
  if (sets.empty()) sets = ArtifactDataHelp::getSetInfoEntry(artifact);
  body_->addScrollNode(make<AtrifactShowAttrPanel>(sets));
}

void ArtifactInfoView::update(const ArtifactInfo& candidate) {
  showHead(candidate);
  if (candidate.amount > 0) {
    add_txt(24, getTxt("d00035") + " " + toText(candidate.amount) + " " + getTxt("d00036"), 156, kSize.height - 124,
            head_.get(), {.anchor = {0, 0.5f}, .color = C3_WHITE2});
  }
  if (candidate.isPiece()) return showPiece(candidate);
  // No server summary exists for a candidate, so its values are computed from the tables for its
  // entry and level.
  auto lines = ArtifactDataHelp::getActiveAttribut(candidate.entry, candidate.level);
  for (auto& later : ArtifactDataHelp::getArtifactBaseInfo(candidate.entry)) lines.push_back(later);
  body_->addScrollNode(make<ArtifactBaseAttr>(lines));
  if (auto sets = ArtifactDataHelp::getSetInfoEntry(candidate); !sets.empty())
    body_->addScrollNode(make<AtrifactShowAttrPanel>(sets));
}

// Shows what the pieces make: a description, the pieces owned against those needed, the cost, and
// the attributes of the finished item at level 1.
void ArtifactInfoView::showPiece(const ArtifactInfo& piece) {
  auto info = ArtifactDataHelp::getComposeInfo(piece);
  auto text = [&](const std::string& words, float size, Color color) {
    return createMMLabel(words, size, {8, 0}, {.dimensions = {kAttrWidth - 16, 0}, .anchor = {0, 0}, .color = color});
  };
  body_->addScrollNode(text(getTxt("f00281"), 24, C3_GOLD), 10);
  body_->addScrollNode(text(piece.itemVo.text("description0"), 22, C3_WHITE2), 6);
  auto amount = make<MMNode>();
  amount->setContentSize({kAttrWidth, 44});
  // The label's width moves the numbers along, so that translations of different length don't run
  // into them.
  float x = add_txt(24, getTxt("f00282"), 8, 22, amount.get(), {.anchor = {0, 0.5f}})->width() + 60;
  auto owned = make<MMNumPerNumLabel>(24.f);
  owned->showOwned(piece.amount, info.amount);
  owned->setAnchor(0, 0.5f);
  owned->setPosition(x, 22);
  amount->addChild(owned);
  auto cost = make<ResIconNum>(COST_COIN_TYPE, info.cost);
  cost->markIfMissing();
  cost->setAnchor(0, 0.5f);
  cost->setPosition(x + 100, 22);
  amount->addChild(cost);
  body_->addScrollNode(amount, 10);
  body_->addScrollNode(make<ArtifactBaseAttr>(ArtifactDataHelp::getActiveAttribut(info.itemEntry, 1)), 10);
}

void ArtifactInfoView::preview(int entry, int level) {
  if (!attributes_) return;
  // The difference to the ability that update() stored: 1150 against 1000 shows "+150". The cast
  // widens the value before the subtraction.
  int64_t more = int64_t(attributes_->updatePreView(entry, level)) - ability_;
  morePower_->setText("+" + toText(more));
  promise(*morePower_, more > 0);
  nextLevel_->setText("→ " + toText(level));
  // Needs an entry and a level above the present one, so an advance that keeps the level shows no
  // level mark.
  promise(*nextLevel_, entry && level > level_);
}

}  // namespace zaro
