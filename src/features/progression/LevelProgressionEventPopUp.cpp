#include "features/progression/LevelProgressionEventPopUp.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "features/events/views/RewardSpots.h"
#include "features/progression/LevelProgressionEventManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {
namespace {

// In seconds.
constexpr double NOTE = 3;

struct Words {
  std::string_view header, body;
};

Words wordsOf(LevelProgressionEventPopUp::State state) {
  using Popup = LevelProgressionEventPopUp;
  if (state == Popup::EVENT_ON)
    return {"progression_event_announcement_title", "progression_event_announcement_body"};
  if (state == Popup::SHOW_REWARDS)
    return {"progression_event_announcement_title", "progression_event_chest_body"};
  if (state == Popup::CLAIM_REWARDS)
    return {"progression_event_complete_title", "progression_event_complete_body"};
  return {"progression_event_rewards_title", "progression_event_complete_claim"};
}

}  // namespace

const rt::Class& LevelProgressionEventPopUp::type() {
  using Me = LevelProgressionEventPopUp;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.LevelProgressionEventPopUp", EventPopup::type())
          .fields<&Me::_goButton, &Me::_goButtonText, &Me::_eventHeader, &Me::_eventBody, &Me::_timerText,
                  &Me::_timerContainer, &Me::_rewards>();
  return type;
}
RT_CLASS(LevelProgressionEventPopUp)
USES_LAYOUT(LevelProgressionEventPopUp, "LevelProgressionEventLayout", "states", "event_on", "show_rewards",
            "claim_rewards", "add_to_inventory", "chests", "0", "2", "road", "stop0", "stop3", "look",
            "level", "costume", "rewards_1", "rewards_6", "partAgain")

LevelProgressionEventPopUp::LevelProgressionEventPopUp(State state, int chest, std::vector<RewardDef> rewards,
                                                       Callback exitCallback)
    : EventPopup("event_progression", std::move(exitCallback)),
      _manager(*LevelProgressionEventManager::current()),
      _state(state),
      _chest(std::clamp(chest, 0, 2)),
      _rewardsData(std::move(rewards)) {}

void LevelProgressionEventPopUp::init(bool refresh) {
  const TextManager texts;
  const Words words = wordsOf(_state);
  buildEvent("LevelProgressionEventLayout", _state);
  for (rt::DisplayObject* chests : _layoutSprite->findAll("chests"))
    DisplayUtils::showOnly(dynamic_cast<rt::Container&>(*chests), std::to_string(_chest));
  if (_state == EVENT_ON) showRoad();
  tellKnownPart(_rewardsData);
  _eventHeader->setText(texts.getText(words.header));
  _eventBody->setText(StringUtil::replace(texts.getText(words.body), {_manager.topTier()}));
  _goButtonText->setText(texts.getText(isWon() ? "claim" : "play"));
  _goButton->setVisible(_state != ADD_TO_INVENTORY);
  _goButton->on<&LevelProgressionEventPopUp::onGo>("triggered", *this);
  _exitButton->setVisible(!isWon());
  _timerContainer->setVisible(!isWon());
  if (!isWon())
    Countdown::show(
        *_timerText, [this] { return _manager.getTimeLeft(); }, [this] { closePopUp(); });
  rt::make<RewardSpots>(*_rewards, _state == EVENT_ON ? std::vector<RewardDef>() : _rewardsData,
                        isWon() ? RewardSpots::Look::WON : RewardSpots::Look::PROMISED);
  EventPopup::init(refresh);
}

// Each chest, how many levels lead there, and whether a part of a costume lies in it. Opened ones are pale.
void LevelProgressionEventPopUp::showRoad() {
  const LevelProgressionEventInstance* event = _manager.currentEventInstance();
  const std::vector<int> levels = event ? event->levelTiers() : std::vector<int>();
  auto& road = dynamic_cast<rt::Container&>(*_layoutSprite->find("road"));
  for (int i = 0; i < road.childCount(); ++i) {
    auto& stop = *road.child<rt::Container>(rt::join("stop", i));
    stop.setVisible(i < static_cast<int>(levels.size()));
    if (!stop.isVisible()) continue;
    DisplayUtils::showOnly(*stop.child<rt::Container>("look"), std::to_string(event->lookOf(i)));
    stop.child<rt::TextField>("level")->setText(std::to_string(levels[size_t(i)]));
    const bool isOpened = i < event->tierCount || (i == event->tierCount && !event->aboutToAward());
    stop.child("look")->setAlpha(isOpened ? 0.45 : 1);
    stop.child("opened")->setVisible(isOpened);
    stop.child("costume")->setVisible(event->hasCostume(i) && !isOpened);
  }
  // Fewer of them stand in the middle.
  const double halfStep = road.child("stop2")->x();
  road.setX(road.x() + halfStep * std::max(0, road.childCount() - static_cast<int>(levels.size())));
}

void LevelProgressionEventPopUp::onDisplayPopUpTweenComplete(const Callback& actionCallback) {
  EventPopup::onDisplayPopUpTweenComplete(actionCallback);
  throwConfetti(SCENE_MIDDLE);
  if (!isWon()) return;
  Sounds::playSound(_state == ADD_TO_INVENTORY ? Sounds::SOUND_BOOSTER_RECEIVE : Sounds::SOUND_LEVEL_WIN);
  if (_state == ADD_TO_INVENTORY)
    UiKit::tweens().after(NOTE, *this, [this] { closePopUp(_exitCallback, ShrinkAndDisappear); });
}

// Nobody misses a chest by a touch beside it.
void LevelProgressionEventPopUp::onOverlay(rt::Event& event) {
  if (_state != CLAIM_REWARDS) EventPopup::onOverlay(event);
}

void LevelProgressionEventPopUp::onGo() {
  trackClick("green");
  if (!isWon()) return closePopUp([&manager = _manager] { manager.eventOnClicked(); });
  closePopUp([chest = _chest, rewards = _rewardsData, closed = _exitCallback] {
    rt::make<LevelProgressionEventPopUp>(ADD_TO_INVENTORY, chest, rewards, closed)->displayPopUp();
  });
}

}  // namespace match
