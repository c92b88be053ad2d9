/*
 * Offers up to three ways to work a mine, each as a box with its duration, its two yields and a
 * button. The button sends the choice to the server; success plans a reminder on the device and
 * closes the panel through a callback that the panel gave to the box. The reminder's key and the
 * moving effect come from free functions, so that other windows can use the same key to cancel and
 * the same effect to draw.
 */
#include "features/guildwar/gather_panel.h"

#include "base/text.h"
#include "model/my_group_info_data.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"
#include "widgets/spend.h"
#include "widgets/star_panel.h"

namespace zaro {
namespace {

constexpr Size kPanel{980, 580}, kBox{290, 440};
constexpr int64_t kGrace = 30;  // seconds: the reminder comes when the gathering has surely ended

class IslandsSelectedGatherBox : public MMNode {
 public:
  void ctor(int place, const proto::WarGather& choice, int island, std::function<void()> end) {
    choice_ = choice;
    end_ = std::move(end);
    kind_ = g_dataManager->getRow("sparda_efficiency", choice.entry(), "entry");
    setAnchor(0.5f, 0.5f);
    setContentSize(kBox);
    float middle = kBox.width / 2;
    auto ground = createSprite(g_load_ui + "sociatyBattle/robmine/islands_gather_bg_" + toText(place) + ".png", middle,
                               kBox.height / 2);
    // Each axis is scaled on its own, so the picture fills the box whatever its proportions.
    ground->setScale(kBox.width / ground->width(), kBox.height / ground->height());
    addChild(ground);
    // The colour index runs two ahead of the quality: quality 1 takes colour 3.
    addChild(createMMLabel(kind_.text("name"), 28, {middle, kBox.height - 40},
                           {.color = getQualityColor(kind_.integer("quality") + 2)}));
    addChild(createSprite(g_load_ui + "consortiaBattle/500" + kind_.text("level") + ".png", middle, kBox.height - 130));
    if (auto light = gatherEffect(kind_)) {
      light->setPosition(middle, kBox.height - 130);
      addChild(light);
    }
    auto stars = make<MMStarPanel>(int(kind_.integer("quality")));
    stars->setPosition(middle, kBox.height - 208);
    addChild(stars);
    addChild(createMMLabel(getTxt("w03005") + toText(choice.last_time()) + getTxt("w03007"), 22, {middle, 196}));
    addChild(createMMLabel(getTxt("w03006"), 22, {80, 150}));
    addYield({choice.resource_type(), choice.resource_refer(), choice.expect_output()}, 150);
    addYield({GUILD_XZ_TYPE, 0, choice.expect_exploit()}, 108);
    start_ =
        createButton(g_load_ui + "btn/btn_gold.png", "", {middle, 52}, "btn_gather_" + toText(place), getTxt("w03004"));
    start_->setOnClickHandlerWithSound([this, island] { gather(island); });
    addChild(start_);
  }

 private:
  // Half of the icon's scale of 0.36 is 0.18, so the icon is set lower by half its drawn height
  // and its middle comes level with the amount beside it.
  void addYield(DropRecord what, float y) {
    auto icon = make<MMDropItem>(what);
    icon->hideNum();
    icon->setScale(0.36f);
    icon->setPosition(146, y - MMDropItem::kSize * 0.18f);
    addChild(icon);
    addChild(createMMLabel("x" + toText(what.amount), 22, {194, y}, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD}));
  }

  void gather(int island) {
    proto::WarGatherReq request;
    request.set_island(island);
    request.set_entry(choice_.entry());
    spend<proto::WarGatherRes>(
        *start_, request, this,
        [this](const proto::WarGatherRes& reply) {
          // The planned delay is in seconds and last_time in hours: 4 hours give 4 * 3600 + 30 =
          // 14430. The key uses the mine id from the reply, which is not known before the server
          // has answered.
          g_groupInfo->planIslandGather(getTxt("w04002", kind_.text("name")), gatherReminder(reply.mine()),
                                        choice_.last_time() * 3600 + kGrace);
          g_alertManager->floatMsg(getTxt("w03002"), C3_YELLOW);
          // Comes last, since it closes the panel that this box belongs to.
          end_();
        },
        [this](const RequestFailure& failure) {
          if (!failure.status) end_();  // the island shows whether it has begun
        });
  }

  proto::WarGather choice_;
  Row kind_;
  Ref<MMSButton> start_;
  std::function<void()> end_;
};

}  // namespace

// Gives null when the row's action is zero or less, so callers have to test the result before
// placing it.
Ref<Node> gatherEffect(const Row& kind) {
  if (kind.integer("action") <= 0) return nullptr;
  auto effect = createEffect(kind.text("action"));
  effect->setScale(1.5f);
  effect->playAnimation("body", true);
  return effect;
}

std::string gatherReminder(int mine) { return "ISLANDS_GATHER_COMPLETE_" + toText(mine); }

void IslandsSelectedGatherPanel::show(const proto::WarGathersRes& choices, int island, const Owner& owner) {
  make<IslandsSelectedGatherPanel>(choices, island)->MMDialog::show(*g_LayerManager->dragLayer, owner);
}

void IslandsSelectedGatherPanel::ctor(const proto::WarGathersRes& choices, int island) {
  MMDialog::ctor(kPanel, getTxt("w03003"));
  setName("war_gather");
  // The middles lie at x 184, 490 and 796, which leaves 16 between boxes 290 wide. Choices after
  // the third are not shown, and a single one stands on the left.
  for (int i = 0; i < std::min(choices.minelist_size(), 3); ++i) {
    auto box = make<IslandsSelectedGatherBox>(i + 1, choices.minelist(i), island, [this] { close(); });
    box->setPosition(kPanel.width / 2 + 306 * float(i - 1), 248);
    addChild(box);
  }
}

}  // namespace zaro
