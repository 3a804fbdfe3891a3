/*
 * Fills the settings page of the side panel and keeps its switches, labels and friends button up
 * to date. addSelfToLayout runs the steps in an order that matters: texts and switches are set,
 * unneeded controls are taken out, and the height of what remains then decides about the picture.
 * Controls taken out are kept in _leftOut, so later updates can still write to them. Two layouts
 * serve this class. The one with a list of message kinds fills _notifications, and its boxes are
 * drawn from _types; otherwise the single box shows whether notifications are on.
 */
#include "features/settings/SocialPanelSettingsTab.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/NotificationsManager.h"
#include "app/device/PlatformUtil.h"
#include "assets/Layouts.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/account/DeleteAccountAreYouSurePopup.h"
#include "features/consent/CCPAPopup.h"
#include "features/profile/GSUser.h"
#include "features/profile/User.h"
#include "features/reminders/LocalNotificationsManager.h"
#include "features/settings/HowToPlayPopup.h"
#include "features/social/SocialManager.h"
#include "gs/GS.h"
#include "runtime/system/Links.h"
#include "ui/buttons/PageLink.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

const rt::Value& config() {
  return ModelManager::instance().data(ModelManager::SETTINGS_CONFIG);
}

GameQuestions& questions() {
  return Singleton::instance().questions();
}

template <class Popup>
void open() {
  rt::make<Popup>()->displayPopUp();
}

}  // namespace

const rt::Class& SocialPanelSettingsTab::type() {
  using Me = SocialPanelSettingsTab;
  // A layout without a list of message kinds leaves _notifications null, and the code tests for
  // that. The other fields are used without a test, so both layouts must supply them.
  static const rt::Class& type =
      rt::Class::define<Me>("match.SocialPanelSettingsTab", SocialPanelTab::type())
          .constructor<std::string, std::string>()
          .fields<&Me::_rows, &Me::_music, &Me::_sound, &Me::_helpButton, &Me::_notifications,
                  &Me::_selectAllButton, &Me::_connect, &Me::_id_facebook, &Me::_support, &Me::_ccpa,
                  &Me::_GDPRRequest, &Me::_deleteAccount, &Me::_privacyText, &Me::_termText,
                  &Me::_client_id_text, &Me::_settings_version_text>();
  return type;
}
RT_CLASS(SocialPanelSettingsTab)
USES_LAYOUT(SocialPanelSettingsTab, Layouts::SOCIAL_PANEL_SETTINGS_NAME, "settingsmenu_music_on",
            "settingsmenu_sounds_on", "settingsmenu_music_off", "settingsmenu_sounds_off", "check", "links",
            "picture", "text", "facebook_id_text")
USES_LAYOUT(SocialPanelSettingsTab, Layouts::SOCIAL_PANEL_SETTINGS_NOTIFICATIONS_NAME, "notification_text",
            "checkBoxButton")

void SocialPanelSettingsTab::addSelfToLayout(rt::Container& mainLayout) {
  SocialPanelTab::addSelfToLayout(mainLayout);
  setX(TAB_X);
  // The height must be set before fitPicture, which compares the rows with it.
  _rows->setHeight(roomHeight());
  if (_notifications) showTypes();
  showIdentity();
  showSwitches();
  chooseControls();
  // This has to follow chooseControls: rows that were taken out no longer count, and the room they
  // leave may be enough for the picture.
  fitPicture();
  updateFBButton();
  listen();
}

void SocialPanelSettingsTab::listen() {
  using Me = SocialPanelSettingsTab;
  _music->on<&Me::onMusic>("triggered", *this);
  _sound->on<&Me::onSound>("triggered", *this);
  _helpButton->on("triggered", *this, [](rt::Event&) { open<HowToPlayPopup>(); });
  _selectAllButton->on<&Me::onSelectAll>("triggered", *this);
  _connect->on<&Me::onConnect>("triggered", *this);
  _support->on<&Me::onSupport>("triggered", *this);
  _ccpa->on("triggered", *this, [](rt::Event&) { open<CCPAPopup>(); });
  _GDPRRequest->on<&Me::onDataRequest>("triggered", *this);
  _deleteAccount->on("triggered", *this, [](rt::Event&) { open<DeleteAccountAreYouSurePopup>(); });
  // A change of the notifications made elsewhere, or by onSelectAll, reaches the page through this
  // subscription.
  NotificationsManager::instance().on<&Me::showSwitches>(NotificationType::NOTIFICATIONS_CHANGED, *this);
  for (const SocialEventType::Name event : {SocialEventType::READY, SocialEventType::LOGOUT})
    SocialManager::current()->on<&Me::updateFBButton>(event, *this);
}

// ---- What there is

// Children are neither connected nor told of anything, and nothing of theirs is sold.
void SocialPanelSettingsTab::chooseControls() {
  const Singleton& singleton = Singleton::instance();
  const bool isAdult = singleton.user()->isAdult();
  PageLink::join(*_privacyText, GameConfig::PRIVACY_URL);
  PageLink::join(*_termText, GameConfig::TERMS_URL);
  // The row with the links goes when both addresses are empty. With one of them set it stays.
  leaveOut(*_rows->find("links"), GameConfig::PRIVACY_URL.empty() && GameConfig::TERMS_URL.empty());
  // The parent goes, not just the button, so that what stands beside the box vanishes with it.
  // Being a child, playing on a build that isn't mobile, or having nobody to carry out the change
  // is each enough.
  leaveOut(*_selectAllButton->parent(),
           !isAdult || !singleton.build().MOBILE_BUILD || !questions().setNotificationsDisabled.isAnswered());
  leaveOut(*_connect, !isAdult || !questions().socialLogin.isAnswered());
  leaveOut(*_support, !questions().requestSupport.isAnswered());
  leaveOut(*_ccpa, !isAdult);
  // It takes both an iOS device and an address in the configuration to keep this button, so
  // onDataRequest can read the address without testing it.
  leaveOut(*_GDPRRequest, !PlatformUtil::isiOS() || !config()["dataRequestUrl"]);
}

void SocialPanelSettingsTab::leaveOut(rt::DisplayObject& object, bool isOut) {
  if (!isOut) return;
  // The reference is taken before the removal, which could otherwise release the last one and
  // destroy the object.
  _leftOut.emplace_back(&object);
  object.removeFromParent();
}

// Where there is room for one.
void SocialPanelSettingsTab::fitPicture() {
  const auto& lines = dynamic_cast<const rt::VerticalLayout&>(*_rows->layout());
  // One gap is taken off at the start because the loop adds one per row, though gaps lie only
  // between rows. With paddings of 10 and 10, a gap of 5 and three rows of 100 this starts at 15
  // and ends at 330.
  double height = lines.paddingTop() + lines.paddingBottom() - lines.gap();
  for (int i = 0; i < _rows->childCount(); ++i) height += _rows->childAt(i)->height() + lines.gap();
  // The picture is itself among the rows measured. With a sum of 330 it stays in a room of 330 and
  // goes in one of 320.
  leaveOut(*_rows->find("picture"), height > _rows->height());
}

void SocialPanelSettingsTab::showIdentity() {
  const std::string id = GameConfig::ENABLE_GS ? GSUser::clientId() : "NO GS";
  // Without an id the text is emptied, which also clears whatever the layout had put there.
  _client_id_text->setText(id.empty() ? "" : "ID: " + id);
  _settings_version_text->setText("v " + GameConfig::VERSION);
}

void SocialPanelSettingsTab::showSwitches() {
  // Each button holds both pictures, one for on and one for off, and exactly one of them is made
  // visible.
  const auto show = [](const rt::Button& button, const char* on, const char* off, bool isOn) {
    button.find(on)->setVisible(isOn);
    button.find(off)->setVisible(!isOn);
  };
  show(*_music, "settingsmenu_music_on", "settingsmenu_music_off", Sounds::isMusicOn());
  show(*_sound, "settingsmenu_sounds_on", "settingsmenu_sounds_off", Sounds::isSoundOn());
  // With a list of kinds this box belongs to showAll, which ticks it when no kind is off. Setting
  // it here as well would overwrite that.
  if (!_notifications) _selectAllButton->find("check")->setVisible(!questions().areNotificationsDisabled());
}

void SocialPanelSettingsTab::onMusic() {
  Sounds::toggleMusic();
  // Nothing here listens for changes of the sound settings, so the handler redraws by itself.
  showSwitches();
}

void SocialPanelSettingsTab::onSound() {
  Sounds::toggleSound();
  showSwitches();
}

void SocialPanelSettingsTab::onSelectAll() {
  Singleton::instance().localNotificationsManager()->disabledToggle();
}

// ---- Kinds of messages, each with a box

void SocialPanelSettingsTab::showTypes() {
  const rt::Value::List keys = config()["notificationTexts"].items();
  // Surplus rows are removed from the end: six rows and four keys leave four rows. With fewer rows
  // than keys the last keys go unused, so keys[i] below stays in range.
  while (static_cast<size_t>(_notifications->childCount()) > keys.size())
    _notifications->removeChildren(_notifications->childCount() - 1, -1, true);
  _types.assign(static_cast<size_t>(_notifications->childCount()), false);
  for (size_t i = 0; i < _types.size(); ++i) {
    auto& row = dynamic_cast<rt::Container&>(*_notifications->childAt(static_cast<int>(i)));
    dynamic_cast<rt::TextField&>(*row.find("notification_text"))
        .setText(TextManager().getText(keys[i].text()));
    // The index is captured by value and stands for the row's place in the list as well as its
    // entry in _types, so rows mustn't be moved or removed afterwards.
    row.find("checkBoxButton")->on("triggered", *this, [this, i](rt::Event&) { onType(i); });
  }
  showAll();
}

void SocialPanelSettingsTab::onType(size_t type) {
  _types[type] = !_types[type];
  showAll();
}

void SocialPanelSettingsTab::showAll() {
  for (size_t i = 0; i < _types.size(); ++i) {
    auto& row = dynamic_cast<rt::Container&>(*_notifications->childAt(static_cast<int>(i)));
    row.find("check")->setVisible(_types[i]);
  }
  // One false is enough to clear the common box: true, false, true leaves it empty. With no rows
  // at all nothing false is found and it's ticked.
  const bool areAll = std::find(_types.begin(), _types.end(), false) == _types.end();
  _selectAllButton->find("check")->setVisible(areAll);
}

// ---- Friends

void SocialPanelSettingsTab::updateFBButton() {
  // Whatever brought the news, the attempt counts as over and the button takes taps again.
  _isConnecting = false;
  const bool isConnected = questions().isSocialConnected();
  auto& text = dynamic_cast<rt::TextField&>(*_connect->find("text"));
  text.setText(TextManager().getText(isConnected ? "settings_facebook_disconnect" : "connectFB_button_blue"));
  updateSocialIdLabel();
}

void SocialPanelSettingsTab::updateSocialIdLabel() {
  // The id comes from GS, so GS must be initialized before api() is asked for it. Otherwise the
  // label is hidden.
  const bool isConnected = questions().isSocialConnected() && gs::GS::isInitialized();
  _id_facebook->setVisible(isConnected);
  if (!isConnected) return;
  auto& text = dynamic_cast<rt::TextField&>(*_id_facebook->find("facebook_id_text"));
  text.setText("FB: " + gs::GS::api().socialNetworkId().value_or(""));
}

void SocialPanelSettingsTab::onConnect() {
  // Sets the flag and reads its old value in one step, so a second tap before the answer does
  // nothing.
  if (std::exchange(_isConnecting, true)) return;
  // The panel is closed below while the question may still be open, so the page can be gone when
  // the answer comes.
  const auto done = [self = rt::Weak<SocialPanelSettingsTab>(this)](bool) {
    if (self) self->updateFBButton();
  };
  if (questions().isSocialConnected()) {
    questions().socialLogout(done);
  } else {
    questions().socialLogin(layoutName(), done);
  }
  closeSocialPanel();
}

// ---- Help

void SocialPanelSettingsTab::onSupport() {
  closeSocialPanel([] { questions().requestSupport(); });
}

void SocialPanelSettingsTab::onDataRequest() {
  // Without a network the tap has no effect.
  if (Singleton::instance().networkAvailable())
    UiKit::instance().engine.system.links.open(config()["dataRequestUrl"].text());
}

}  // namespace match
