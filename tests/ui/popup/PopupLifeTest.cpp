/*
 * Follows popups and banners from showing to their end, however that comes about. Popups,
 * callbacks and the bus all write into the fixture's `heard`, so one string shows both what
 * happened and in which order. Tests show a popup, let time pass with the driver, act, and compare
 * what take() returns. Shown popups also darken the game with an overlay on the stage, which must
 * neither flicker nor stay behind.
 */
#include "app/NotificationsManager.h"
#include "runtime/core/Log.h"
#include "runtime/stage/Quad.h"
#include "ui/UiFixture.h"
#include "ui/popup/BaseBannerSlider.h"
#include "ui/popup/TextSlider.h"

namespace match {
namespace {

// A plate with a button that wants to be pressed.
struct Plate : BaseGamePopup {
  // Keeps a reference to the fixture's string, so its own words fall in line with the events from
  // the bus.
  explicit Plate(std::string& heard) : heard(heard) {}

  void init(bool refresh) override {
    heard += refresh ? "again " : "init ";
    addChild(rt::make<rt::Quad>(400.0, 300.0));
    button = rt::make<rt::Button>();
    button->addChild(rt::make<rt::Quad>(100.0, 100.0));
    button->on("triggered", *this, [this](rt::Event&) {
      heard += "claimed ";
      closePopUp();
    });
    addChild(button);
    // Breaks halfway: the content is there already, but the base class hasn't had its init yet.
    if (isBroken) throw std::runtime_error("no such picture");
    BaseGamePopup::init(refresh);
  }
  void onExitCallback() override { heard += "exit "; }

  std::string& heard;
  bool isBroken = false;
  rt::Ref<rt::Button> button;
};

struct PopupLifeTest : UiFixture {
  BaseGamePopup::Callback say(const char* word) {
    return [this, word] { heard += std::string(word) + " "; };
  }
  rt::Ref<Plate> plate = rt::make<Plate>(heard);
};

TEST_F(PopupLifeTest, HasOneEndWhoeverClosesIt) {
  const std::string opens = "displayPopup pauseGame init beforePopupTween opened ";
  const rt::Point middle = {engine.stage->stageWidth() / 2, engine.stage->stageHeight() / 2};
  // The plate is 400 by 300 around the middle, and the button fills its top left corner. Its
  // centre is thus 200 - 50 = 150 to the left and 150 - 50 = 100 up.
  const rt::Point button = middle - rt::Point{150, 100};
  // An action given to closePopUp takes the place of "exit", and only the first close counts.
  // Whatever the way, the game resumes once and closePopup comes once for each popup shown.
  const struct {
    const char* what;
    std::function<void()> act;
    std::string heard;
  } cases[] = {
      {"by its button", [&] { driver.step(rt::join("tap ", button.x, " ", button.y)); },
       "claimed resumeGame exit closePopup "},
      {"with an action, twice",
       [&] {
         plate->closePopUp(say("action"), {}, say("closed"));
         plate->closePopUp(say("other"));
       },
       "resumeGame action closePopup closed "},
      {"taken off the screen while it closes",
       [&] {
         plate->closePopUp(say("action"), {}, say("closed"));
         // Takes the plate off in the middle of its motion; the action and the last callback must
         // still come.
         kit->popups->remove(*plate);
       },
       "resumeGame action closePopup closed "},
      {"at once", [&] { plate->closePopUp({}, BaseGamePopup::NoTween), heard += "| "; },
       "resumeGame exit closePopup | "},
      {"by the next level, which ends all motion",
       [&] {
         driver.step("send startGame");
         // With its motions killed the popup gets no end from them, and must still close
         // completely.
         engine.plain.killEverything();
       },
       "resumeGame exit closePopup "},
      {"under a finger",
       [&] {
         // Touches are given in pixels of the window, so the stage's coordinates are scaled first.
         const double scale = engine.stage->contentScale();
         engine.stage->touch(rt::TouchPhase::began, button * scale);
         // The popup closes between press and release, so the release must not claim anything.
         driver.step("send closePopups");
         engine.stage->touch(rt::TouchPhase::ended, button * scale);
       },
       "resumeGame exit closePopup "},
      {"by an action that shows another",
       [&] {
         plate->closePopUp([&] { rt::make<Plate>(heard)->displayPopUp(); },
                           BaseGamePopup::ShrinkAndDisappear);
         // Gives the second plate time to open before the map screen closes it. The one "exit"
         // heard is from that second plate.
         driver.wait(1);
         driver.step("send onGrulokMapScreen");
       },
       "resumeGame displayPopup pauseGame init beforePopupTween closePopup resumeGame exit closePopup "},
      {"after it was turned",
       [&] {
         driver.step("resize 768 1024");
         EXPECT_EQ(plate->bounds().centre(), (rt::Point{engine.stage->stageWidth() / 2, 480}));
         // Turned back so that the following steps find the old size; each turn calls init again,
         // hence two "again".
         driver.step("resize 640 960");
         plate->closePopUp();
       },
       "again again resumeGame exit closePopup "},
  };
  // There is no game here to pass on the stage's new size, so the test does it.
  engine.stage->on("resize", *bus, [](rt::Event& event) {
    NotificationsManager::instance().dispatchEventWith("resize", false, event.data());
  });
  const int below = engine.stage->childCount();
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    plate->withPriority().displayPopUp(say("opened"));
    // Shown a second time while already on screen: `opens` has each event once, so this call must
    // add nothing.
    plate->displayPopUp();
    driver.wait(1);
    EXPECT_TRUE(VSPopUpManager::isShowingPriorityPopup());
    EXPECT_EQ(VSPopUpManager::getCurrentPopUp(), plate.get());
    EXPECT_EQ(take(), opens);
    each.act();
    // The popup gives up its priority as soon as it begins to close, before the motion is over.
    EXPECT_FALSE(VSPopUpManager::isShowingPriorityPopup());
    driver.wait(1);
    EXPECT_EQ(take(), each.heard);
    EXPECT_EQ(engine.stage->childCount(), below) << "a popup or its overlay is still there";
  }
}

TEST_F(PopupLifeTest, KeepsTheDarkForTheNextOne) {
  plate->displayPopUp();
  driver.wait(1);
  // The action shows the same plate again while it is still closing.
  plate->closePopUp([&] { plate->displayPopUp(); });
  for (int frame = 0; frame < 40; ++frame) {
    driver.wait(rt::Engine::FRAME);
    double alpha = 0;
    for (int i = 0; i < engine.stage->childCount(); ++i) {
      // Quads lying directly on the stage are overlays; those of a plate are further down in its
      // tree.
      const auto* dark = dynamic_cast<rt::Quad*>(engine.stage->childAt(i));
      if (dark) alpha = std::max(alpha, dark->alpha());
    }
    // Checked in every frame, since a short flash of light between the two would be gone by the
    // end.
    ASSERT_NEAR(alpha, 0.8, 0.01) << frame;
  }
}

TEST_F(PopupLifeTest, LeavesItsDarkToTheOneThatHasCome) {
  plate->displayPopUp();
  driver.wait(1);
  const rt::Ref<Plate> next = rt::make<Plate>(heard);
  next->displayPopUp();
  plate->closePopUp();
  for (int frame = 0; frame < 60; ++frame) {
    driver.wait(rt::Engine::FRAME);
    // How much light gets through all overlays together. One at 0.8 leaves 0.2, but two at full
    // strength would leave 0.04, so the two must share the dark at each moment.
    double light = 1;
    for (int i = 0; i < engine.stage->childCount(); ++i)
      if (const auto* dark = dynamic_cast<rt::Quad*>(engine.stage->childAt(i))) light *= 1 - dark->alpha();
    ASSERT_NEAR(light, 0.2, 0.01) << frame;
  }
}

// The second tap of two was meant for what lay there before.
TEST_F(PopupLifeTest, HearsNothingBeforeItCanBeRead) {
  const std::string tap =
      rt::join("tap ", engine.stage->stageWidth() / 2 - 150, " ", engine.stage->stageHeight() / 2 - 100);
  // The second round shows the same plate again, which must be deaf at its start once more.
  for (int i = 0; i < 2; ++i) {
    plate->displayPopUp({}, BaseGamePopup::NoTween);
    take();
    // A tap after 0.3 seconds is ignored, and the same tap after 0.6 claims. Without a motion to
    // open it, the popup still needs this pause.
    driver.wait(0.3);
    driver.step(tap);
    EXPECT_EQ(take(), "");
    driver.wait(0.3);
    driver.step(tap);
    driver.wait(1);
    EXPECT_EQ(take(), "claimed resumeGame exit closePopup ");
  }
}

TEST_F(PopupLifeTest, ThatFailsLetsTheGameGoOn) {
  plate->isBroken = true;
  plate->displayPopUp(say("opened"));
  driver.wait(1);
  // No "opened" and no "exit", since it never got that far, but the game that was paused must be
  // resumed.
  EXPECT_EQ(take(), "displayPopup pauseGame init resumeGame closePopup ");
  EXPECT_EQ(VSPopUpManager::getCurrentPopUp(), nullptr);

  plate->isBroken = false;
  plate->displayPopUp();
  driver.wait(1);
  take();
  plate->isBroken = true;
  NotificationsManager::instance().dispatchEventWith("resize");
  // This time it was open when init failed, so "exit" is heard too. There is no wait: it closes at
  // once.
  EXPECT_EQ(take(), "again resumeGame exit closePopup ") << "its content is gone after a turn";
}

struct Banner : BaseBannerSlider {
  void init(bool refresh) override {
    const auto content = rt::make<rt::Container>(), main = rt::make<rt::Container>();
    content->addChild(rt::make<rt::Quad>(640.0, 200.0));
    main->addChild(rt::make<rt::Quad>(100.0, 100.0));
    main->setName("banner_main");
    main->setX(300);
    content->addChild(main);
    addChild(content);
    // Comes last, when banner_main is in place and can be found.
    BaseBannerSlider::init(refresh);
  }
};

TEST_F(PopupLifeTest, BannersGoByThemselves) {
  const auto banner = rt::make<Banner>();
  bus->on("startGameMusic", *bus, [this](rt::Event&) { heard += "music "; });
  const std::string opens = "displayPopup beforePopupTween ", ends = "closePopup ";
  banner->displayPopUp(say("gone"), BaseBannerSlider::TweenInFromLeft, {}, false);
  driver.wait(1.5);
  EXPECT_EQ(banner->find("banner_main")->x(), 300) << "its picture has followed";
  EXPECT_EQ(take(), opens);
  driver.wait(2);
  // Left alone, the banner has gone by itself after 3.5 seconds. The callback comes before
  // closePopup.
  EXPECT_EQ(take(), "music gone closePopup ");

  banner->displayPopUp(say("gone"), BaseBannerSlider::TweenInFromLeft, {}, false);
  driver.wait(1);
  driver.step("tap 320 480");
  driver.wait(0.5);
  // The tap cuts it short, and "music" isn't heard this time.
  EXPECT_EQ(take(), opens + "gone closePopup ") << "touched";

  const auto again = [&] {
    heard += "gone ";
    // Shows the banner again from within its own last callback, before its first closePopup has
    // gone out.
    banner->displayPopUp(say("again"), BaseGamePopup::NoTween, {}, false);
  };
  banner->displayPopUp(again, BaseGamePopup::NoTween, {}, false);
  driver.wait(2);
  // The end of the first showing comes after the new one has opened and must not close it. That
  // one ends later with its own callback, "again".
  EXPECT_EQ(take(), opens + "gone " + opens + "closePopup ") << "shown again by whoever waited for it";
  driver.wait(2);
  EXPECT_EQ(take(), "again closePopup ");

  plate->displayPopUp();
  // Shown while the plate is open, and it must not take its place as the current popup.
  rt::make<TextSlider>(nullptr, false)->displayPopUp(say("gone"), BaseGamePopup::NoTween, {}, false);
  driver.wait(0.5);
  EXPECT_EQ(VSPopUpManager::getCurrentPopUp(), plate.get()) << "words only pass by";
  take();
  driver.wait(1);
  EXPECT_EQ(take(), "gone closePopup ");
}

}  // namespace
}  // namespace match
