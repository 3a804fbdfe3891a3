// Faces come from addresses that other players' devices have sent.

#include <atomic>

#include "features/social/SocialMugshotFetcher.h"
#include "support/LocalServer.h"
#include "ui/UiFixture.h"

namespace match {
namespace {

// The tests ask a SocialMugshotFetcher for pictures from a local server, which picks its answer by
// a word in the path and counts its requests in `loads`. For each answer the callback in fetch()
// adds "face " or "nobody " to `seen`. await() lets the network and the game's frames run until
// something stands there, then returns and empties it. Comparing `loads` with the number of
// questions tells whether a picture was kept or loaded again.
struct MugshotTest : UiFixture {
  MugshotTest() { assets->addTexture("generic_mugshot", nobody); }
  // "face" or "nobody", for each that has asked.
  void fetch(const std::string& address) {
    fetcher->fetchMugshot(address, [this, address](const rt::Value& picture, std::string_view asked) {
      EXPECT_EQ(asked, address);
      const auto* texture = picture.instance<rt::Texture>();
      ASSERT_TRUE(texture);
      EXPECT_EQ(texture->width(), 60) << "as wide as all others";
      EXPECT_EQ(texture->height(), 60);
      seen += texture == nobody.get() ? "nobody " : "face ";
    });
  }
  std::string await() {
    // An answer given inside fetch() ends the loop before its first round. An answer that never
    // comes ends it after 200 rounds with an empty string, so the test fails instead of hanging.
    for (int i = 0; i < 200 && seen.empty(); ++i) {
      engine.system.http.wait(0.01);
      engine.frame(0.01);
    }
    return std::exchange(seen, {});
  }

  GameQuestions questions;
  // Atomic, so the server's handler may count from another thread while the test reads.
  std::atomic<int> loads = 0;
  rt::LocalServer server{[this](const std::string& request) {
    ++loads;
    const auto asks = [&](const char* path) { return request.find(path) != std::string::npos; };
    if (asks("moved")) return rt::LocalServer::answer(302, "", "Location: /round\r\n");
    if (asks("circle")) return rt::LocalServer::answer(302, "", "Location: /circle\r\n");
    if (asks("round")) return rt::LocalServer::answer(200, rt::Bitmap(50, 80).png());
    if (asks("huge")) return rt::LocalServer::answer(200, rt::Bitmap(1100, 2).png());
    if (asks("words")) return rt::LocalServer::answer(200, "no picture");
    return rt::LocalServer::answer(404, "");
  }};
  // It has the size that fetch() demands of each picture, so only comparing the pointers tells it
  // from a face.
  rt::Ref<rt::Texture> nobody = rt::Texture::fromColor(60, 60, 0);
  rt::Ref<SocialMugshotFetcher> fetcher = rt::make<SocialMugshotFetcher>(SocialMugshotFetcher::Services{
      engine.timers, engine.system.http, engine.system.content, *assets, questions});
  std::string seen;
};

TEST_F(MugshotTest, WhateverTheAddressSomethingIsShown) {
  const struct {
    std::string address;
    const char* picture;
    // How often the server is asked by two questions, one after the other.
    int loads;
  } cases[] = {
      {server.url("/round"), "face ", 1},          {server.url("/moved"), "face ", 2},
      {server.url("/huge"), "nobody ", 1},         {server.url("/words"), "nobody ", 1},
      {server.url("/missing"), "nobody ", 2},      {server.url("/circle"), "nobody ", 12},
      {"spritesheets/friend_gus.png", "face ", 0}, {"spritesheets/../../secret.png", "nobody ", 0},
      {"file:///etc/passwd", "nobody ", 0},        {"", "nobody ", 0},
  };
  for (const auto& c : cases) {
    loads = 0;
    for (int i = 0; i < 2; ++i) {
      fetch(c.address);
      EXPECT_EQ(await(), c.picture) << c.address;
    }
    EXPECT_EQ(loads, c.loads) << c.address;
  }
}

// A network that gives its pictures new addresses each time would fill the memory.
TEST_F(MugshotTest, OldFacesGo) {
  for (const char* address : {"/round?1", "/round?2"}) {
    fetch(server.url(address));
    await();
  }
  // Two loads so far. The second face is kept and answers inside fetch(); the first has to be
  // loaded again, which makes 3.
  fetcher->keepOnly({server.url("/round?2")});
  for (const char* address : {"/round?1", "/round?2"}) fetch(server.url(address));
  EXPECT_EQ(seen, "face ") << "the other one comes again";
  seen.clear();
  EXPECT_EQ(await(), "face ");
  EXPECT_EQ(loads, 3);
}

TEST_F(MugshotTest, ManyAskAndOneLoadAnswers) {
  // await() stops after the round in which the first answer comes, so the three must be answered
  // together.
  for (int i = 0; i < 3; ++i) fetch(server.url("/round"));
  EXPECT_EQ(await(), "face face face ");
  fetch(server.url("/round"));
  EXPECT_EQ(seen, "face ") << "before the call returns";
  EXPECT_EQ(loads, 1);
}

}  // namespace
}  // namespace match
