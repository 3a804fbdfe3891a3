#include "features/title/AgeGate.h"

#include "app/device/OrvoMobile.h"
#include "assets/Fonts.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/profile/GSUser.h"
#include "features/profile/User.h"
#include "features/tracking/TrackingManager.h"
#include "ui/buttons/PageLink.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"
#include "ui/text/VSTextField.h"

namespace match {
namespace {

using Track = TrackingManager;

constexpr std::string_view LAYOUT = "AgeGateLayout", DEVICE_TOKEN = "deviceToken";
constexpr int MIDDLE = 9, PAGES = 2 * MIDDLE + 1;
constexpr double PAGE = 100, DIGIT = 84, DECELERATION = 0.99, SNAP = 0.1;
// Of the digits beside the one that counts.
constexpr double FADED = 0.35;

int digitAt(const rt::ScrollContainer& wheel) {
  return std::abs(std::clamp(wheel.pageY(), 0, PAGES - 1) - MIDDLE);
}

}  // namespace

const rt::Class& AgeGate::type() {
  static const rt::Class& type =
      rt::Class::define<AgeGate>("com.vessoria.match.ui.AgeGate", rt::Container::type())
          .fields<&AgeGate::_ageGateBackground, &AgeGate::_ageGatePanel, &AgeGate::_swipeFinger,
                  &AgeGate::_tutorialTextBox, &AgeGate::_enterAgeTextLower, &AgeGate::_continueAgeButton,
                  &AgeGate::_continueAgeButtonGray, &AgeGate::_privacyButton, &AgeGate::_termButton>();
  return type;
}
RT_CLASS(AgeGate)
USES_LAYOUT(AgeGate, LAYOUT, "boundary", "scrolling_tens", "scrolling_ones")

void AgeGate::onCreated() {
  rt::Container::onCreated();
  UiKit& ui = UiKit::instance();
  const UIBuilder::Loaded built = ui.load(LAYOUT, this);
  _layout = dynamic_cast<rt::Container*>(built.object.get());
  addChild(_layout);
  // Fills the stage whatever the size of the rest.
  addChildAt(_ageGateBackground, 0);
  _ageGateBackground->setPivot(0, 0);
  _ageGateBackground->setPosition(0, 0);
  for (const rt::Ref<rt::DisplayObject>& shown :
       {rt::Ref<rt::DisplayObject>(_ageGateBackground), _ageGatePanel, _swipeFinger})
    shown->setTouchable(false);

  _tens = _layout->find<rt::ScrollContainer>("scrolling_tens");
  _ones = _layout->find<rt::ScrollContainer>("scrolling_ones");
  for (const rt::Ref<rt::ScrollContainer>& wheel : {_tens, _ones}) fill(*wheel);
  _continueAgeButton->on<&AgeGate::onContinue>("triggered", *this);
  _continueAgeButtonGray->setEnabled(false);
  PageLink::join(*_privacyButton, GameConfig::PRIVACY_URL);
  PageLink::join(*_termButton, GameConfig::TERMS_URL);
  if (ITweenBuilder* tweens = ui.uiBuilder().tweenBuilder()) tweens->start(*_layout, built.params);
  refresh();
  place();
}

// ---- The wheels

void AgeGate::fill(rt::ScrollContainer& wheel) {
  for (int page = 0; page < PAGES; ++page) {
    const auto digit = rt::make<VSTextField>(
        wheel.width(), PAGE, std::to_string(std::abs(page - MIDDLE)),
        std::string(Fonts::Digits_Size42_ColorWhite_StrokeBrown_FixedWidth), DIGIT, 0xFFFFFF, false, true);
    wheel.addChild(digit);
  }
  wheel.setPageHeight(PAGE);
  wheel.setDeceleration(DECELERATION);
  wheel.setSnapsToPixels(true);
  wheel.on<&AgeGate::shade>("scroll", *this);
  wheel.on<&AgeGate::refresh>("scrollStart", *this);
  wheel.on<&AgeGate::onSettled>("scrollComplete", *this);
  wheel.scrollToPage(0, MIDDLE, 0);
}

// What turns away is fainter.
void AgeGate::shade(rt::Event& event) {
  const auto& wheel = dynamic_cast<const rt::ScrollContainer&>(*event.target());
  for (int page = 0; page < wheel.childCount(); ++page) {
    const double away = std::min(1.0, std::abs(wheel.scrollY() / PAGE - page));
    wheel.childAt(page)->setAlpha(1 - (1 - FADED) * away);
  }
}

// It comes to rest at a digit. Whoever has turned a wheel needs no hint any more.
void AgeGate::onSettled(rt::Event& event) {
  auto& wheel = dynamic_cast<rt::ScrollContainer&>(*event.target());
  wheel.scrollToPage(0, wheel.pageY(), SNAP);
  for (const rt::Ref<rt::DisplayObject>& hint : {_swipeFinger, _tutorialTextBox, _enterAgeTextLower})
    hint->setVisible(false);
  refresh();
}

int AgeGate::age() const {
  if (_tens->isScrolling() || _ones->isScrolling()) return 0;
  return 10 * digitAt(*_tens) + digitAt(*_ones);
}

void AgeGate::refresh() {
  const bool isValid = age() > 0;
  _continueAgeButton->setVisible(isValid);
  _continueAgeButtonGray->setVisible(!isValid);
}

void AgeGate::place() {
  const double width = LayoutUtils::stageWidth(), height = LayoutUtils::stageHeight();
  _ageGateBackground->setOwnSize(width, height);
  const rt::Rect boundary = _layout->find("boundary")->bounds(_layout.get());
  const double scale = std::min(width / boundary.width, height / boundary.height);
  _layout->setScale(scale);
  _layout->setPosition((width - boundary.width * scale) / 2 - boundary.x * scale,
                       (height - boundary.height * scale) / 2 - boundary.y * scale);
}

// ---- The answer

void AgeGate::onContinue() {
  const int told = age();
  if (!told) return;
  Sounds::playSound(Sounds::SOUND_BUTTON_PRESS);
  keep(told);
  const rt::Ref<AgeGate> keep(this);
  dispatchEventWith("complete");
}

// Nobody sends messages to a child's device.
void AgeGate::keep(int age) const {
  User& user = *Singleton::instance().user();
  user.setUserAge(age);
  if (_isNewBuild && user.isChild()) ++user.buildsAsUnderage;
  if (user.isChild()) {
    GSUser::setIdentifier(DEVICE_TOKEN, "");
    OrvoMobile::unregisterRemoteNotifications();
    Singleton::instance().tracking().trackEvent(
        Track::APP_CONFIG,
        rt::Value::object({{Track::CONFIG_VAL, "DENIED"}, {"prompt_location", "UNDERAGE"}}));
  } else {
    tellDeviceToken();
  }
}

void AgeGate::tellDeviceToken() {
  const std::string token = OrvoMobile::deviceInfo()[DEVICE_TOKEN].text();
  if (Singleton::instance().user()->isAdult() && !token.empty()) GSUser::setIdentifier(DEVICE_TOKEN, token);
}

}  // namespace match
