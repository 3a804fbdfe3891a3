#include "features/panel/SocialPanelButton.h"

#include <numbers>

#include "assets/Fonts.h"
#include "features/panel/SocialPanel.h"
#include "features/panel/SocialPanelTab.h"

namespace match {
namespace {

// Half of the gap to the next button, and as far as the strip behind them reaches.
constexpr rt::Rect REACH{-20, -SocialPanel::BUTTON_SPACER / 2, SocialPanel::STD_BUTTON_WIDTH + 40,
                         SocialPanel::STD_BUTTON_HEIGHT + SocialPanel::BUTTON_SPACER};
constexpr double BADGE_OVERHANG = 5, NUMBER_WIDTH = 30, LONG_NUMBER_WIDTH = 33, NUMBER_HEIGHT = 30;
constexpr int MOST = 99;

// The light behind it, by the button's size and in seconds.
constexpr uint32_t GLOW_COLOR = 0xFEFD5D;
constexpr double GLOW_SCALE = 1.7, GLOW_LARGEST = 2.1, GLOW_TURN = 4, GLOW_PULSE = 2;

}  // namespace

const rt::Class& SocialPanelButton::type() {
  static const rt::Class& type =
      rt::Class::define<SocialPanelButton>("match.SocialPanelButton", rt::Button::type());
  return type;
}
RT_CLASS(SocialPanelButton)

SocialPanelButton::SocialPanelButton(const std::string& textureName, SocialPanel* panel, SocialPanelTab* tab)
    : _upTexture(UiKit::instance().assets.getTexture(textureName)),
      _openTexture(UiKit::instance().assets.getTexture(textureName + "_open")),
      _face(rt::make<rt::Image>(_upTexture)),
      _panel(panel),
      _tab(tab) {
  setName(textureName);
  _face->setWidth(SocialPanel::STD_BUTTON_WIDTH);
  _face->setHeight(SocialPanel::STD_BUTTON_HEIGHT);
  addChild(_face);
  on<&SocialPanelButton::onTriggered>("triggered", *this);
}

SocialPanelButton::~SocialPanelButton() = default;

void SocialPanelButton::notifyButton(int amount) {
  if (!_notificationBg) {
    _notificationBg = rt::make<rt::Image>(UiKit::instance().assets.getTexture("notification_bg"));
    _notificationBg->setWidth(NOTIFICATION_WIDTH);
    _notificationBg->setHeight(NOTIFICATION_HEIGHT);
    _notificationBg->setPosition(-BADGE_OVERHANG, -BADGE_OVERHANG);
    addChild(_notificationBg);
  }
  if (_notificationNumber) std::exchange(_notificationNumber, nullptr)->removeFromParent(true);
  _notificationBg->setVisible(amount != 0);
  if (!amount) return;
  const bool isLong = amount > MOST;
  const double width = isLong ? LONG_NUMBER_WIDTH : NUMBER_WIDTH;
  _notificationNumber =
      rt::make<VSTextField>(width, NUMBER_HEIGHT, isLong ? "99+" : std::to_string(amount),
                            std::string(Fonts::Digits_Size42_ColorWhite_StrokeBrown_FixedWidth),
                            NUMBER_HEIGHT * 0.8, 0xFFFFFF, false, true);
  _notificationNumber->setAutoScale(true);
  _notificationNumber->setTouchable(false);
  _notificationNumber->setPosition((NOTIFICATION_WIDTH - width) / 2 - BADGE_OVERHANG,
                                   (NOTIFICATION_HEIGHT - NUMBER_HEIGHT) / 2 - BADGE_OVERHANG);
  addChild(_notificationNumber);
}

void SocialPanelButton::setGlowing(bool glows) {
  if (_glow) std::exchange(_glow, nullptr)->removeFromParent(true);
  if (!glows) return;
  _glow = rt::make<rt::Container>();
  _glow->setTouchable(false);
  for (const auto& [name, scale] : {std::pair{"whiteFlashPS", 2.0}, std::pair{"pinWheel", 1.0}}) {
    const rt::Ref<rt::Texture> texture = UiKit::instance().assets.getTexture(name);
    if (!texture) continue;
    const auto light = rt::make<rt::Image>(texture);
    light->setPivot(light->width() / 2, light->height() / 2);
    light->setScale(scale);
    light->setColor(GLOW_COLOR);
    _glow->addChild(light);
  }
  if (!_glow->childCount()) return;
  const double size = SocialPanel::STD_BUTTON_WIDTH / _glow->width();
  _glow->setPosition(SocialPanel::STD_BUTTON_WIDTH / 2, SocialPanel::STD_BUTTON_HEIGHT / 2);
  _glow->setScale(GLOW_SCALE * size);
  addChildAt(_glow, 0);
  rt::Tweens& tweens = UiKit::tweens();
  tweens.tween(*_glow, GLOW_TURN).by("rotation", 2 * std::numbers::pi).ease(rt::Ease::linear).repeat(-1);
  tweens.tween(*_glow, GLOW_PULSE).to("scale", GLOW_LARGEST * size).repeat(-1).yoyo();
}

void SocialPanelButton::updateButton() {
  _face->setTexture(_tab && _tab->isOpen() && _openTexture ? _openTexture : _upTexture);
}

SocialPanel* SocialPanelButton::socialPanel() const {
  return _panel.get();
}

SocialPanelTab* SocialPanelButton::socialPanelTab() const {
  return _tab.get();
}

void SocialPanelButton::setSocialPanel(SocialPanel* panel) {
  _panel = panel;
}

void SocialPanelButton::setSocialPanelTab(SocialPanelTab* tab) {
  _tab = tab;
}

rt::DisplayObject* SocialPanelButton::hitTest(rt::Point point, bool forTouch) {
  return mayHit(point, forTouch) && REACH.contains(point) ? this : nullptr;
}

void SocialPanelButton::onTriggered() {
  if (!_panel || !_tab) return;
  if (_tab->isOpen())
    _panel->close();
  else
    _panel->openToTab(*_tab);
}

}  // namespace match
