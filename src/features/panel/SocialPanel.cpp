#include "features/panel/SocialPanel.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "features/panel/SocialPanelButton.h"
#include "features/panel/SocialPanelTab.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr double TOP = 40;
// Of the strip: what stays on the screen beside it, and what it is longer than its buttons.
constexpr double OVERHANG = 50, STRIP_ENDS = 115;
constexpr double BUTTON_STEP = SocialPanel::STD_BUTTON_HEIGHT + SocialPanel::BUTTON_SPACER;
// Below the drawer, and within it below the tabs.
constexpr double FOOT = 24, RIM = 26;

}  // namespace

const rt::Class& SocialPanel::type() {
  static const rt::Class& type = rt::Class::define<SocialPanel>("match.SocialPanel", BaseUiElement::type());
  return type;
}
RT_CLASS(SocialPanel)
USES_LAYOUT(SocialPanel, "SocialPanelLayout", "back_panel", "fair", "title_field", "socialpanel_tab",
            "socialpanel_caret")

SocialPanel::SocialPanel() = default;
SocialPanel::~SocialPanel() = default;

void SocialPanel::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("SocialPanelLayout");
  _backPanel = _layoutSprite->find("back_panel");
  _strip = _layoutSprite->find("socialpanel_tab");
  _caret = _layoutSprite->find("socialpanel_caret");
  _titleField = _layoutSprite->find<rt::TextField>("title_field");
  // The paper keeps what is tapped beside its things, also while it slides out: nothing behind it gives way.
  _strip->setTouchable(false);
  _caret->setVisible(false);
  fitToStage();
  dressTitle();
  UiKit::instance().bus.on<&SocialPanel::dressTitle>(NotificationType::LANGUAGE_CHANGED, *this);
}

// Below the notch, and on short screens not as high as it was drawn.
void SocialPanel::fitToStage() {
  setY(2 * NotchUtil::Y_OFFSET() / LayoutUtils::contentScaleFactor());
  setScale(LayoutUtils::lowStageScale());
  const double room = (LayoutUtils::stageHeight() - y()) / scale() - TOP - _backPanel->y() - FOOT;
  _backPanel->setHeight(std::min(_backPanel->height(), room));
  _layoutSprite->find("fair")->setY(_backPanel->y() + _backPanel->height());
}

void SocialPanel::dressTitle() {
  UiKit::instance().uiBuilder().localizationHandler().localize(*_titleField, _titleField->text(), nullptr,
                                                               GameConfig::language);
  for (const char* language : {"zh_cn", "ja_jp", "ko_kr"}) {
    if (GameConfig::language == language) _titleField->setColor(0xFFFFFF);
  }
}

// ---- Putting it together

void SocialPanel::addTab(rt::Ref<SocialPanelTab> tab) {
  if (!tab) return;
  // It isn't closed either, but nobody needs to draw it.
  tab->hide();
  tab->addSelfToLayout(*_layoutSprite);
  _tabs.push_back(std::move(tab));
}

void SocialPanel::addButton(rt::Ref<SocialPanelButton> button) {
  button->setPosition(BUTTON_START_X, BUTTON_START_Y + BUTTON_STEP * double(_buttons.size()));
  _layoutSprite->addChild(button);
  _buttons.push_back(std::move(button));
  if (_buttons.size() > 1) _strip->setHeight(BUTTON_STEP * double(_buttons.size()) + STRIP_ENDS);
}

void SocialPanel::init() {
  const double width = LayoutUtils::stageWidth() / scale();
  _closedX = width - _strip->width() + OVERHANG;
  // Its right rim comes to that of the screen, whatever sticks out of the tabs.
  _openX = width - _backPanel->x() - _backPanel->width();
  _layoutSprite->setPosition(_closedX, TOP);
}

double SocialPanel::roomHeight(double tabY) const {
  return _backPanel->y() + _backPanel->height() - RIM - tabY;
}

// ---- In and out

void SocialPanel::openToTab(SocialPanelTab& tab) {
  if (_openTab.get() == &tab) return;
  if (!_openTab) dispatchEventWith(OPEN);
  for (const rt::Ref<SocialPanelTab>& each : _tabs) each->setOpen(false);
  tab.setOpen(true);
  _titleField->setText(tab.tabName());
  _openTab = &tab;
  if (!std::exchange(_isOpen, true))
    slideTo(_openX, [] { UiKit::instance().bus.dispatchEventWith(NotificationType::SOCIAL_PANEL_OPEN); });
  updateButtons();
  if (const SocialPanelButton* button = tab.tabButton()) {
    _caret->setVisible(true);
    _caret->setY(button->y() + STD_BUTTON_HEIGHT / 2);
  }
}

void SocialPanel::openTabByName(std::string_view tabName) {
  if (SocialPanelTab* tab = GetTab(tabName)) openToTab(*tab);
}

void SocialPanel::close(std::function<void()> closeCallback) {
  dispatchEventWith(CLOSE);
  const rt::Ref<SocialPanelTab> last = _openTab.get();
  for (const rt::Ref<SocialPanelTab>& each : _tabs) each->setOpen(false);
  // The drawer shouldn't go empty.
  if (last) last->show();
  slideTo(_closedX, [last, closeCallback = std::move(closeCallback)] {
    if (last) last->hide();
    if (closeCallback) closeCallback();
  });
  _openTab = nullptr;
  _isOpen = false;
  _caret->setVisible(false);
  updateButtons();
}

// One slide ends the other, and then nobody hears of its end.
void SocialPanel::slideTo(double x, std::function<void()> then) {
  UiKit::tweens().tween(*_layoutSprite, OPEN_SPEED).to("x", x).owner(*this).then(std::move(then));
}

void SocialPanel::updateButtons() {
  for (const rt::Ref<SocialPanelButton>& button : _buttons) button->updateButton();
}

// ---- Who is asked for

SocialPanelTab* SocialPanel::openTab() const {
  return _openTab.get();
}

std::string SocialPanel::openTabName() const {
  return _openTab ? _openTab->tabName() : std::string();
}

SocialPanelTab* SocialPanel::GetTab(std::string_view tabName) const {
  const auto isNamed = [&](const auto& tab) {
    return tab->nameKey() == tabName || tab->tabName() == tabName;
  };
  const auto found = std::find_if(_tabs.begin(), _tabs.end(), isNamed);
  return found == _tabs.end() ? nullptr : found->get();
}

SocialPanelButton* SocialPanel::getTabButton(std::string_view text) const {
  const auto isNamed = [&](const auto& button) { return button->name().find(text) != std::string::npos; };
  const auto found = std::find_if(_buttons.rbegin(), _buttons.rend(), isNamed);
  return found == _buttons.rend() ? nullptr : found->get();
}

void SocialPanel::onDispose() {
  for (const rt::Ref<SocialPanelTab>& tab : _tabs) tab->dispose();
  BaseUiElement::onDispose();
}

}  // namespace match
