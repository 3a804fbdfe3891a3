#include "features/panel/SocialPanelEventRow.h"

#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "features/panel/SocialPanelEventsTab.h"
#include "runtime/stage/Image.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr int DAYS_ALONE = 3;

}  // namespace

const rt::Class& SocialPanelEventRow::type() {
  static const rt::Class& type =
      rt::Class::define<SocialPanelEventRow>("match.SocialPanelEventRow", BaseUiElement::type());
  return type;
}
RT_CLASS(SocialPanelEventRow)
USES_LAYOUT(SocialPanelEventRow, "SocialPanelEventSmallLayout", "button", "event_bg", "event_icon",
            "event_title", "timer", "timer_time")

SocialPanelEventRow::SocialPanelEventRow(EventRow row, SocialPanelEventsTab& parent)
    : _row(std::move(row)), _parent(&parent) {
  setUsingOriginalSizeFunction(true);
}

SocialPanelEventRow::~SocialPanelEventRow() = default;

void SocialPanelEventRow::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("SocialPanelEventSmallLayout");
  const auto find = [this](const char* name) { return _layoutSprite->find(name); };
  const auto showPicture = [&](const char* name, const std::string& texture) {
    const rt::Ref<rt::Texture> picture = texture.empty() ? nullptr : _assetManager.getTexture(texture);
    if (picture) dynamic_cast<rt::Image*>(find(name))->setTexture(picture);
    return static_cast<bool>(picture);
  };
  showPicture("event_bg", _row.smallBgName);
  find("event_icon")->setVisible(showPicture("event_icon", _row.iconName));
  const TextManager texts;
  const std::string& title = _row.titleTextKey;
  auto& name = dynamic_cast<rt::TextField&>(*find("event_title"));
  name.setText(texts.keyExists(title) ? texts.getText(title) : title);
  // Alone it stands in the middle.
  constexpr double DOWN = 22;
  if (!_row.getTimeLeft) name.setY(name.y() + DOWN);

  // Without anything to do it doesn't give way under a finger either.
  find("button")->setTouchable(_row.onClick || _row.closeOnClick);
  find("button")->on<&SocialPanelEventRow::onTap>("triggered", *this);
  _timerTime = dynamic_cast<rt::TextField*>(find("timer_time"));
  // It lies on the button.
  find("timer")->setTouchable(false);
  find("timer")->setVisible(static_cast<bool>(_row.getTimeLeft));
  if (!_row.getTimeLeft) return;
  _timerTime->setText(timeText(_row.getTimeLeft()));
  UiKit::instance().engine.timers.every(1, *this, [this] { onTick(); });
}

void SocialPanelEventRow::onTap() {
  if (_row.onClick) _row.onClick();
  if (_row.closeOnClick && _parent) _parent->closeSocialPanel(_row.closeCallback);
}

void SocialPanelEventRow::onTick() {
  const double left = _row.getTimeLeft();
  if (left > 0) return _timerTime->setText(timeText(left));
  if (_row.onTimeout) _row.onTimeout();
  // This row goes with the others.
  if (_parent) _parent->initContents();
}

std::string SocialPanelEventRow::timeText(double seconds) {
  const int days = TimeFormat::getTimeInDays(seconds);
  if (days < DAYS_ALONE) return TimeFormat::formatTime(seconds, TimeFormat::HOURS, false, true);
  return std::to_string(days) + " " + TextManager().getText("days");
}

}  // namespace match
