// What the sweeps of a campaign stage brought in.
#pragma once
#include "widgets/sweep_alert.h"

namespace zaro {

class DesSweepAlert : public SweepAlert {
 public:
  // Takes the reply to either kind of sweep. One paid with tickets (`isPaper`) gives neither experience nor gold.
  template <class Reply>
  void ctor(const Reply& reply, int stage, bool isPaper = false) {
    std::vector<DropList> sweeps;
    for (auto& sweep : reply.drops()) sweeps.emplace_back(sweep.drop());
    SweepAlert::ctor(cells(sweeps, reply.reward(), stage, isPaper));
  }

 private:
  static std::vector<SweepCell> cells(const std::vector<DropList>& sweeps, const DropList& reward, int stage,
                                      bool isPaper);
};

}  // namespace zaro
