/*
 * Drives the store that keeps a browser player's entries on a server, with the test answering in
 * the server's place. Changes gather for about half a second and leave as one "rsc" request with
 * the version last agreed on and a list of names and values. They stay pending until a good answer
 * brings a version, and meanwhile no second request goes out. The tests therefore alternate
 * between sentIn(), which lets time pass and shows the latest request, and answer().
 */
#include "gs/persist/RemoteStore.h"

#include <gtest/gtest.h>

#include "gs/Library.h"
#include "gs/core/GSEvent.h"
#include "runtime/system/Compression.h"
#include "support/Complaints.h"

using namespace gs;
using rt::Value;

namespace {

// A game in a browser whose server is the test.
struct InPage : Library {
  InPage() : Library(R"({"platform": "web", "socialId": "fb1"})") {
    pass();
    // The first answer sets the scene for the tests: version 3 and one entry, "old". The loop
    // below then accepts what the library sends by itself, without raising the version.
    answer(R"({"s": true, "p": {"a": 7, "v": 3, "d": {"old": 1}}})");
    // The library's own things come first.
    for (size_t answered = 1, i = 0; i < 20; ++i, pass(1))
      if (backend().sent.size() > answered) answer(R"({"s": true, "v": 3})"), ++answered;
  }
  Store& store() { return get<Store>(); }
  // What it sends within so many seconds, "" for nothing.
  std::string sentIn(double seconds) {
    // The request is recognized by the growth of the list. If several went out in this time, just
    // the last one is shown, as name, version and changes: rsc 3 [["coins",5]].
    const size_t before = backend().sent.size();
    pass(seconds);
    pass(0);
    if (backend().sent.size() == before) return "";
    const BackendRequest& request = backend().sent.back();
    return request.name + ' ' + rt::writeJson(request.params["v"]) + ' ' + rt::writeJson(request.params["d"]);
  }
  void answer(const char* record) {
    backend().answer(record);
    pass(0);
  }
};

TEST(RemoteStore, SendsEachChangeUntilTheServerHasIt) {
  InPage game;
  EXPECT_EQ(game.store().getValue("old"), 1);
  int saved = 0;
  const auto count = [&](bool written) { saved += written; };
  game.store().setValue("coins", 5, count);
  EXPECT_EQ(game.sentIn(0.1), "");
  game.store().setValue("lives", 2, count);
  RemoteStore::whenSafe([&] { ++saved; });
  // 0.6 s after the first change both go out together, although 0.1 s had not been enough.
  EXPECT_EQ(game.sentIn(0.5), R"(rsc 3 [["coins",5],["lives",2]])");
  game.store().setValue("coins", 6, count);
  EXPECT_EQ(game.sentIn(9), "") << "one at a time";
  game.answer(R"({"_networkResult": 2, "_error": "lost"})");
  EXPECT_EQ(saved, 0);
  game.store().setValue("old", nullptr);
  // The failed request is merged with what came since: coins goes out once, with the newer 6,
  // lives is repeated, and null tells the server to remove "old". The version is still 3, as
  // nothing was accepted.
  EXPECT_EQ(game.sentIn(0.6), R"(rsc 3 [["old",null],["coins",6],["lives",2]])");
  game.store().setValue("coins", 7);
  game.answer(R"({"s": true, "v": 4, "d": [["gift", 1]]})");
  // Three callbacks, for coins 5, lives 2 and coins 6, and the one given to whenSafe(). The 7 was
  // set while the request was on its way, so it isn't covered by this answer and follows alone.
  EXPECT_EQ(saved, 4);
  EXPECT_EQ(game.store().getValue("gift"), 1);
  EXPECT_EQ(game.sentIn(0.6), R"(rsc 4 [["coins",7]])");
  // Success without a version is taken as a demand for the whole state, so the next request holds
  // unchanged entries such as gift, too.
  game.answer(R"({"s": true})");
  EXPECT_NE(game.sentIn(0.6).find(R"("coins":7,"gift":1,)"), std::string::npos) << "it wants to have all";
  game.answer(R"({"s": true, "v": 5})");
  EXPECT_EQ(game.sentIn(0.6), "rsc 5 null") << "confirmed";
  game.answer(R"({"s": true, "v": 5})");
  EXPECT_EQ(game.sentIn(60), "");
  // With nothing pending there is no request to wait for, yet the callback must still come.
  RemoteStore::whenSafe([&] { ++saved; });
  game.sentIn(0.6);
  EXPECT_EQ(saved, 5);
}

TEST(RemoteStore, NothingIsLostByAnAnswerThatMakesNoSense) {
  InPage game;
  bool isSaved = false;
  game.store().setValue("coins", 5, [&](bool written) { isSaved = written; });
  EXPECT_EQ(game.sentIn(0.6), R"(rsc 3 [["coins",5]])");
  {
    rt::Complaints complaints;
    // The huge list index makes the answer unusable, and it must be refused as a whole: the next
    // request still says version 3 and coins 5, so neither the 4 nor the 0 before the bad entry
    // was taken.
    game.answer(R"({"s": true, "v": 4, "d": [["coins", 0], ["list[2000000000]", 1]]})");
  }
  EXPECT_FALSE(isSaved);
  game.store().setValue("lives", 2);
  EXPECT_EQ(game.sentIn(0.6), R"(rsc 3 [["coins",5],["lives",2]])");
  game.answer(R"({"s": true, "v": 4})");
  EXPECT_TRUE(isSaved);
}

TEST(RemoteStore, TellsWhoWaitsHoweverLateAndWhenANewerWindowSaves) {
  InPage game;
  int saved = 0, lost = 0;
  game.store().on(GSEvent::STORE_TAKEN_OVER, game.store(), [&](rt::Event&) { ++lost; });
  game.store().setValue("coins", 5);
  RemoteStore::whenSafe([&] { ++saved; });
  EXPECT_EQ(game.sentIn(0.6), R"(rsc 3 [["coins",5]])");
  game.answer(R"({"_networkResult": 2, "_error": "lost"})");
  EXPECT_EQ(game.sentIn(5), R"(rsc 3 [["coins",5]])") << "without another change";
  game.answer(R"({"s": true, "v": 4})");
  EXPECT_EQ(saved, 1);
  EXPECT_EQ(game.sentIn(0.6), "rsc 4 null");
  game.answer(R"({"s": true, "v": 4})");
  game.store().setValue("coins", 6);
  RemoteStore::whenSafe([&] { ++saved; });
  game.sentIn(0.6);
  game.answer(rt::join("{\"_error\": \"", RemoteStore::TAKEN_OVER, "\"}").c_str());
  // Once another window has taken over, this store falls silent for good: no retry, and whoever
  // waits in whenSafe() isn't told that it is saved, so the count stays at 1.
  EXPECT_EQ(game.sentIn(60), "");
  EXPECT_EQ(saved, 1);
  EXPECT_EQ(lost, 1);
}

// Which may be away for hours, and isn't asked all the time then.
TEST(RemoteStore, ComesBackToTheServerByItself) {
  InPage game;
  std::string told;
  for (const auto event : {GSEvent::STORAGE_FAILURE, GSEvent::STORAGE_AVAILABLE})
    game.store().on(event, game.store(), [&](rt::Event& heard) { told = heard.type(); });
  game.store().setValue("coins", 5);
  EXPECT_NE(game.sentIn(0.6), "");
  game.answer(R"({"_networkResult": 2, "_error": "lost"})");
  EXPECT_EQ(game.sentIn(5), R"(rsc 3 [["coins",5]])");
  EXPECT_EQ(told, "") << "that was but a hiccup";
  // Points at the retry just sent, which has no answer yet, so that passAnHour() begins with it.
  size_t answered = game.backend().sent.size() - 1;
  const auto passAnHour = [&](const char* record) {
    int requests = 0;
    for (int second = 0; second < 3600; ++second, game.pass(1)) {
      for (; answered < game.backend().sent.size(); ++answered) {
        // A copy, since the answer may make the library send again and so change the list while it
        // is being walked.
        const BackendRequest request = game.backend().sent[answered];
        requests += request.name == "rsc";
        game.backend().delegate()->onResponse(request.id, rt::parseJson(record));
      }
    }
    return requests;
  };
  const int requests = passAnHour(R"({"_networkResult": 2, "_error": "away"})");
  EXPECT_EQ(told, GSEvent::STORAGE_FAILURE);
  // More than 40 and fewer than 120 tries in 3600 s mean one every 30 to 90 s on average.
  EXPECT_GT(requests, 40);
  EXPECT_LT(requests, 120);
  // The first accepted request leaves nothing pending, so the rest of the hour is quiet.
  EXPECT_EQ(passAnHour(R"({"s": true, "v": 3})"), 1);
  EXPECT_EQ(told, GSEvent::STORAGE_AVAILABLE);
}

TEST(RemoteStore, LongNamesAreShortAndDiffer) {
  std::map<std::string, std::string> known;
  std::string first, second;
  // Looks for two names whose MD5 sums share the first four hex digits. There are 16^4 = 65536
  // such beginnings, so the search ends after 65537 names at the latest, usually far sooner.
  for (int i = 0; second.empty(); ++i) {
    const std::string name = "com.velloran.Thing" + std::to_string(i);
    const auto [found, isNew] = known.emplace(rt::md5(name).substr(0, 4), name);
    if (!isNew) first = found->second, second = name;
  }
  InPage game;
  game.store().setValue(first, "one");
  game.store().setValue(second, "two");
  EXPECT_EQ(game.store().getValue(first), "one");
  EXPECT_EQ(game.store().getValue(second), "two");
  EXPECT_EQ(game.store().getValue("com.velloran.None"), nullptr);
  // "k" maps each long name to its short one. The first gets four digits; the second finds them
  // taken and gets five.
  EXPECT_EQ(game.store().getValue("k")[first], rt::md5(first).substr(0, 4));
  EXPECT_EQ(game.store().getValue("k")[second].text().size(), 5u);
}

}  // namespace
