#include "features/costumes/GlobalEnergyManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/profile/User.h"
#include "features/rewards/GivenTime.h"

namespace match {

std::span<const Field<GlobalEnergyManager>> GlobalEnergyManager::fields() {
  using G = GlobalEnergyManager;
  static constexpr Field<G> all[] = {
      field<&G::_amountEnergy>("global_energy_amount"),
      field<&G::_lastRefill>("timeAtLastRefill"),
      field<&G::_infiniteStart>("timeInfiniteEnergyStart"),
      field<&G::_infiniteEnd>("timeInfiniteEnergyFinish"),
      field<&G::_infiniteEnergy>("infiniteEnergy"),
      field<&G::_isTutorialShown>("tutorialShown"),
      field<&G::_isTutorialReset>("tutorialReseated"),
      {"granted", [](G& self, const rt::Value& values) { self._granted.values = values.clone(); },
       [](const G& self) { return self._granted.values; }}};
  return all;
}

int64_t GlobalEnergyManager::now() const {
  return TimeFormat::timestamp(_services.timers.clock());
}

void GlobalEnergyManager::init(int minLevel) {
  const rt::Value& config = ModelManager::instance().data(ModelManager::GLOBAL_ENERGY_CONFIG);
  _minLevel = minLevel;
  _isOn = config["globalEnergyEnabled"].boolean();
  _maxEnergy = std::max(0, config["maxEnergy"].integer());
  _refillInterval =
      std::max(0, config["totalMilliSecondsUntilEnergyCharge"].integer() / TimeFormat::MILLI_IN_SECOND);
  _duplicateAmount = config["duplicatedPieceAmountOfMinutes"].integer();
  _isTutorialShown = _isTutorialShown || config["tutorialShown"].boolean();
  if (!_isOn) return;
  catchUp();
  _services.timers.every(1, *this, [this] { onTick(); });
  _services.questions.globalEnergy.answer(*this,
                                          [this] { return globalEnergyEnabled() ? _amountEnergy : -1; });
}

// On the fiesta's map the other number is that map's.
bool GlobalEnergyManager::globalEnergyEnabled() const {
  return _isOn && _services.user.unlockedLevelIdPure() >= _minLevel;
}

int GlobalEnergyManager::getTimeLeft() const {
  return static_cast<int>(_lastRefill + _refillInterval - static_cast<double>(now()));
}

int GlobalEnergyManager::getTimeLeftInfiniteEnergy() const {
  return std::max(0, static_cast<int>(_infiniteEnd - static_cast<double>(now())));
}

std::string GlobalEnergyManager::timeText() const {
  const int left = _infiniteEnergy ? getTimeLeftInfiniteEnergy() : std::max(0, getTimeLeft());
  return TimeFormat::formatTime(
      left, left < TimeFormat::HOUR_IN_SECOND ? TimeFormat::MINUTES : TimeFormat::HOURS, false, true);
}

// ---- By the clock

// After a day everything is there. What has passed of the next unit's time counts.
void GlobalEnergyManager::catchUp() {
  const auto time = static_cast<double>(now());
  if (_lastRefill <= 0 || _lastRefill > time) _lastRefill = time;
  if (_infiniteEnergy) return onTick();
  const double passed = time - _lastRefill;
  if (passed > TimeFormat::SECOND_IN_A_DAY) {
    fill();
    tell();
  } else {
    onTick();
  }
}

void GlobalEnergyManager::onTick() {
  const auto time = static_cast<double>(now());
  _lastRefill = std::min(_lastRefill, time);
  if (keepGivenTime(time, _infiniteStart, _infiniteEnd)) store();
  // It has ended by a clock that was ahead.
  if (!_infiniteEnergy && time < _infiniteEnd) {
    _infiniteEnergy = true;
    tell();
  }
  const int gained = _refillInterval > 0 ? static_cast<int>(time - _lastRefill) / _refillInterval : 0;
  if (_infiniteEnergy && time >= _infiniteEnd) {
    _infiniteEnergy = false;
    _lastRefill = time;
    store();
    _services.bus.dispatchEventWith(NotificationType::MAX_ENERGY_REACHED);
  } else if (!_infiniteEnergy && gained > 0) {
    _lastRefill += gained * _refillInterval;
    if (_amountEnergy < _maxEnergy) add(gained);
    tell();
  }
  _services.bus.dispatchEventWith(NotificationType::SECONDS_CHANGED);
}

// ---- Coming and going

void GlobalEnergyManager::fill() {
  _amountEnergy = std::max(_amountEnergy, _maxEnergy);
  _lastRefill = static_cast<double>(now());
}

void GlobalEnergyManager::add(int amount) {
  _amountEnergy += amount;
  if (_amountEnergy < _maxEnergy) return;
  _amountEnergy = _maxEnergy;
  _lastRefill = static_cast<double>(now());
}

void GlobalEnergyManager::tell() {
  store();
  _services.bus.dispatchEventWith(NotificationType::ENERGY_CHANGE);
  if (_amountEnergy >= _maxEnergy) _services.bus.dispatchEventWith(NotificationType::MAX_ENERGY_REACHED);
}

void GlobalEnergyManager::extendInfinite(int minutes) {
  const auto time = static_cast<double>(now());
  const int left = _infiniteEnergy ? getTimeLeftInfiniteEnergy() / TimeFormat::MIN_IN_SECOND : 0;
  if (!_infiniteEnergy) _infiniteStart = time;
  _infiniteEnergy = true;
  _infiniteEnd = time + (left + minutes) * TimeFormat::MIN_IN_SECOND;
  _amountEnergy = _maxEnergy;
  _lastRefill = time;
}

void GlobalEnergyManager::duplicatedPiece() {
  gain(_duplicateAmount);
}

// What is beyond the most becomes as many minutes.
void GlobalEnergyManager::gain(int amount) {
  if (_infiniteEnergy) return extendInfinite(amount);
  const int sum = _amountEnergy + amount;
  if (sum > _maxEnergy) return extendInfinite(sum - _maxEnergy);
  add(amount);
  _lastRefill = static_cast<double>(now());
}

// Whoever takes or gets some waits the whole time for the next unit.
void GlobalEnergyManager::joinLedger(GrantLedger& ledger) {
  if (!_isOn) return;
  const auto told = [this](std::string_view) { tell(); };
  ledger.join(
      "global_energy",
      _granted.account(
          "global_energy", [this](std::string_view, int amount) { return _amountEnergy + amount >= 0; },
          [this](std::string_view, int amount) {
            if (amount > 0) {
              gain(amount);
            } else {
              add(amount);
              if (!_infiniteEnergy) _lastRefill = static_cast<double>(now());
            }
            store();
          },
          told));
  ledger.join("infinite_global_energy",
              _granted.account(
                  "infinite_global_energy", [](std::string_view, int) { return true; },
                  [this](std::string_view, int seconds) {
                    extendInfinite(seconds / TimeFormat::MIN_IN_SECOND);
                    _infiniteStart = static_cast<double>(now());
                    store();
                  },
                  told));
}

// ---- Its explanation

void GlobalEnergyManager::setTutorialShown() {
  _isTutorialShown = true;
  store();
}

bool GlobalEnergyManager::isFirstTime() {
  if (!_isOn || std::exchange(_isTutorialReset, true)) return false;
  store();
  return true;
}

}  // namespace match
