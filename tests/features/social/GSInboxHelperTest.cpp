// Letters to friends, on a road that loses some, and some of the answers.

#include "features/social/GSInboxHelper.h"

#include "features/profile/PlayerFixture.h"

namespace match {
namespace {

// Plays the road between the game and the server. "open" delivers and confirms, "lost" does
// neither, "answer lost" delivers but reports failure, and "silent" delivers and leaves the
// callback in `late`. `ids` stays in the fixture across restarts, so a letter sent twice is
// counted once.
struct Letters : PlayerFixture {
  Letters() { open(); }
  void open() {
    mail = rt::make<GSInboxHelper>(
        GSInboxHelper::Services{timers, [this] { return me; },
                                [this](const rt::Value& letter, const std::function<void(bool)>& done) {
                                  // As the server does, which knows a repeat by its id.
                                  if (road != "lost" && ids.insert(letter["id"].text()).second)
                                    arrived += letter["to"].text() + ' ';
                                  ++posts;
                                  if (road == "silent")
                                    late = done;
                                  else
                                    done(road == "open");
                                }});
    mail->keepIn(gs::GS::api().persistence());
    mail->sendWaiting();
  }
  // Saves before the helper is let go, so the waiting letters are there for the new one that
  // `open` makes.
  void startAgain() {
    gs::GS::api().persistence().saveNow();
    mail = nullptr;
    stop();
    start();
    open();
  }
  void write(const char* to) const { mail->send(to, "life", "A life!", rt::Value::object()); }

  rt::Ref<GSInboxHelper> mail;
  std::string me = "ana", road = "open", arrived;
  std::set<std::string> ids;
  std::function<void(bool)> late;
  int posts = 0;
};

TEST_F(Letters, ArriveOnceWhateverGetsLost) {
  write("ben");
  EXPECT_EQ(arrived, "ben ");
  for (const char* trouble : {"lost", "answer lost", "silent"}) {
    SCOPED_TRACE(trouble);
    arrived.clear();
    road = trouble;
    for (const char* friendId : {"cleo", "dot"}) write(friendId);
    road = "open";
    // On the silent road the helper is still waiting, so the failure is handed in by hand before
    // it can try again.
    if (late) std::exchange(late, {})(false);
    pass(19);
    // After a failure the second letter waits too: 19 seconds on, the two haven't both come, at 21
    // they have. The size 9 is that of "cleo dot " in either order and without repeats.
    EXPECT_NE(arrived, "cleo dot ");
    pass(2);
    EXPECT_EQ(arrived.size(), 9) << arrived;
  }
  posts = 0;
  pass(10000);
  EXPECT_EQ(posts, 0) << "nothing is left to send";
}

// Ben's letter has arrived unconfirmed and Cleo's hasn't. Both are kept under Ana's name, so
// nothing goes out while Eve plays, and Ben's repeat is not counted again.
TEST_F(Letters, OutlastTheGameAndWaitForWhoWroteThem) {
  road = "answer lost";
  write("ben");
  road = "lost";
  write("cleo");
  me = "eve";
  road = "open";
  startAgain();
  pass(1000);
  EXPECT_EQ(arrived, "ben ") << "the other one would come from somebody else";
  me = "ana";
  startAgain();
  EXPECT_EQ(arrived, "ben cleo ");
}

TEST_F(Letters, AskLessAndLessOftenWhileNobodyAnswers) {
  road = "lost";
  write("ben");
  // An hour in steps of one second. Trying every 20 seconds would make 180 posts; fewer than 20
  // shows that the pauses grow.
  for (int i = 0; i < 3600; ++i) pass(1);
  EXPECT_GT(posts, 10);
  EXPECT_LT(posts, 20);
  road = "open";
  // Tries at once instead of sitting out the long pause reached by then.
  mail->sendWaiting();
  EXPECT_EQ(arrived, "ben ");
}

}  // namespace
}  // namespace match
