/*
 * Shows one mail and tells the server when it is read or its attachments are taken. A mail without
 * attachments is reported as soon as it opens, one with attachments only when the button is
 * pressed. The answer, or later news of the mailbox, leads to showTaken, which swaps the button
 * for a stamp.
 */
#include "features/mail/email_info_panel.h"

#include "engine/action.h"
#include "engine/engine.h"
#include "engine/platform.h"
#include "features/mail/mailbox.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

void EmailInfoPanel::ctor(const proto::Mail& mail, std::function<void()> back) {
  // A copy, because the panel marks it as checked itself and needs it after the caller's mail may
  // be gone.
  mail_ = mail;
  back_ = std::move(back);
  setContentSize(kSize);
  bool hasAttachments = mail.attachments_size() > 0;
  auto link = createLinkButton(mail, "c00256");
  // Room kept free under the text for the strip and the link. The top stays at 500, so the text is
  // 390 high without attachments, 300 with them, and 240 with a link as well.
  const float below = !hasAttachments ? 110 : link ? 260 : 200;
  auto text = make<MMScrollPanel>(100.f, below, 800.f, 500 - below);
  text->addScrollNode(createMMLabel(mail.body(), 28, {}, {.dimensions = {780, 0}, .anchor = {0, 0}}));
  text->addScrollNode(createMMLabel(mail.sender_nickname(), 28, {},
                                    {.dimensions = {780, 0}, .hAlign = HAlign::Right, .anchor = {0, 0}}),
                      20);
  addChild(text);
  if (link) {
    link->setPosition(820, hasAttachments ? 222 : 70);
    addChild(link);
  }
  if (hasAttachments) showAttachments();
  else if (!mail.checked()) askToRead();
  addEventListener(MAILS_TOLD, this, &EmailInfoPanel::onTold);
}

void EmailInfoPanel::showAttachments() {
  auto strip = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, {800, 140});
  strip->setPosition(kSize.width / 2, 115);
  addChild(strip);
  rewards_ = make<MMDropGroup>(mail_.attachments(), DropGroupStyle{.toLeft = true});
  rewards_->setPosition(120, 115);
  constexpr float room = 570;  // up to the button
  // Only ever shrinks: a row 760 wide gets 570 / 760 = 0.75, a short one stays at 1. The inner max
  // avoids dividing by zero.
  rewards_->setScale(std::min(1.f, room / std::max(rewards_->width(), 1.f)));
  addChild(rewards_);
  // Returns before the button is made, so take_ stays null and onTold has nothing to do.
  if (mail_.checked()) return showTaken(false);
  take_ = createButton(g_load_ui + "btn_green.png", "", {790, 115}, "btn_take", getTxt("c00054"));
  take_->setOnClickHandlerWithSound([this] { askToRead(); });
  addChild(take_);
}

void EmailInfoPanel::askToRead() {
  proto::ReadMailReq request;
  request.set_id(mail_.id());
  // No button means nothing to take: the mail is just reported as read and the answer isn't used.
  if (!take_) return g_socketManager->request<proto::ReadMailRes>(request, this, {});
  spend<proto::ReadMailRes>(*take_, request, this, [this](const proto::ReadMailRes&) {
    showTaken(true);
    showRewards(mail_.attachments(), this, back_);
  });
}

// The mail's attachments may have been taken although the answer was lost.
void EmailInfoPanel::onTold() {
  // Once the mail is marked as checked, further news must not add a second stamp.
  if (!take_ || mail_.checked()) return;
  for (auto& mail : (*g_mailbox)->checked_mails())
    if (mail.id() == mail_.id()) return showTaken(false);
  for (auto& mail : (*g_mailbox)->mails())
    if (mail.id() == mail_.id() && mail.checked()) return showTaken(false);
}

// Needs rewards_, so it may be called only for a mail with attachments.
void EmailInfoPanel::showTaken(bool animated) {
  mail_.set_checked(1);
  if (take_) take_->setVisible(false);
  rewards_->setGrey(true);
  auto stamp = createSprite(g_load_ui + "ui_img_yilingqu.png", 790, 115);
  addChild(stamp);
  if (!animated) return;
  // Starts double-sized and invisible, and is fully visible after 0.2 s, before it has shrunk into
  // place at 0.3 s.
  stamp->setScale(2);
  stamp->setOpacity(0);
  stamp->runAction(act::spawn({act::ease(Ease::BackOut, act::scaleTo(0.3f, 1)), act::fadeIn(0.2f)}));
}

Ref<MMSButton> createLinkButton(const proto::Mail& mail, const char* titleKey) {
  if (mail.link().empty()) return nullptr;
  auto button = createButton(g_load_ui + "btn_blue.png", "", {}, "btn_link", getTxt(titleKey), 22);
  // The link is copied into the handler, as the mail may not live until the tap. If it can't be
  // opened, the message shows it to the player.
  button->setOnClickHandlerWithSound([link = mail.link()] {
    if (!engine().platform().openUrl(link)) g_alertManager->floatMsg(getTxt("mail_no_browser", link), C3_YELLOW);
  });
  return button;
}

}  // namespace zaro
