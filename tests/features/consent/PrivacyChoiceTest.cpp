// What ads may know of a player.

#include <gtest/gtest.h>

#include "config/GameConfig.h"
#include "features/ads/TestAdService.h"
#include "features/consent/CCPAPopup.h"
#include "features/consent/PrivacyPolicyPopUp.h"
#include "runtime/system/Links.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

TEST(PrivacyChoice, CountsOnceConfirmedAndOnlyForAdults) {
  const rt::TestFolder folder;
  const RunningGame run{folder.path()};
  run.play({"wait 1", "tap _genericButton", "wait 3"});
  User& user = *run.singleton().user();
  TestAdService& ads = run.singleton().adService();
  struct Case {
    int age;
    bool isAllowed;
    std::vector<std::string> taps;
    bool isAllowedThen;
    const char* mayNotSell;
  };
  for (const Case& each :
       {Case{30, true, {"_confirmButton"}, true, "false"},
        Case{30, true, {"_toggleButton", "_confirmButton"}, false, "true"},
        Case{30, false, {"_toggleButton", "_closeButton"}, false, ""},
        Case{30, false, {"_toggleButton", "_toggleButton", "_confirmButton"}, false, "true"},
        Case{12, true, {"_confirmButton"}, false, "true"},
        Case{12, false, {"_toggleButton", "_confirmButton"}, true, "true"}}) {
    SCOPED_TRACE(each.age);
    user.setUserAge(each.age);
    user.setCCPAAccepted(each.isAllowed);
    ads.setMetaData("do_not_sell", "");
    rt::make<CCPAPopup>()->displayPopUp();
    run.driver->wait(1);
    for (const std::string& button : each.taps) run.driver->step("tap " + button);
    run.driver->wait(1);
    EXPECT_EQ(VSPopUpManager::getCurrentPopUp(), nullptr);
    EXPECT_EQ(user.getCCPAAccepted(), each.isAllowedThen);
    EXPECT_EQ(ads.metaData("do_not_sell"), each.mayNotSell) << "what the ads were told";
  }
}

TEST(PrivacyChoice, ThePagesCanBeReadBeforeOneAgrees) {
  const rt::TestFolder folder;
  const RunningGame run{folder.path()};
  std::string opened;
  run.engine->system.links.setOpener([&](const std::string& address) { return opened = address, true; });
  run.play({"wait 1", "tap _genericButton", "wait 3"});
  GameConfig::PRIVACY_URL = "https://fair.example/privacy";
  rt::make<PrivacyPolicyPopUp>()->displayPopUp();
  run.play({"wait 1", "tap _privacyLink"});
  EXPECT_EQ(opened, GameConfig::PRIVACY_URL);
  GameConfig::PRIVACY_URL.clear();
}

}  // namespace
}  // namespace match
