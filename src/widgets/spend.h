// The way to ask the server for something that costs the player: the button stays off until the request has ended,
// whatever its end, so that nothing is paid twice. What the screen shows afterwards comes from the player's record and
// from a Told (model/told.h), never from `done` alone: the answer may be lost, and then those two are asked for again.
//
//   buyBtn_->setOnClickHandlerWithSound([this] {
//     spend<BuyRes>(*buyBtn_, request, this, [this](const BuyRes& reply) { showRewards(reply.drops()); });
//   });
#pragma once
#include "net/net_manager.h"
#include "widgets/mm_button.h"

namespace zaro {

// What it gives back lives as long as the request.
template <class Reply>
std::weak_ptr<void> spend(MMSButton& button, const Message& message, EventTarget* owner,
                          std::function<void(const Reply&)> done,
                          std::function<void(const RequestFailure&)> failed = {}, RequestOptions options = {}) {
  auto off = button.hold();
  g_socketManager->request<Reply>(
      message, owner,
      [off, done = std::move(done)](const Reply& reply) {
        if (done) done(reply);
      },
      [off, failed = std::move(failed)](const RequestFailure& failure) {
        if (failed) failed(failure);
      },
      options);
  return off;
}

}  // namespace zaro
