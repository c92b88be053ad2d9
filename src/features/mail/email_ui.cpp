/*
 * The mail screen: a list with a tab each for unread and read mails, and one opened mail in its
 * place. Showing the mailbox goes through showList, which runs on a change of tab and whenever
 * MAILS_TOLD is sent. Opening a mail hides the overview instead of removing it, so going back
 * finds the tab and list still there.
 */
#include "features/mail/email_ui.h"

#include <algorithm>

#include "features/mail/mailbox.h"
#include "services/game_data.h"
#include "services/language_manager.h"
#include "services/time_text.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/list_refresh.h"
#include "widgets/side_tabs.h"

namespace zaro {

constexpr Size kWindow{1000, 590}, kRow{880, 130};

// --- one line of the list

class EmailRenderBox : public MMNode {
 public:
  void ctor(const proto::Mail& mail, int index, std::function<void()> open) {
    setContentSize(kRow);
    auto ground = createButton(g_load_ui + "email_box_bg1.png", "", {kRow.width / 2, kRow.height / 2},
                               "EMAIL_BOX_CLICK_" + toText(index));
    ground->setMargins({30, 30, 30, 30});
    ground->setContentSize({kRow.width, kRow.height - 8});
    ground->setPressScale(1.01f);
    ground->setOnClickHandlerWithSound(std::move(open));
    addChild(ground);
    addIcon(mail);
    auto line = [&](const std::string& text, float y, Color color) {
      addChild(createMMLabel(text, 24, {150, y}, {.anchor = {0, 0.5f}, .color = color, .maxWidth = 500}));
    };
    line(getTxt("c00042") + mail.subject(), 84, C3_WHITE);
    line(getTxt("c00043") + mail.sender_nickname(), 44, C3_WHITE2);
    addChild(
        createMMLabel(getDateStr(mail.created()), 22, {kRow.width - 30, 84}, {.anchor = {1, 0.5f}, .color = C3_GRAY}));
    if (auto link = createLinkButton(mail, "c00255")) {
      link->setPosition(kRow.width - 110, 42);
      link->setScale(0.8f);
      addChild(link);
    }
  }

 private:
  // The first attachment is the picture if there is one, then the mail's own icon, and last the
  // opened or closed letter. front() is reached only with at least one attachment.
  void addIcon(const proto::Mail& mail) {
    if (mail.attachments_size() > 0) {
      auto reward = make<MMDropItem>(DropList(mail.attachments()).front());
      reward->setScale(0.9f);
      // 0.45 is half of the 0.9 scale: a height of 100 gives y = 65 - 45 = 20, which centres the
      // item in the row.
      reward->setPosition(30, kRow.height / 2 - reward->height() * 0.45f);
      return addChild(reward);
    }
    std::string picture = mail.icon() > 0  ? getItemCoinPath(toText(mail.icon()))
                          : mail.checked() ? g_load_ui + "email_info_read_icon.png"
                                           : g_load_ui + "email_info_unRead_icon.png";
    addChild(createSprite(picture, 80, kRow.height / 2));
  }
};

// --- the screen

void EmailUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.background = "email_bg",
                      .backgroundSize = kWindow,
                      .title = getTxt("c00097"),
                      .backButton = true,
                      .closeButton = false,
                      .showResources = true});
  overview_ = make<MMNode>();
  addChild(overview_);
  list_ = createListView((kWindow.width - kRow.width) / 2, 30, kRow.width, 460);
  list_->setCellSize(kRow);
  overview_->addChild(list_);
  empty_ = createSprite(g_load_ui + "email_img_1.png", kWindow.width / 2, 290);
  overview_->addChild(empty_);
  // Comes after list_ and empty_ are made, because the tabs' callback uses both.
  buildTabs();
  // Listening starts before the mailbox is asked for, so the answer can't be missed. A mailbox
  // that is already there isn't asked for again.
  addEventListener(MAILS_TOLD, this, &EmailUI::showList);
  if (!*g_mailbox) g_mailbox->ask();
}

void EmailUI::buildTabs() {
  auto tab = [](auto button, const char* titleKey) {
    button->setTitle(getTxt(titleKey));
    return button;
  };
  unreadTab_ =
      tab(make<MMSBtnWithNum>(g_load_ui + "tab_normal.png", 0.f, 0.f, "", g_load_ui + "tab_selected.png"), "c00098");
  auto readTab =
      tab(make<MMSButton>(g_load_ui + "tab_normal.png", 0.f, 0.f, "", g_load_ui + "tab_selected.png"), "c00099");
  tabs_ = make<MMSTabGroup>(0.f, 0.f, [this](int, int) {
    // Another tab starts at its top. News of the mailbox calls showList directly and so doesn't
    // make this jump.
    list_->jumpToTop();
    showList();
  });
  tabs_->addTab(unreadTab_, 140, kWindow.height - 66);
  tabs_->addTab(readTab, 300, kWindow.height - 66);
  overview_->addChild(tabs_);
  tabs_->setSelectIndex(1);

  // Tabs count from 1. The second is disabled, and choosing it brings a message without changing
  // the list.
  auto senders = make<SideTabs>(
      std::vector<std::string>{getTxt("mail_system"), getTxt("mail_players")},
      [](int now, int) {
        if (now == 2) g_alertManager->floatMsg(getTxt("mail_players_closed"), C3_YELLOW);
      },
      "mail_sender_");
  senders->setTabAble(2, false);
  senders->setPosition(kWindow.width, 460);
  senders->setSelectIndex(1);
  overview_->addChild(senders, -101);
}

// Counts by the mark and not by the list's size, since a mail in mails() may already be checked.
static int unreadLetters() {
  auto& mails = (*g_mailbox)->mails();
  return int(std::ranges::count_if(mails, [](auto& mail) { return !mail.checked(); }));
}

void EmailUI::close() {
  // The mailbox is tested first, since unreadLetters dereferences it. Until it has arrived,
  // nothing is known about unread mails and the role's data stays as it is.
  if (*g_mailbox && !unreadLetters()) g_roleData->setMailsRead();
  BaseUI::close();
}

void EmailUI::showList() {
  bool unread = tabs_->getSelectIndex() == 1;
  const proto::MailsRes& box = **g_mailbox;
  auto& shown = unread ? box.mails() : box.checked_mails();
  // A copy, so sorting leaves the mailbox's own order alone. Read mails go newest first, those of
  // the same time keeping their order; unread ones stay as the mailbox has them.
  std::vector<proto::Mail> mails(shown.begin(), shown.end());
  if (!unread) std::stable_sort(mails.begin(), mails.end(), [](auto& a, auto& b) { return a.created() > b.created(); });
  empty_->setVisible(mails.empty());
  // Each row's handler takes its own copy of the mail, because the vector is gone when this method
  // returns.
  refreshList(*list_, mails, [this](const proto::Mail& mail, int index) {
    return make<EmailRenderBox>(mail, index, [this, mail] { openMail(mail); });
  });
  // The number covers all unread mails, whichever tab is chosen.
  unreadTab_->updateBtnData(unreadLetters());
}

void EmailUI::openMail(const proto::Mail& mail) {
  overview_->setVisible(false);
  setTitle(mail.subject());
  // The panel gets the same way back as the back button, so both restore the overview and its
  // title.
  open_ = make<EmailInfoPanel>(mail, [this] { onBackHandler(); });
  addChild(open_);
}

// Serves two levels: with a mail open it returns to the list, otherwise it closes the screen.
// open_ must be cleared, as it alone tells the two apart.
void EmailUI::onBackHandler() {
  if (!open_) return onCloseHandler();
  open_->removeFromParent();
  open_ = nullptr;
  overview_->setVisible(true);
  setTitle(getTxt("c00097"));
}

}  // namespace zaro
