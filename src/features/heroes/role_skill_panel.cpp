/*
 * Shows a hero's skills as rows and turns taps on them into requests. The panel makes one row per
 * slot and passes its updates on to them; a row then looks up its spell and the next one, and
 * compares with the spell it held before to notice a rise. A tap changes nothing in the row
 * itself: the controller sends the request, and the new level appears when update runs with the
 * changed hero. Two quick taps bring up a second button, which follows the chain of next spells as
 * far as gold and level reach.
 */
#include "features/heroes/role_skill_panel.h"

#include "engine/action.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "features/heroes/guide_steps.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/game_data.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "services/number_text.h"
#include "shell/open/role_open.h"
#include "shell/shortage.h"
#include "tables/hero_quality.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_points.h"
#include "widgets/mm_alert.h"
#include "widgets/skill_item.h"

namespace zaro {

// Entry 0 stands for no spell and gives an empty row without a lookup, which is how an empty slot
// and the end of a spell chain both come out.
static Row spellRow(int64_t entry) { return entry ? g_dataManager->getRow("spell_info", entry, "entry") : Row(); }

// One skill: 636 x 82.
class RoleSkillRender : public MMNode {
 public:
  static constexpr Size kSize{636, 82};

  void ctor(RoleUICtr& ctr, int slot) {
    ctr_ = &ctr;
    slot_ = slot;
    setContentSize(kSize);
    float y = kSize.height / 2;
    addChild(createScale9Sprite(g_load_ui + "roleUISkillBigBg1.png", {30, 30, 30, 30}, kSize, {0, 0}), -1);
    icon_ = make<MMSkillItem>(0);
    icon_->setScale(66 / MMSkillItem::kSize);
    icon_->setPosition(48, y);
    addChild(icon_);
    name_ = add_txt(25, "", 94, 63, this, {.anchor = {0, 0.5f}, .maxWidth = 170});
    caption_ = add_txt(20, "", 0, 0, this, {.anchor = {1, 0.5f}, .color = C3_YELLOW});
    note_ = add_txt(20, "", 94, 49, this, {.dimensions = {394, 0}, .anchor = {0, 1}});
    cost_ = make<ResIconNum>(COST_COIN_TYPE, 0, 24.f);
    cost_->setPosition(370, 46);
    addChild(cost_);
    up_ = add_btn(g_load_ui + "roleUISkillUpBtn.png", "ROLEUI_SKILL_ADD" + toText(slot), kSize.width - 44, y, this);
    // tap() measures the time between clicks itself, so the button has to let a quick second one
    // through.
    up_->setCoolTime(0);
    up_->setOnClickHandlerWithSound([this] { tap(); });
    upMost_ =
        add_btn(g_load_ui + "gameBigerAddBtn1.png", "ROLEUI_SKILL_UPBTN" + toText(slot), kSize.width - 118, y, this);
    upMost_->setVisible(false);
    upMost_->onClick([this] { askMost(); });
  }

  void update() {
    const ClientHero& hero = ctr_->hero();
    Row before = std::exchange(spell_, spellRow(hero.spells[size_t(slot_ - 1)]));
    // Must be decided before the fallback on the next line, which fills spell_ for a locked slot
    // too and would make it look learnt.
    learnt_ = bool(spell_) || gradeOf(hero.quality) >= slot_;
    if (!spell_) spell_ = spellRow(baseSkill());
    next_ = spellRow(spell_.integer("next"));
    // Counts as a rise only if the row was already shown as learnt, so neither opening the page
    // nor unlocking a slot sets off the effects. From level 4 to 5 this is 1.
    int64_t risen = shown_ && before && learnt_ ? spell_.integer("level") - before.integer("level") : 0;
    shown_ = learnt_;
    // Any rise is celebrated once, or three times after a request for the most, however many
    // levels it brought. The exchange clears the mark, so it holds for one rise.
    if (risen > 0) celebrate(std::exchange(most_, false) ? 3 : 1);
    show();
  }

  MMSButton* upBtn() const { return up_.get(); }

  void tap() {
    // Taps at 5000 and 5400 ms have a gap of 400 and count as a pair. The start value of -1000
    // keeps a first tap from being taken for a second one.
    int64_t now = engine().clock().millis(), gap = now - std::exchange(lastClickTime_, now);
    int64_t waits = checkIsCouldUpHdr();
    if (gap < 1000) {
      // Forgets the pair, so that a third quick tap is treated as a first one again and not as
      // another pair.
      lastClickTime_ = 0;
      if (!waits) offerMost();
      else upMost_->setVisible(false);
    } else if (ctr_->isRaising(slot_)) {
      // While an answer is on its way the tap is dropped without a message.
      return;
    } else if (waits) {
      g_mediaManager->playEffect("heroSkillUpFail");
      g_alertManager->popupMsg(whyNot(waits), C3_YELLOW);
    } else if (canPay(COST_COIN_TYPE, next_.integer("upgrade_cost"))) {
      // Clears a mark that an earlier request for the most may have left without a rise following
      // it.
      most_ = false;
      ctr_->upSkill(*upMost_, slot_);  // upMost_ is off until the answer, which changes its price
    }
  }

 private:
  int64_t baseSkill() const {
    // Slots count from 1, the table's columns from 0: slot 1 reads "skill0". The row of the
    // highest quality is used so that skills the hero hasn't unlocked yet are found too.
    return g_dataManager->getNpcByQuality(ctr_->hero().entry, g_maxQuality).integer("skill" + toText(slot_ - 1));
  }
  // The highest level that this slot's skill may have at the given hero level.
  int64_t cap(int64_t heroLevel) const {
    return g_dataManager->getRow("spell_level_up", heroLevel, "level").integer("spell" + toText(slot_ - 1));
  }

  void show() {
    icon_->updateShowImg(spell_);
    icon_->setGrey(!learnt_);
    name_->setText(spell_.text("name") + (learnt_ ? " Lv." + spell_.text("level") : ""));
    // Three cases follow. A skill that can rise shows its cost and a caption; one at the end of
    // its chain shows the other caption alone; one that waits for a hero level shows need_
    // instead. If no hero level would help although a next spell exists, all three stay away.
    int64_t waits = learnt_ ? checkIsCouldUpHdr() : 0;
    cost_->setVisible(learnt_ && !waits);
    caption_->setVisible(learnt_ && (!next_ || !waits));
    caption_->setText(getTxt(next_ ? "c00069" : "d00184"));
    if (need_) need_->removeFromParent();
    need_ = nullptr;
    if (learnt_ && next_ && waits && waits != kNever) {
      need_ = createContentNode({{.text = getTxt("c00059"), .fontSize = 22, .color = C3_YELLOW},
                                 {.text = toText(waits), .fontSize = 22, .color = C3_RED1},
                                 {.text = getTxt("z000026"), .fontSize = 22, .color = C3_YELLOW}});
      need_->setAnchor(1, 0.5f);
      addChild(need_);
    }
    cost_->updateNum(next_.integer("upgrade_cost"));
    cost_->markIfMissing();
    up_->setNormalPicture(g_load_ui + (learnt_ ? "roleUISkillUpBtn.png" : "roleUISkillLockBtn.png"));
    up_->setEnabled(learnt_, false);
    up_->setVisible(!ctr_->hero().cannot);
    // Comes last because say() places the labels by whether the cost is visible and whether need_
    // exists.
    if (!learnt_) say(getTxt("d00185", getQualityName(slot_)), C3_RED1);
    else say(spell_.text("description1"), C3_WHITE2);
  }

  void say(const std::string& text, Color color) {
    note_->setText(text);
    // Tries smaller type, then a wider box, until the text has fewer than three lines. At size 20
    // a line takes 21, so two lines make 42 and pass, while three make 63 and fail the limit of
    // 60. The last setting stays even if the text is still too long.
    for (auto [size, width] : {Size{20, 394}, {18, 394}, {16, 394}, {16, 440}}) {  // two lines have room
      note_->setFontSize(size);
      note_->setLineHeight(size + 1);
      note_->setBox({width, 0});
      if (note_->height() < 3 * size) break;
    }
    note_->setColor(color);
    float down = note_->height() < 30 ? 9 : 0;  // a single line leaves room at both rims
    name_->setY(63 - down);
    note_->setY(49 - down);
    cost_->setY(46 - down);
    // The caption is right-aligned: it ends before the cost when that is visible, else at the
    // note's right edge.
    caption_->setPosition(cost_->isVisible() ? 364.f : 486.f, 62 - down);
    if (need_) need_->setPosition(486, 62 - down);
  }

  // 0 when the skill may rise now, else the hero level that it waits for.
  static constexpr int64_t kNever = 999;
  // Below the cap of the current hero level the answer is 0. Otherwise the caps of higher levels
  // are searched: a skill at 10, with caps of 10 at hero level 11 and 12 at hero level 12, waits
  // for 12. A cap of 0 ends the search, and so does kNever, which therefore must stay above any
  // real hero level.
  int64_t checkIsCouldUpHdr() const {
    if (!next_) return kNever;
    int64_t level = spell_.integer("level"), heroLevel = ctr_->hero().level;
    if (level == 0 || level < cap(heroLevel)) return 0;
    while (++heroLevel < kNever) {
      int64_t most = cap(heroLevel);
      if (most > level) return heroLevel;
      if (!most) break;
    }
    return kNever;
  }
  static std::string whyNot(int64_t waits) { return waits == kNever ? getTxt("d00182") : getTxt("d00183", waits); }

  void offerMost() {
    // While the button is up, another offer doesn't start a second countdown to hide it.
    if (upMost_->isVisible()) return;
    upMost_->setVisible(true);
    upMost_->runAction(act::sequence({act::delay(4), act::hide()}));
  }

  // As far as gold and the hero's level allow.
  void askMost() {
    int64_t most = cap(ctr_->hero().level), gold = g_roleData->player.gold, total = 0;
    Row target;
    // Follows the chain and stops at the first step that is too dear or above the cap. With 1000
    // gold and costs of 300, 400 and 500, two steps fit for 700, as the third would need more than
    // the 300 left.
    for (Row step = next_; step && step.integer("upgrade_cost") <= gold - total && step.integer("level") <= most;
         step = spellRow(step.integer("next"))) {
      total += step.integer("upgrade_cost");
      target = step;
    }
    if (!target) return g_alertManager->floatMsg(getTxt("heroes_skill_top"), C3_YELLOW);
    MMAlert::show(getTxt("heroes_skill_most", getShowNum(total), target.text("level")),
                  {.ok =
                       [this, entry = int(target.integer("entry"))] {
                         most_ = true;
                         ctr_->upSkill(*upMost_, slot_, entry);
                       },
                   .isCancel = true,
                   .target = this});
  }

  void celebrate(int times) {
    if (!next_) g_alertManager->floatMsg2(getTxt("d00056"), C3_YELLOW);
    // Reaching the end by a single step gets just the message; after a raise to the most the
    // effects play as well.
    if (!next_ && times == 1) return;
    for (int i = 0; i < times; ++i) {
      performWithDelay(
          [this, i] {
            if (i > 0) g_mediaManager->playEffect("heroSkillUpSuc");  // the first one sounds with the answer
            playEffect(*this, "uplevel_explorer_effect", "effect", icon_->position(), 5)->setScale(2);
          },
          0.15f * float(i));
    }
    Vec2 at = toWorld(icon_->position() + Vec2{80, 35});
    if (spell_.text("levelup_desc") != "0") {
      g_alertManager->floatMsgs1(std::vector<std::string>(size_t(times), spell_.text("levelup_desc")),
                                 {.color = C3_GREEN, .position = at});
    }
  }

  Ref<RoleUICtr> ctr_;
  int slot_ = 0;
  Row spell_, next_;
  bool learnt_ = false, shown_ = false, most_ = false;  // most: raised as far as possible
  int64_t lastClickTime_ = -1000;
  Ref<MMSkillItem> icon_;
  Ref<MMLabel> name_, caption_, note_;
  Ref<Node> need_;
  Ref<ResIconNum> cost_;
  Ref<MMSButton> up_, upMost_;
};

void RoleSkillPanel::ctor(RoleUICtr& ctr) {
  RoleLeftBasePanel::ctor(ctr);
  for (int slot = 1; slot <= g_skillMaxNum; ++slot) {
    auto row = make<RoleSkillRender>(ctr, slot);
    // With four slots the rows stand at 263, 178, 93 and 8, the first slot on top, with gaps of 3
    // between them.
    row->setPosition(0, 8 + 85 * float(g_skillMaxNum - slot));  // announcements run below
    addChild(row);
    renderAry.push_back(row);
  }
}

void RoleSkillPanel::updatePanelData() {
  for (auto& row : renderAry) row->update();
}

void RoleSkillPanel::onEnter() {
  // The guide gets the first row's button to point at and the same tap() that a real click runs,
  // so both go through the same checks.
  g_newGuideManager->setCheckPoint(HeroStep::SkillUp, renderAry.front()->upBtn(), ROLE_LIST,
                                   [this] { renderAry.front()->tap(); });
  g_newGuideManager->check(HeroStep::SkillUp);
}

}  // namespace zaro
