#include "features/social/PassedFriendPopUp.h"

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "app/display/TextStyle.h"
#include "assets/Fonts.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/profile/User.h"
#include "features/social/PassedFriendManager.h"
#include "features/social/SocialDataManager.h"
#include "gs/system/PlatformUtils.h"
#include "runtime/core/Json.h"
#include "runtime/stage/Image.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/TitleRibbon.h"

namespace match {
namespace {

constexpr double FACE = 124;

bool canShare() {
  return gs::PlatformUtils::getPlatform() != gs::PlatformUtils::PLATFORM_IOS ||
         GameConfig::FBSHARE_IOS_ENABLED;
}

std::string_view firstWord(std::string_view name) {
  return name.substr(0, name.find(' '));
}

}  // namespace

const rt::Class& PassedFriendPopUp::type() {
  static const rt::Class& type = rt::Class::define<PassedFriendPopUp>(
                                     "com.vessoria.match.ui.popup.PassedFriendPopUp", BaseGamePopup::type())
                                     .handler<&PassedFriendPopUp::onButton>("onButton");
  return type;
}
RT_CLASS(PassedFriendPopUp)
USES_LAYOUT(PassedFriendPopUp, "PassedFriendPopUpLayout", "generic_popup_bg_small", "generic_box_white",
            "passed_red_arrow", "passed_green_arrow", "passer_mugshot_bg_instance", "passer_mugshot_instance",
            "passer_score", "passer_name", "passee_mugshot_bg_instance", "passee_mugshot_instance",
            "passee_score", "passee_name", "passed_button", "passed_subtitle", "generic_exit",
            "titleribbon_instance")

void PassedFriendPopUp::join(rt::Object& owner, GameQuestions& questions) {
  questions.showPassedFriend.answer(owner, [] {
    rt::make<PassedFriendPopUp>()->displayPopUp();
    return true;
  });
}

void PassedFriendPopUp::init(bool refresh) {
  const TextManager texts;
  Singleton& game = Singleton::instance();
  PassedFriendManager& rule = *game.passedFriendManager();
  const bool isTop = rule.currentMode() == PassedFriendManager::TOP_SCORE;
  const bool isOnMap = rule.currentMode() == PassedFriendManager::PASSED_MAP;
  const auto level = [&](const rt::Value& id) {
    return StringUtil::replace(texts.getText("passed_friend_score"), {id});
  };
  if (!refresh) _passee = rule.passedFriend();

  useLayout("PassedFriendPopUpLayout");
  place({"generic_popup_bg_small", "generic_box_white", "passed_red_arrow", "passed_green_arrow"});
  User& user = *game.user();
  const int best = user.getBestLevelScore(rule.currentEpisode(), rule.currentGame(),
                                          game.questions().epicFiestaMapEvent());
  const Me& me = SocialDataManager::current()->me();
  showPlayer("passer", me.firstName, isOnMap ? level(user.unlockedLevelId()) : std::to_string(best),
             me.photoUrl);
  showPlayer("passee", firstWord(_passee["name"].text()),
             isOnMap ? level(_passee["unlockedLevel"]) : rt::toText(_passee["score"]),
             _passee["photoUrl"].text());
  const char* key = !canShare() ? "okay" : isTop ? "topscore_button" : "passed_button";
  place<VSScaleButton>("passed_button", {texts.getText(key),
                                         std::string(canShare() ? LabelButton::BLUE : LabelButton::GREEN)});
  placeText("passed_subtitle", texts.getText(isTop ? "topscore_subtitle" : "passed_subtitle"),
            Fonts::Caption_Size46_Color84253F, 40);
  place({"generic_exit"});
  place("titleribbon_instance", rt::make<TitleRibbon>(texts.getText("congratulations")));
  BaseGamePopup::init(refresh);
}

// `side` is what the places of that player begin with.
void PassedFriendPopUp::showPlayer(const std::string& side, std::string_view name, const std::string& score,
                                   const std::string& photoUrl) {
  place(side + "_mugshot_bg_instance", rt::make<rt::Image>(_assetManager.getTexture("generic_mugshot_bg")));
  const auto face =
      place(side + "_mugshot_instance", rt::make<rt::Image>(_assetManager.getTexture("generic_mugshot")));
  Singleton::instance().questions().friendPicture(
      photoUrl, [face = rt::Weak<rt::Image>(face.get())](const rt::Value& picture) {
        if (face) DisplayUtils::showInBox(FACE, *face, picture.instance<rt::Texture>());
      });
  TextStyle::CJKCheck(*placeText(side + "_name", std::string(name), Fonts::Caption_Size46_Color84253F, 36));
  placeText(side + "_score", score, Fonts::Caption_Size46_Color84253F, 36);
}

void PassedFriendPopUp::onButton() {
  if (canShare()) share();
  closePopUp();
}

void PassedFriendPopUp::share() const {
  const TextManager texts;
  Singleton& game = Singleton::instance();
  const std::string& name = _passee["name"].text();
  const bool isOnMap = game.passedFriendManager()->currentMode() == PassedFriendManager::PASSED_MAP;
  game.questions().share(
      isOnMap ? "passMap" : "passList",
      rt::Value::object(
          {{"fbid", _passee["id"]},
           {"level", game.user()->currentLevelId()},
           {"name", std::string(firstWord(name))},
           {"title", texts.getText("congratulations")},
           {"description", StringUtil::replace(texts.getText("og_description_beat_friend"), {name})}}));
}

void PassedFriendPopUp::onClosed() {
  BaseGamePopup::onClosed();
  Singleton::instance().passedFriendManager()->reset();
  if (!_trigger.empty()) _notificationDispatcher.dispatchEventWith(_trigger);
  if (_callback) _callback();
  _notificationDispatcher.dispatchEventWith(NotificationType::COMPLETE_FRIEND_PASS, true);
}

}  // namespace match
