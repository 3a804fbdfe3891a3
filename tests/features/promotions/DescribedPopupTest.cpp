// Popups that a record describes, on the stage of a game that has nothing to load.

#include <gtest/gtest.h>

#include "features/promotions/kit/PopupManager.h"
#include "features/promotions/popups/CachingPopupFactory.h"
#include "gs/GS.h"
#include "runtime/core/Json.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

using popup::PopupManager;
using rt::Value;

// A piece of JSON for splicing into larger ones: the buttons below take it as the "text" of their
// "alt", so whoever splices it adds "}}" to close both "alt" and the button.
constexpr const char* WORDS = R"({"text": "Go", "width": 90, "height": 30, "format": {"font": "BM-JUA"}})";

// The assets are JSON objects separated by commas. An empty text would leave a comma before the
// closing bracket, so there has to be at least one.
Value pageWith(const std::string& assets) {
  return rt::parseJson(R"({"assets": [{"type": "cake"}, )" + assets + "]}");
}

// The members are made in the order they stand in and go in reverse: the game needs the folder's
// path from its start, and the popup is let go while the game still runs.
struct Described : testing::Test {
  rt::Container& front() const { return run.engine->stage->front(); }
  // "ok" or "failed", as often as it comes.
  std::string render(const Value& description, int timeout = 2000) {
    // Only the start of the next render() empties it. The callbacks write to the fixture, not to
    // locals, so an answer that comes after this has returned is still added and can be seen by a
    // test that waits.
    told.clear();
    PopupManager::render(
        description,
        [this](const rt::Ref<popup::Popup>& made) {
          told += "ok";
          // A render that fails leaves the popup of an earlier one here.
          shown = made;
        },
        [this] { told += "failed"; }, timeout);
    return told;
  }

  rt::TestFolder folder;
  RunningGame run{folder.path()};
  std::string told;
  rt::Ref<popup::Popup> shown;
};

// Assets without a known type, or without any type, don't stop a popup, while a button or text
// with nothing to show does.
TEST_F(Described, PopupsSucceedOrFailOnce) {
  EXPECT_EQ(render(rt::parseJson(R"({"assets": [{"type": "cake"}, {}]})")), "ok")
      << "nobody waits for a cake";
  // This button has no picture and is still made, since its "alt" has words to stand in.
  EXPECT_EQ(render(pageWith(R"({"type": "button", "width": 90, "height": 30, "alt": {"text": )" +
                            std::string(WORDS) + "}}")),
            "ok");
  // Each entry is a whole list of assets for pageWith(), so the first one gives a page with two
  // images that have no address.
  for (const char* broken : {R"({"type": "image"}, {"type": "image"})", R"({"type": "button"})",
                             R"({"type": "text"})", R"({"type": "image", "url": "/etc/hostname"})"}) {
    EXPECT_EQ(render(pageWith(broken)), "failed") << broken;
    // The game runs on well after the answer. A second callback would make the text "failedfailed"
    // or "failedok".
    run.play({"wait 3"});
    EXPECT_EQ(told, "failed") << broken;
  }
  // A description without assets isn't reported through the callback for failure; it throws at
  // once.
  EXPECT_THROW(PopupManager::render(Value::object(), {}, [] {}), std::invalid_argument);
}

// The count is in the description, and goes on there while nobody looks.
TEST_F(Described, CountdownsGoOnWhileNobodyLooks) {
  const Value page = pageWith(R"({"type": "timer", "time": 100, "width": 90, "height": 30, "shared": {}})");
  ASSERT_EQ(render(page), "ok");
  int ends = 0;
  // A count of the endings, not a flag, since the end is told again whenever the popup is shown
  // after it.
  shown->on(popup::TimerEvent::COMPLETE, *shown, [&](rt::Event&) { ++ends; });
  run.play({"wait 5"});
  EXPECT_EQ(shown->getTimeLeft(), 100) << "it begins when it's seen";
  front().addChild(shown);
  run.play({"wait 2.5"});
  // After 2.5 of 100 seconds, 97.5 are left and 97 is expected: the count is told in whole
  // seconds.
  const int left = *shown->getTimeLeft();
  EXPECT_EQ(left, 97);
  shown->removeFromParent();
  run.play({"wait 30"});
  // About 67 should be left. Either reading may be cut by a part of a second, so one second of
  // difference is allowed.
  EXPECT_NEAR(*shown->getTimeLeft(), left - 30, 1);
  front().addChild(shown);
  // 80 seconds are more than the 67 or so that are left, so the count ends while the popup is on
  // the stage.
  run.play({"wait 80"});
  EXPECT_EQ(ends, 1);
  shown->removeFromParent();
  // No time passes between this and the check, so the end has to be told from within addChild().
  front().addChild(shown);
  EXPECT_EQ(ends, 2) << "each time that it's seen";
  shown->removeFromParent(true);
}

// Three pages are turned both ways past their ends, and what is heard tells which page was in
// front.
TEST_F(Described, PagesTurnInACircle) {
  const std::string arrow = R"({"width": 90, "height": 30, "alt": {"text": )" + std::string(WORDS) + "}}";
  const std::string button =
      R"({"type": "button", "id": "buy", "x": 5, "width": 90, "height": 30, "alt": {"text": )" +
      std::string(WORDS) + "}}";
  // Pages "a" and "b" have the same button, so its id alone can't tell them apart. Page "c" has a
  // timer with no time left, which reports as soon as the page is seen.
  const Value description = rt::parseJson(
      R"({"width": 600, "height": 500, "carousel": {"bgImg": "generic_popup_bg_small", "close": )" + arrow +
      R"(, "leftArrow": )" + arrow + R"(, "rightArrow": )" + arrow +
      R"(, "pageCount": {"width": 200, "height": 40}, "popup": {"y": 100, "width": 400, "height": 300}},
          "events": [{"name": "a", "popup": {"assets": [)" +
      button + R"(]}},
                     {"name": "b", "popup": {"assets": [)" +
      button + R"(]}},
                     {"name": "c", "popup": {"assets": [{"type": "timer", "time": 0}]}}]})");
  rt::Ref<popup::Carousel> carousel;
  // The callback writes to a local and the next line reads it, so the carousel has to be made
  // before this call returns.
  PopupManager::renderCarousel(
      description, [&](const auto& made) { carousel = made; }, [] {});
  ASSERT_TRUE(carousel);
  std::string heard;
  // Both kinds of event go into one text, so their order among each other is checked too.
  for (const std::string_view what : {popup::CarouselEvent::CLICK, popup::CarouselEvent::TIMER_COMPLETE})
    carousel->on(what, *carousel, [&](rt::Event& event) {
      heard += rt::join(event.data()["id"].text(), '/', event.data()["event"]["name"].text(), ' ');
    });
  front().addChild(carousel);
  // The name may belong to a button or to a container with the button as its first child. Anything
  // found that isn't a button is taken for a container without a check. The event is sent straight
  // to the button, so it doesn't matter where that lies on the screen.
  const auto press = [&](const char* name) {
    for (rt::DisplayObject* each : carousel->findAll(name)) {
      auto* button = dynamic_cast<rt::Button*>(each);
      if (!button) button = dynamic_cast<rt::Button*>(static_cast<rt::Container*>(each)->childAt(0));
      if (button) return button->dispatchEventWith("triggered");
    }
    ADD_FAILURE() << "no " << name;
  };
  // From "a" the first two turns lead to "b" and "c", and the third back to "a". The left arrow
  // then goes from "a" to "c", whose timer reports again. A timer has no id, hence "/c", and
  // closing belongs to no page, hence "close/".
  press("buy");
  press("rightArrow");
  press("buy");
  press("rightArrow");
  press("rightArrow");
  press("buy");
  press("leftArrow");
  press("close");
  EXPECT_EQ(heard, "buy/a buy/b /c buy/a /c close/ ");
  carousel->removeFromParent(true);
}

// Has every file at once: two frames of 200 by 100 points.
struct Movies : promotions::BasePopupFactory {
  Movies() : BasePopupFactory(gs::GS::api().service<gs::SystemServices>()) {}
  // Content and status are set together, before this returns, so build() can follow at once
  // without any request.
  void updateFileCache(const Files& files) override {
    for (const std::string& url : files) {
      _fileCache[url] = promotions::Content::read(url, "frames 2 1\n" + rt::Bitmap(200, 200).png());
      set(url, Status::ok);
    }
  }
};

// Closed, a picture hears taps on the strip along its lower edge alone.
TEST_F(Described, PicturesCanBePressed) {
  // The open picture reaches from y 200 to 300. Closed, it hears only the lowest 20 points, from
  // 280 to 300, so the tap at 230 misses the strip and the one at 290 hits it.
  const std::string picture = "tap 200 230", strip = "tap 200 290";
  const auto movies = rt::make<Movies>();
  // "opens" is spliced into the description and so brings its own comma at the end. "clicks" has
  // one "sale " for each tap that is passed on.
  struct {
    const char* opens;
    std::vector<std::string> steps;
    const char* clicks;
  } rows[] = {
      {"", {picture, strip}, "sale sale "},
      {R"("activateType": "click",)", {picture, strip, picture}, "sale "},
      {R"("activateType": "time", "activateTime": 2000,)", {picture, strip, "wait 2", picture}, "sale sale "},
      {R"("deactivateTime": 1000,)", {picture, "wait 1", picture, strip}, "sale sale "},
      {R"("activateType": "click", "deactivateTime": 1000,)",
       {strip, picture, "wait 1", picture, strip},
       "sale "},
  };
  // With "click" the tap on the strip only opens the picture and isn't passed on. With "time" the
  // picture opens by itself after two seconds, and a tap on the strip before that counts. In the
  // last row only the second tap counts: the first opens, the third misses and the fourth opens
  // again.
  for (const auto& [opens, steps, clicks] : rows) {
    const Value event = Value::object(
        {{"popup",
          rt::parseJson(rt::join(R"({"type": "interactive", "url": "a.frames", "id": "sale",)", opens,
                                 R"("x": 100, "y": 200, "activeHeight": 100, "inactiveWidth": 200,
                                             "inactiveHeight": 20})"))}});
    // The files have to be in the cache before build() asks for them.
    movies->updateFileCache(movies->getFilesForEvent(event));
    const auto made = movies->build(event);
    std::string heard;
    made->on(promotions::PopupEvent::BUTTON_CLICK, *made,
             [&](rt::Event& click) { heard += click.data()["id"].text() + ' '; });
    front().addChild(dynamic_cast<rt::DisplayObject*>(made->displayObject().get()));
    for (const std::string& step : steps) run.play({step});
    EXPECT_EQ(heard, clicks) << opens;
    made->dispose();
  }
}

}  // namespace
}  // namespace match
