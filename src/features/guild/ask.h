// A question that changes nothing: ask(proto::ResearchReq(), this, &SociatyResearch::onReceive).
#pragma once
#include "net/net_manager.h"

namespace zaro {

template <class Reply, class Screen>
void ask(const Message& question, Screen* screen, void (Screen::*answer)(const Reply&)) {
  g_socketManager->request<Reply>(question, screen, [=](const Reply& reply) { (screen->*answer)(reply); }, {},
                                  {.safeToRepeat = true});
}

}  // namespace zaro
