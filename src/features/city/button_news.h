// Keeps the marks of the main screen's buttons true: what the server lights, and what the player's record shows.
#pragma once
#include "features/city/button_marks.h"
#include "model/role_data.h"
#include "qx/mm_node.h"

namespace zaro {

class ButtonNews : public MMNode {
 public:
  void ctor(GameUIData* marks);

 protected:
  void update(float seconds) override;

 private:
  void listen();
  void onRecord();
  void onDoubleChange(const proto::ChangeNotification&);
  void askServer();
  void applyServerMarks();
  void onItems(const ItemChange&);
  void onHero(const HeroChange&) { checkHeroAlertHdr(); }
  void onAngel(const AngelChange&) { checkAngelAlertHdr(); }
  void onPlayer(const FieldChanges& changes);
  void onMail();
  void checkHeroAlertHdr();
  void checkAngelAlertHdr();
  void checkTaskAlertHdr();
  void checkFirstRecharge();

  GameUIData* marks_ = nullptr;
  size_t heroScan_ = 0;
};

}  // namespace zaro
