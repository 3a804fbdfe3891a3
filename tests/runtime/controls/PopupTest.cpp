/*
 * Checks how popups come and go on a layer above the stage, and that each opening ends exactly as
 * expected whoever ends it. The first part puts plain quads on the layer and reads the order of
 * the stage's children. The second opens and closes one message object whose callbacks write words
 * to the diary, so the order of its life can be compared as text. Motions run on the scene's
 * tweens and need frames to end, which is why a test waits before it reads.
 */
#include "runtime/controls/Popup.h"

#include <gtest/gtest.h>

#include "runtime/controls/Button.h"
#include "runtime/controls/Scene.h"
#include "runtime/core/Log.h"

using namespace rt;

namespace {

// The stage comes from the base `Scene` and is there before the layer that is made on it.
struct PopupTest : testing::Test, Scene {
  Ref<PopupLayer> layer = make<PopupLayer>(*stage);
};

Ref<Quad> quad(double width, double height, const char* name) {
  Ref<Quad> made = make<Quad>(width, height);
  made->setName(name);
  return made;
}

// The layer puts an overlay under a popup that asks for one, centres it if wanted and keeps both
// in shape when the stage changes. It also has to cope with popups that go without its help.
TEST_F(PopupTest, LieOnTheirOverlaysAboveTheStage) {
  stage->addChild(quad(640, 960, "screen"));
  const Ref<Quad> modal = quad(200, 100, "modal"), strip = quad(100, 100, "strip"),
                  dark = quad(80, 80, "dark");
  const auto onStage = [&] {
    std::string names;
    for (int i = 0; i < stage->childCount(); ++i) names += stage->childAt(i)->name() + " ";
    return names;
  };
  strip->setPosition(3, 4);
  layer->add(modal);
  // With both flags off, the strip gets no overlay and stays where it was put, at (3, 4).
  layer->add(strip, {false, false, {}});
  layer->add(dark, {true, true, [] { return quad(100, 100, ""); }});
  // Added a second time: it neither moves to the top nor gets another overlay.
  layer->add(modal);
  stage->addChild(quad(1, 1, "hint"));
  EXPECT_EQ(onStage(), "screen rt.Quadoverlay modal strip rt.Quadoverlay dark hint ");
  EXPECT_EQ(layer->popups(), (std::vector<Ref<DisplayObject>>{modal, strip, dark}));
  // In the middle of 640 x 960: (640 - 200) / 2 = 220 and (960 - 100) / 2 = 430. After the resize
  // below, the same sum gives 380 and 270.
  EXPECT_EQ(modal->bounds(), (Rect{220, 430, 200, 100}));
  EXPECT_EQ(strip->bounds(), (Rect{3, 4, 100, 100}));
  EXPECT_FALSE(layer->overlayOf(*strip));

  stage->resize(960, 640);
  EXPECT_EQ(layer->overlayOf(*modal)->bounds(), (Rect{0, 0, 960, 640}));
  EXPECT_EQ(modal->bounds(), (Rect{380, 270, 200, 100}));
  // The overlay was made 100 x 100, so a hit at (10, 600) shows that it was stretched over the
  // stage.
  EXPECT_EQ(stage->hitTest({10, 600}), layer->overlayOf(*dark)) << "nothing below can be touched";

  layer->remove(*dark);
  EXPECT_THROW(layer->remove(*dark), std::invalid_argument);
  // The layer lets go of what it removes but doesn't dispose of it; the object may be shown again.
  EXPECT_FALSE(dark->isDisposed());
  // Gone behind the layer's back: the overlay must not stay and block the game.
  modal->dispose();
  EXPECT_EQ(layer->top(), strip.get());
  frame();
  EXPECT_EQ(onStage(), "screen strip hint ");
  // No frame is needed here: the layer counts only the popups that are still on the stage.
  strip->removeFromParent();
  EXPECT_TRUE(layer->isEmpty());
}

// Pauses the game while it is open, as a game's popups do.
struct Message : Popup {
  explicit Message(std::string& diary) : diary(diary) {}
  std::string& diary;
  bool isBroken = false;
  Ref<Button> button;

  // Runs at each opening and makes its button anew, since the children of the last opening have
  // been thrown away by then.
  void build() override {
    diary += "build ";
    button = make<Button>();
    button->addChild(quad(100, 100, "face"));
    addChild(button);
    // Fails after a child has been added, so that a half-built popup has to be cleared away.
    if (isBroken) throw std::runtime_error("no such layout");
    button->on("triggered", *this, [this](Event&) { close(); });
  }
  // The game may only go on once the layer has let go of the popup; otherwise the diary gets the
  // words for "too early".
  void onLeave() override { diary += layer()->has(*this) ? "resume too early " : "resume "; }
  // The children have to be gone before the callback of the exit runs, as that may build the next
  // thing.
  void onExitCallback() override { diary += button->isDisposed() ? "exit " : "exit too early "; }
  void onClosed() override { diary += "closed "; }
};

struct MessageTest : PopupTest {
  // Refers to the diary's own text, so words from callbacks and from the message stand in one line
  // in their true order. It is declared before `message`, which is made from it.
  std::string& heard = diary.text;
  Ref<Message> message = make<Message>(heard);
  // A motion has to call `ended` when it is over; the popup waits for that. It leaves the message
  // at y = 100, and the tap in the test below relies on it.
  Popup::Motion slide = [this](Popup& popup, Popup::Call ended) -> Tween {
    return tweens.tween(popup, 0.25).to("y", 100).then(std::move(ended));
  };
  Popup::Call say(const char* word) {
    return [this, word] { heard += std::string(word) + " "; };
  }
  void wait(double seconds) {
    // Many short frames instead of a long one. 0.4 seconds are more than the 0.25 of the slide.
    for (double passed = 0; passed < seconds; passed += 0.05) frame(0.05);
  }
};

// Whatever closes the popup, leaving, the exit and the end each come once and in this order. A
// given action takes the place of `onExitCallback`, so "action" stands where "exit" would.
TEST_F(MessageTest, EndsOnceWhoeverClosesIt) {
  const struct {
    const char* what;
    std::function<void()> act;
    const char* heard;
  } cases[] = {
      {"closed twice",
       [&] {
         // The first call counts, with its callbacks. "other" must not be heard.
         message->close({slide, say("action"), say("done")}), message->close({{}, say("other"), {}});
       },
       "resume action closed done "},
      {"closed at once", [&] { message->close(), message->close(); }, "resume exit closed "},
      {"by its own button",
       [&] {
         tap({320, 150});
       },
       "resume exit closed "},
      {"closed again from within",
       [&] {
         message->close({slide, [&] { message->close(), say("action")(); }, {}});
       },
       "resume action closed "},
      {"its motion killed",
       [&] {
         // A killed tween ends no slide, but the popup must still finish closing, or it would stay
         // in the way for good.
         message->close({slide, {}, say("done")}), tweens.killEverything();
       },
       "resume exit closed done "},
      {"taken off the layer", [&] { layer->remove(*message); }, "resume exit closed "},
      {"a callback that fails",
       [&] {
         // The error of the action is kept from the steps after it: "closed" and "done" still
         // follow.
         message->close({{}, [] { throw std::runtime_error("oh"); }, say("done")});
       },
       "resume closed done "},
      {"opened again by its action",
       [&] {
         // The popup can be opened again from its own action. The new "build" is heard before the
         // "closed" of the first round, and that late step must not shut the popup that has just
         // opened.
         message->close({{}, [&] { message->open(*layer); }, {}});
         EXPECT_TRUE(message->isOpen());
         message->close();
       },
       "resume build closed resume exit closed "},
  };
  // One object, shown again and again.
  for (const auto& each : cases) {
    EXPECT_TRUE(message->open(*layer, {slide, say("opened")})) << each.what;
    // Opening what is already open is refused and builds nothing, as the single "build" below
    // shows.
    EXPECT_FALSE(message->open(*layer)) << each.what;
    wait(0.4);
    EXPECT_EQ(diary.take(), "build opened ") << each.what;
    each.act();
    wait(0.4);
    EXPECT_EQ(diary.take(), each.heard) << each.what;
    EXPECT_TRUE(layer->isEmpty() && !message->isOpen()) << each.what;
    EXPECT_EQ(message->childCount(), 0) << each.what;
  }
}

// Failure, closing in the middle of the opening and disposal each have to leave the stage free
// again. A popup that never got built has no exit, so only "closed" and "failed" follow "resume".
TEST_F(MessageTest, DoesNotBlockTheGameWhenItFails) {
  message->isBroken = true;
  EXPECT_FALSE(message->open(*layer, {slide, say("opened"), say("failed")}));
  EXPECT_EQ(diary.take(), "build resume closed failed ");
  EXPECT_EQ(stage->childCount(), 0);

  message->isBroken = false;
  message->open(*layer, {slide, say("opened")});
  // The slide in is still running. Its "opened" must no longer come.
  message->close({slide, {}, {}});
  wait(0.4);
  EXPECT_EQ(diary.take(), "build resume exit closed ") << "closed while it opens";

  message->open(*layer);
  // Disposal still lets the game resume but skips the exit and the end.
  message->dispose();
  EXPECT_EQ(diary.take(), "build resume ");
  EXPECT_EQ(stage->childCount(), 0);
}

}  // namespace
