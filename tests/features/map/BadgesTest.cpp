// The badges at the edge of the map, with a finger on the screen.

#include <gtest/gtest.h>

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/map/BadgeLayoutGroup.h"
#include "runtime/core/Json.h"
#include "runtime/stage/Quad.h"
#include "support/Complaints.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

using Column = BadgeLayoutGroup;

struct TestBadge : BaseMapBadgeButton {
  explicit TestBadge(const std::string& type, double size = 150) {
    const auto button = rt::make<rt::Button>();
    button->addChild(rt::make<rt::Quad>(size, size, 0xFFCB3Au));
    setName(type);
    _layoutSprite = rt::make<rt::Container>();
    _layoutSprite->addChild(button);
    addChild(_layoutSprite);
  }
  void onPressed() override { ++presses; }
  int presses = 0;
};

struct Badges : testing::Test {
  Badges() {
    bool isReady = false;
    run.singleton().load({"common", "popup", "map_elements"}, *run.app, [&] { isReady = true; });
    for (int i = 0; i < 100 && !isReady; ++i) run.driver->wait(0.1);
    run.engine->stage->addChild(column);
    column->setPosition(10, 100);
    column->lockCurrentPosition();
  }
  ~Badges() override {
    GameConfig::CYCLING_BADGES_ENABLED = false;
    column->dispose();
  }
  TestBadge& add(std::string_view type, double size = 150) {
    auto badge = rt::make<TestBadge>(std::string(type), size);
    run.bus().dispatchEventWith(
        NotificationType::ADD_BADGE_REQUEST, false,
        rt::Value::object({{"badgeType", type}, {"badgeInstance", rt::Value(badge)}}));
    return *badge;
  }

  rt::TestFolder folder;
  RunningGame run{folder.path(), "1_1"};
  rt::Ref<BadgeLayoutGroup> column = rt::make<BadgeLayoutGroup>();
};

std::string order(const rt::Container& column) {
  std::string names;
  for (int i = 0; i < column.childCount(); ++i) {
    const auto* badge = dynamic_cast<const TestBadge*>(column.childAt(i));
    names += badge ? badge->name() + " " : "? ";
  }
  return names;
}

TEST_F(Badges, StandInOneOrder) {
  GameConfig::CYCLING_BADGES_ENABLED = false;
  add(Column::SALE_BADGE);
  const TestBadge& first = add(Column::COLLECTION_EVENT_BADGE);
  add(Column::SEASON_PASS_BADGE);
  EXPECT_EQ(order(*column), "collectionEventBadge saleBadge seasonPassBadge ");
  run.play({"wait 0.1", "tap collectionEventBadge"});
  EXPECT_EQ(first.presses, 1);

  column->hideBadge(Column::SALE_BADGE);
  EXPECT_EQ(order(*column), "collectionEventBadge seasonPassBadge ");
  column->showBadge(Column::SALE_BADGE);
  add(Column::COLLECTION_EVENT_BADGE);
  EXPECT_EQ(order(*column), "collectionEventBadge saleBadge seasonPassBadge ") << "one of a kind";
  EXPECT_NE(column->getBadge(Column::COLLECTION_EVENT_BADGE), &first);

  add(Column::GRULOK_BADGE, 400);
  run.play({"wait 0.1"});
  EXPECT_LE(column->contentHeight() * column->scale(), run.engine->stage->stageHeight() - 370);
  run.bus().dispatchEventWith(NotificationType::REMOVE_BADGE_REQUEST, false,
                              rt::Value::object({{"badgeType", Column::GRULOK_BADGE}}));
  run.play({"wait 0.1"});
  EXPECT_EQ(column->scale(), 1);
}

struct CyclingBadges : Badges {
  CyclingBadges() {
    GameConfig::CYCLING_BADGES_ENABLED = true;
    ModelManager::instance()
        .getModel(ModelManager::BADGES_CONFIG)
        ->setObjects(
            rt::parseJson(R"({"cyclingBadges": ["streakBadge", "saleBadge", "moelBadge", "noAdsBadge"],
                                       "staticBadges": ["grulokBadge", "newBadge"], "animationTimeDelay": 5000})"));
    column->dispose();
    column = rt::make<BadgeLayoutGroup>();
    run.engine->stage->addChild(column);
    column->setPosition(10, 100);
    column->lockCurrentPosition();
  }
  // What can be seen of those that share one place.
  std::string inView() const {
    std::string names;
    for (const char* type : {"streakBadge", "saleBadge", "moelBadge", "noAdsBadge"}) {
      const BaseMapBadgeButton* badge = column->getBadge(type);
      if (badge && badge->isVisible() && badge->stage()) names += std::string(type) + " ";
    }
    return names;
  }
  bool isStripOpen() const { return VSPopUpManager::getCurrentPopUp() != nullptr; }
};

TEST_F(CyclingBadges, ShareOnePlaceAndOpenAsAStrip) {
  TestBadge& streak = add(Column::STREAK_EVENT_BADGE);
  TestBadge& fixed = add(Column::GRULOK_BADGE);
  run.play({"wait 0.1", "tap streakBadge", "wait 1"});
  EXPECT_EQ(streak.presses, 1) << "alone it needs no strip";
  EXPECT_FALSE(isStripOpen());

  TestBadge& sale = add(Column::SALE_BADGE);
  EXPECT_EQ(inView(), "streakBadge ");
  run.play({"wait 6"});
  EXPECT_EQ(inView(), "saleBadge ") << "its turn";
  column->showBadgeFirst(Column::STREAK_EVENT_BADGE);
  run.play({"wait 1"});
  EXPECT_EQ(inView(), "streakBadge ");

  run.play({"tap streakBadge", "wait 0.5"});
  EXPECT_EQ(streak.presses, 1) << "it only opens the strip";
  ASSERT_TRUE(isStripOpen());
  EXPECT_EQ(inView(), "streakBadge saleBadge ");
  run.play({"tap saleBadge", "wait 1"});
  EXPECT_EQ(sale.presses, 1);
  EXPECT_FALSE(isStripOpen());
  EXPECT_EQ(inView(), "streakBadge ");

  for (const char* end : {"key BACK", "tap 320 900", "tap grulokBadge"}) {
    run.play({"tap streakBadge", "wait 0.5"});
    ASSERT_TRUE(isStripOpen()) << end;
    run.play({end, "wait 1"});
    EXPECT_FALSE(isStripOpen()) << end;
    EXPECT_EQ(inView(), "streakBadge ") << end;
  }
  EXPECT_EQ(fixed.presses, 1);
}

TEST_F(CyclingBadges, AreNamedIfEitherOrderLacksThem) {
  const rt::Complaints complaints;
  add(Column::SALE_BADGE);
  EXPECT_EQ(complaints, "");
  for (const std::string_view type : {Column::PIGGY_BANK_BADGE, Column::Type("newBadge")}) {
    add(type);
    EXPECT_NE(complaints.find(type), std::string::npos) << type;
  }
}

TEST_F(CyclingBadges, TheStripStaysAwayFromWhatASecondFingerHasOpened) {
  add(Column::STREAK_EVENT_BADGE);
  add(Column::SALE_BADGE);
  run.play({"wait 0.1", "tap streakBadge"});
  const auto popup = rt::make<BaseGamePopup>();
  popup->displayPopUp();
  run.play({"wait 1"});
  EXPECT_EQ(VSPopUpManager::getCurrentPopUp(), popup.get());
  EXPECT_EQ(inView(), "streakBadge ");
  popup->closePopUp();
  run.play({"wait 1", "tap streakBadge", "wait 0.5"});
  EXPECT_EQ(inView(), "streakBadge saleBadge ");
}

TEST_F(CyclingBadges, ComeAndGoWhileTheStripIsOpen) {
  for (const BadgeLayoutGroup::Type type :
       {Column::STREAK_EVENT_BADGE, Column::SALE_BADGE, Column::MOEL_BADGE})
    add(type);
  run.play({"wait 0.1", "send tutorialShowBadge", "wait 0.5"});
  const TestBadge& last = add(Column::NO_ADS_BADGE);
  run.play({"tap _nextButton", "wait 0.5", "tap noAdsBadge", "wait 1"});
  EXPECT_EQ(last.presses, 1);

  run.play({"send tutorialShowBadge", "wait 0.5"});
  for (const BadgeLayoutGroup::Type type :
       {Column::STREAK_EVENT_BADGE, Column::SALE_BADGE, Column::MOEL_BADGE})
    column->removeBadge(type);
  run.play({"wait 1"});
  EXPECT_FALSE(isStripOpen()) << "one alone needs no strip";
  EXPECT_EQ(inView(), "noAdsBadge ");
}

TEST_F(Badges, StepAsideAndComeBack) {
  add(Column::SALE_BADGE);
  run.play({"wait 0.1"});
  column->tweenOut();
  run.play({"wait 0.5"});
  EXPECT_LE(column->x() + column->width(), 0);
  column->tweenIn();
  run.play({"wait 0.5"});
  EXPECT_EQ(column->x(), 10);
}

}  // namespace
}  // namespace match
