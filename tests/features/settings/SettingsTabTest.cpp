// The settings in the side panel of the map: who sees what, and where it leads.

#include <gtest/gtest.h>

#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "runtime/system/Links.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

struct SettingsTab : testing::Test {
  SettingsTab() {
    run.engine->system.links.setOpener([this](const std::string& address) { return opened = address, true; });
    run.play({"wait 1", "tap _genericButton", "wait 3"});
  }
  ~SettingsTab() override { GameConfig::PRIVACY_URL = GameConfig::TERMS_URL = ""; }

  void open(int age) const {
    run.singleton().user()->setUserAge(age);
    run.play({"send updateSocialPanel", "tap settings_button", "wait 1"});
  }
  std::string seen() const {
    std::string names;
    const rt::DisplayObject& rows = *run.engine->stage->find("_rows");
    for (const char* name : {"_music", "_sound", "_helpButton", "_selectAllButton", "_connect", "_support",
                             "_ccpa", "_GDPRRequest", "_deleteAccount", "_privacyText", "_termText"}) {
      const rt::DisplayObject* control = dynamic_cast<const rt::Container&>(rows).find(name);
      if (control && control->isVisible()) names += name;
    }
    return names;
  }

  rt::TestFolder folder;
  RunningGame run{folder.path()};
  GameQuestions& questions = run.singleton().questions();
  std::string opened;
};

TEST_F(SettingsTab, ShowsWhatIsOfUse) {
  open(10);
  EXPECT_EQ(seen(), "_music_sound_helpButton_support_deleteAccount");
  run.play({"tap settings_button", "wait 1"});

  int logins = 0;
  questions.socialLogin.answer(*run.app,
                               [&](std::string_view, const std::function<void(bool)>&) { ++logins; });
  GameConfig::PRIVACY_URL = "https://fair.example/privacy";
  GameConfig::TERMS_URL = "https://fair.example/terms";
  open(30);
  EXPECT_EQ(
      seen(),
      "_music_sound_helpButton_selectAllButton_connect_support_ccpa_deleteAccount_privacyText_termText");
  run.play({"tap _connect", "wait 1"});
  EXPECT_EQ(logins, 1);
}

TEST_F(SettingsTab, EveryControlDoesItsWork) {
  GameConfig::TERMS_URL = "https://fair.example/terms";
  open(30);
  const bool isMusicOn = Sounds::isMusicOn();
  run.play({"tap _music"});
  EXPECT_NE(Sounds::isMusicOn(), isMusicOn);
  run.play({"tap _music", "tap _selectAllButton"});
  EXPECT_TRUE(questions.areNotificationsDisabled());
  EXPECT_FALSE(run.engine->stage->find("check")->isVisible());
  run.play({"tap _termText"});
  EXPECT_EQ(opened, GameConfig::TERMS_URL);
  for (const auto& [button, leadsTo] : {std::pair{"_helpButton", "HowToPlayPopup"},
                                        {"_ccpa", "CCPAPopup"},
                                        {"_deleteAccount", "DeleteAccountAreYouSurePopup"},
                                        {"_support", "SupportPopUp"}}) {
    run.play({std::string("tap ") + button, "wait 1.5"});
    EXPECT_EQ(run.popup(), leadsTo);
    run.play({"key BACK", "wait 1"});
  }
}

}  // namespace
}  // namespace match
