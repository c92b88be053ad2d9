/*
 * Turns the player's wishes for one hero into server requests. The methods refuse with a message
 * what is plainly impossible, then fill a request and send it through spend(), which gets the
 * pressed button and an owner. Success plays a sound; the hero's record isn't touched here.
 */
#include "features/heroes/role_ui_ctr.h"

#include <algorithm>

#include "model/role_data.h"
#include "proto/heroes.pb.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "services/number_text.h"
#include "shell/shortage.h"
#include "widgets/alert_manager.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"

namespace zaro {

template <class Request>
static Request about(const ClientHero& hero) {
  Request request;
  request.set_hero(hero.entry);
  return request;
}

// Plays the sound when the request has succeeded, then calls `done`.
template <class Reply>
static std::function<void(const Reply&)> sounds(const char* sound, std::function<void()> done = {}) {
  // The sound's name is kept as a bare pointer until the answer comes, so callers must pass a
  // literal or something else that lives as long.
  return [sound, done = std::move(done)](const Reply&) {
    g_mediaManager->playEffect(sound);
    if (done) done();
  };
}

void RoleUICtr::upStar(MMSButton& button) {
  // The price is looked up for the star to come: a hero with 2 stars asks for the variable ending
  // in 3. No entry means there is no such star.
  std::string price = g_dataManager->getVariables("HERO_STAR_UP_COST_" + toText(hero_->star + 1));
  if (price.empty()) {
    g_alertManager->popupMsg(getTxt("c00070"), C3_YELLOW);
    return;
  }
  // This may run long after the press, when the player confirms, so it holds the button weakly and
  // remembers the star for which the price was named.
  auto ask = [this, button = Weak<MMSButton>(&button), star = hero_->star] {
    if (button && hero_->star == star) {  // else he has it already, and the next one has another price
      spend(*button.get(), about<proto::HeroStarUpReq>(*hero_), this,
            sounds<proto::HeroStarUpRes>("heroProgressAndUpStarSuc"));
    }
  };
  // A star without a price is requested at once, with no question asked.
  if (toInt(price) <= 0) return ask();
  if (!canPay(COST_COIN_TYPE, toInt(price))) return;
  MMAlert::show(getTxt("d00291", getShowNum(toInt(price)), hero_->getNpcVo().text("name")),
                {.ok = ask, .isCancel = true, .target = &button});
}

void RoleUICtr::upProcess(MMSButton& button) {
  // An item of 0 is an empty equipment slot; one of them is enough to refuse the advance.
  if (std::count(hero_->items.begin(), hero_->items.end(), 0)) {
    g_alertManager->popupMsg(getTxt("d00179"), C3_YELLOW);
  } else if (!hero_->getQualityRow().integer("next")) {
    g_alertManager->popupMsg(getTxt("d00180"));
  } else {
    spend(button, about<proto::HeroAdvanceReq>(*hero_), this,
          sounds<proto::HeroAdvanceRes>("heroProgressAndUpStarSuc"));
  }
}

void RoleUICtr::takeEquip(MMSButton& button, int slot) {
  auto request = about<proto::HeroEquipReq>(*hero_);
  // The server counts slots from 0, the screen from 1.
  request.set_index(slot - 1);
  spend(button, request, this, sounds<proto::HeroEquipRes>("heroTakeEqupOk"));
}

void RoleUICtr::takeAllEquip(MMSButton& button) {
  spend(button, about<proto::HeroEquipAllReq>(*hero_), this, sounds<proto::HeroEquipAllRes>("heroTakeEqupOk"));
}

void RoleUICtr::combine(MMSButton& button, int item, EventTarget* owner, std::function<void()> done) {
  // A full stack has no room for the result, so nothing is sent.
  if (g_roleData->getItemNum(item) >= g_dataManager->getItemData(item).integer("stackable")) {
    g_alertManager->popupMsg(getTxt("c00323"), C3_YELLOW);
    return;
  }
  proto::CombineItemReq request;
  request.set_item(item);
  // The owner goes to spend() in place of this controller, since `done` belongs to whoever asked.
  spend(button, request, owner, sounds<proto::CombineItemRes>("heroComBineSuc", std::move(done)));
}

void RoleUICtr::upSkill(MMSButton& button, int slot, int target) {
  auto request = about<proto::HeroSpellUpReq>(*hero_);
  request.set_index(slot - 1);
  request.set_spell_entry(target);
  // Keeps a weak handle to the request. isRaising() is true for as long as that lives, so nothing
  // has to be reset after success or failure. The slot must be 1 to 4, as it picks the place in
  // the array.
  raising_[size_t(slot) - 1] =
      spend(button, request, this, sounds<proto::HeroSpellUpRes>("heroSkillUpSuc"), {}, {.noWait = true});
}

}  // namespace zaro
