// What the game does with a phone around it, from the record of one.

#include <fstream>

#include "features/phone/PhoneServices.h"
#include "gs/GS.h"
#include "gs/services/PromotionServices.h"
#include "runtime/core/Json.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// A test may call start() several times. The game's folder stays the same, so a later start is the
// same player coming back, perhaps with another record of the phone.
struct Phone : testing::Test {
  void start(const char* record, const char* level = "", bool tracksInstalls = true) {
    // The old game has to be gone first. Otherwise it would still live while make_unique builds
    // the next one, and both would work on the same folder.
    run = nullptr;
    // The stream is a temporary and closes at the end of this statement, so the record is complete
    // before the game reads it.
    std::ofstream(desk / "record.json") << record;
    BuildConfig build = RunningGame::UNTAUGHT;
    build.INSTALL_TRACKING_ENABLE = tracksInstalls;
    run = std::make_unique<RunningGame>(folder.path(), level, 7, "", build, desk / "record.json");
  }
  // The names of what a service of the phone was asked for.
  std::string heard(const char* service) const {
    std::string all;
    const rt::Value books = rt::AppFolder(folder.path()).readJson("phone.json");
    for (const rt::Value& call : books[service].items()) all += call[0].text() + ' ';
    return all;
  }

  // Members go in reverse order: the game ends before its folders are removed.
  rt::TestFolder folder, desk;
  std::unique_ptr<RunningGame> run;
};

TEST_F(Phone, AsksOnceWhetherAdsMayFollow) {
  constexpr const char* APPLE =
      R"({"maker": "iOS", "consent": 3, "friends": {"accessToken": "secret of friends"},
          "device": {"identifierForVendor": "v", "deviceToken": "secret", "advertisingIdentifier": "ad-7"}})";
  for (int i = 0; i < 2; ++i) start(APPLE);
  const std::string asked = "showAdNetworkTrackingConsentDialog ",
                    registered = "registerAppForAdNetworkAttribution ";
  // Two starts register twice, but the question is put in the first alone, since the answer is
  // known in the second.
  EXPECT_EQ(heard("adNetwork"), registered + asked + registered);
  EXPECT_EQ(heard("friends"), "setAdvertiserTrackingEnabled ");
  EXPECT_NE(heard("attribution").find("configure "), std::string::npos);
  // The record has the word in both of its tokens, and neither may be written down. If the file
  // were absent, the fallback would be found at 0 and the check would fail rather than pass
  // unnoticed.
  EXPECT_EQ(rt::AppFolder(folder.path()).read("phone.json").value_or("secret").find("secret"),
            std::string::npos);
}

// By its own system, not by the one below.
TEST_F(Phone, HasTheLooksThatSuitIt) {
  const struct {
    const char* record;
    int looks;
    const char* system;
    bool asksForStars;
  } cases[] = {
      {R"({"maker": "Android", "device": {"androidId": "a", "systemName": "Android", "systemVersion": "14"}})",
       GameConfig::GRAPHIC_SETTING_MED, "Android 14", false},
      {R"({"maker": "Android", "device": {"androidId": "a", "systemName": "Android", "systemVersion": "7.1"}})",
       GameConfig::GRAPHIC_SETTING_LOW, "Android 7.1", false},
      {R"({"maker": "iOS", "device": {"identifierForVendor": "v", "systemName": "iPadOS",
           "systemVersion": "17.1", "deviceModel": "iPad14,2"}})",
       GameConfig::GRAPHIC_SETTING_HIGH, "iPadOS 17.1 iPad14,2", true}};
  for (const auto& each : cases) {
    // The flag is static and a start can turn it on, so it is cleared to keep one case from
    // showing in the next.
    GameConfig::INGAME_RATING_SYSTEM = false;
    start(each.record);
    // Name and version are joined, and the model follows where the record has one: "iPadOS 17.1
    // iPad14,2", but "Android 14".
    EXPECT_EQ(run->engine->system.device.system(), each.system);
    EXPECT_EQ(GameConfig::CURRENT_GRAPHICAL_SETTING_MAP, each.looks) << each.system;
    EXPECT_EQ(GameConfig::INGAME_RATING_SYSTEM, each.asksForStars) << each.system;
  }
}

TEST_F(Phone, FollowsALinkToTheStore) {
  start(R"({"maker": "iOS", "device": {"identifierForVendor": "v"}})", "1_12");
  run->singleton().user()->setUserAge(30);
  run->singleton().gsUser()->ftueComplete();
  // Age and finished introduction have to be saved before the second start drops this game, as
  // that one reads them from the folder.
  run->singleton().saveNow();
  // No level is given this time: the link in the record has to lead the way.
  start(R"({"maker": "iOS", "link": "velloran://open/a/b/shop", "device": {"identifierForVendor": "v"}})");
  run->play({"wait 6"});
  EXPECT_EQ(RunningGame::popup(), "StorePopupAlt");
}

TEST_F(Phone, TellsWhatANewPlayerHasReached) {
  start(R"({"maker": "Android", "device": {"androidId": "a"}})");
  // The same level is completed twice, but may be reported once.
  for (const char* level : {"14", "14"})
    run->bus().dispatchEventWith(NotificationType::COMPLETE_GAME, false,
                                 rt::Value::object({{"levelId", level}}));
  const std::string all = heard("attribution");
  EXPECT_NE(all.find("trackEvent "), std::string::npos);
  // First and last occurrence are the same, so there is just one. The check above is needed too,
  // since without any event both would be npos and equal.
  EXPECT_EQ(all.find("trackEvent "), all.rfind("trackEvent "));
}

TEST_F(Phone, WithoutAttributionIsKeptOutOfIt) {
  start(R"({"maker": "Android", "device": {"androidId": "a", "idfa": "ad-7", "idfaIsEnabled": true}})", "",
        false);
  // The player is still marked as social, though the service that would report it is off.
  run->singleton().phoneServices()->installs().onSocial();
  EXPECT_TRUE(run->singleton().user()->tracking.social);
  EXPECT_EQ(heard("attribution"), "");
  // The advertising id still reaches the service for privacy requests, even though nothing was
  // sent for attribution.
  EXPECT_EQ(gs::GS::api().service<gs::CCPAService>()->ids(), std::vector<std::string>{"ad-7"});
}

}  // namespace
}  // namespace match
