/*
 * Shows the guild's mercenaries as cards in a window, lets the player pick one, and hands the
 * choice back through the callback that came with MercenaryPickerOpen. The window requests the
 * heroes on opening, copies the reply into heroes_ and builds a card for each. A click on a card
 * stores its index in selected_, and the hire button turns that index into a LineUnit. Hiring
 * sends no request from here, so what becomes of the unit is up to the callback.
 */
#include "features/guild/rent_line.h"

#include "net/net_manager.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/portrait.h"

namespace zaro {

constexpr Size kWindow{980, 604};

void SociatyRentLineRenderBox::ctor(const proto::Mercenary& hero, int index, std::function<void()> selected) {
  constexpr float middle = kSize.height / 2;
  setContentSize(kSize);
  auto card = createButton(g_load_ui + "sociaty_card.png", "", {kSize.width / 2, middle}, "rent_hero_" + toText(index));
  card->setMargins({30, 30, 30, 30});
  card->setContentSize({kSize.width - 12, kSize.height - 10});
  card->setPressScale(1.02f);
  card->setOnClickHandlerWithSound(std::move(selected));
  addChild(card);
  auto head = make<MMHeroItem>(HeroFace(hero.entry(), hero.hero_quality(), hero.hero_star()));
  head->showLevel(hero.hero_level());
  head->setScale(0.8f);
  head->setPosition(76, middle - 8);
  addChild(head);
  add_txt(24, g_dataManager->getRow("hero_info", hero.entry(), "entry").text("name"), kSize.width / 2,
          kSize.height - 30, this, {.color = getHeroColor(hero.hero_quality())});
  auto line = [this](const std::string& text, float y, Color color) {
    add_txt(20, text, 140, y, this, {.anchor = {0, 0.5f}, .color = color, .maxWidth = 145});
  };
  line(getTxt("c00308") + hero.renter_name(), middle + 12, C3_WHITE);
  line(getTxt("c00309") + toText(hero.hero_ability()), middle - 26, C3_YELLOW_GOLD);
  // A hero who is not in use is finished here. One with ifused() set stays in the list, but with a
  // locked card, a grey tint and an extra picture.
  if (!hero.ifused()) return;
  card->setLocked(true);
  setColor({143, 143, 143});
  add_img(g_load_ui + "sociaty/sociatyRentLine_img_1.png", "", kSize.width - 70, 36, this);
}

void SociatyRentLineRenderBox::setSelected(bool selected) {
  // The frame is made on the first selection and from then on only shown or hidden, so a card that
  // was never chosen has none.
  if (selected && !frame_) {
    auto frame = createScale9Sprite(g_load_ui + "frame_wide.png", {40, 40, 40, 40}, kSize);
    frame->setPosition(kSize.width / 2, kSize.height / 2);
    frame_ = frame;
    addChild(frame_, 5);
  }
  if (frame_) frame_->setVisible(selected);
}

void SociatyRentLineUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data,
               {.background = "vip_bg", .backgroundSize = kWindow, .title = getTxt("c00310"), .showResources = true});
  showMask(true);
  // Three cards of 300 take 900 of the window's 980, which leaves a margin of (980 - 900) / 2 = 40
  // on each side.
  list_ = createListView((kWindow.width - 3 * SociatyRentLineRenderBox::kSize.width) / 2, 110,
                         3 * SociatyRentLineRenderBox::kSize.width, 400);
  list_->setCellSize(SociatyRentLineRenderBox::kSize);
  list_->setRowNum(3);
  addChild(list_);
  add_btn(g_load_ui + "btn_green.png", "btn_hire", kWindow.width / 2, 58, this, getTxt("c00031"))
      ->setOnClickHandlerWithSound([this] { confirm(); });
  auto open = data.getOr<MercenaryPickerOpen>();
  // With a hireTotalTime of 5 and a hireTime of 2 the text reads 3/5. A total of zero shows no
  // count.
  if (open.hireTotalTime) {
    add_txt(24, getTxt("x05038", toText(open.hireTotalTime - open.hireTime) + "/" + toText(open.hireTotalTime)), 40, 58,
            this, {.anchor = {0, 0.5f}, .color = C3_WHITE2});
  }
  proto::MercenariesReq request;
  request.set_op(proto::MercenariesReq::TO_HIRE);
  g_socketManager->request<proto::MercenariesRes>(
      request, this, [this](const proto::MercenariesRes& reply) { showHeroes(reply); }, {}, {.safeToRepeat = true});
}

void SociatyRentLineUI::showHeroes(const proto::MercenariesRes& reply) {
  // Copied because confirm() looks up the chosen hero by index long after this callback has
  // returned.
  heroes_.assign(reply.rents().begin(), reply.rents().end());
  if (heroes_.empty()) g_alertManager->floatMsg(getTxt("x04020"));
  list_->reloadByData(heroes_, [this](const proto::Mercenary& hero, int index) {
    return make<SociatyRentLineRenderBox>(hero, index, [this, index] {
      selected_ = index;
      for (int i = 0; i < list_->count(); ++i)
        if (auto* card = list_->cell<SociatyRentLineRenderBox>(i)) card->setSelected(i == index);
    });
  });
}

void SociatyRentLineUI::confirm() {
  // The callback and the unit are put into locals before onCloseHandler(), so that nothing after
  // the closing reads data_ or heroes_.
  auto choose = data_.getOr<MercenaryPickerOpen>().selectedCompleteFun;
  Ref<LineUnit> hired;
  if (selected_ >= 0) {
    const proto::Mercenary& hero = heroes_[size_t(selected_)];
    hired = make<LineUnit>();
    hired->hire = true;
    hired->entry = hero.entry();
    hired->quality = hero.hero_quality();
    hired->star = hero.hero_star();
    hired->level = hero.hero_level();
    hired->ability = hero.hero_ability();
    hired->renter_id = hero.renter_id();
  }
  onCloseHandler();
  // With no card chosen selected_ is still -1 and hired stays null: the window closes and nobody
  // is called.
  if (choose && hired) choose(hired);
}

}  // namespace zaro
