#include "features/rescue/DesperateBuyManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/store/AbstractStoreObject.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

const rt::Value& config() {
  return ModelManager::instance().data(ModelManager::DESPERATE_BUY_CONFIG);
}

// Of each thing that `most` names.
bool hasAtMost(const rt::Value& owned, const rt::Value& most) {
  return std::all_of(most.members().begin(), most.members().end(), [&](const rt::Value::Member& thing) {
    return owned[thing.first].integer() <= thing.second.integer();
  });
}

}  // namespace

DesperateBuyManager::DesperateBuyManager(const FeatureServices& services) : _services(services) {
  services.questions.offerDesperateBuy.answer(*this, [this] {
    return offerInLevel(false, [this] { _services.bus.dispatchEventWith(NotificationType::FAIL_GAME); });
  });
  // It's used up with the payment of what lies in it, however the game ends.
  services.ledger.join(SOLD, {[](std::string_view, double) { return rt::Value(true); },
                              [this](std::string_view, const rt::Value&) { resetOffer(); },
                              {}});
}

DesperateBuyManager* DesperateBuyManager::current() {
  return Singleton::instance().features().find<DesperateBuyManager>();
}

std::span<const Field<DesperateBuyManager>> DesperateBuyManager::fields() {
  using M = DesperateBuyManager;
  static constexpr Field<M> all[] = {field<&M::_offerShown>("offerShown"), field<&M::_endTime>("endTime"),
                                     field<&M::_nextOffer>("nextOffer"), field<&M::_cooldown>("cooldown"),
                                     field<&M::_duration>("duration")};
  return all;
}

// A record has its own times; a new config counts from the next player on.
void DesperateBuyManager::init() {
  if (_cooldown == 0) _cooldown = config()["cooldown"].integer();
  if (_duration == 0) _duration = config()["duration"].integer();
}

double DesperateBuyManager::now() const {
  return static_cast<double>(TimeFormat::timestamp(_services.clock));
}

int DesperateBuyManager::discount() const {
  return config()["discount"].integer();
}

// ---- When it's due

bool DesperateBuyManager::isDueInLevel(bool isRecorded) {
  closeIfOver();
  return isAvailable() && !_offerShown && underThresholds() && !onCoolDown() &&
         hasLostOnSameLevel(isRecorded);
}

bool DesperateBuyManager::showOfferOnMap() {
  closeIfOver();
  return isAvailable() && _offerShown && getTimeLeft() > 0 && !onCoolDown();
}

// The rest counts from the end of its time, whenever that is noticed. A clock that was ahead doesn't make it
// longer.
void DesperateBuyManager::closeIfOver() {
  if (!_offerShown || (getTimeLeft() > 0 && getTimeLeft() <= _duration)) return;
  _offerShown = false;
  _nextOffer = std::min(_endTime, now()) + _cooldown;
  _endTime = 0;
  store();
}

bool DesperateBuyManager::isAvailable() const {
  const rt::Value& terms = config();
  const int level = _services.user.unlockedLevelIdPure();
  return terms["enabled"].boolean() && terms["minLevel"].integer() <= level &&
         level <= terms["maxLevel"].integer() && pack();
}

bool DesperateBuyManager::onCoolDown() {
  _nextOffer = std::min(_nextOffer, now() + _cooldown);
  return _nextOffer > now();
}

bool DesperateBuyManager::underThresholds() const {
  const rt::Value& most = config()["itemsConditions"];
  return hasAtMost(_services.questions.pregameBoosters(), most["pregameBoosters"]) &&
         hasAtMost(_services.questions.boosters(), most["boosters"]) &&
         _services.user.lollipops() <= most["coins"].integer();
}

// This loss counts too.
bool DesperateBuyManager::hasLostOnSameLevel(bool isRecorded) const {
  const User& user = _services.user;
  const int losses =
      user.getLevelFails(user.currentEpisode(), user.currentGame(), _services.questions.epicFiestaMapEvent());
  return losses + (isRecorded ? 0 : 1) >= config()["lostsOnSameLevel"].integer();
}

// ---- Its end

void DesperateBuyManager::resetOffer() {
  _offerShown = false;
  _endTime = 0;
  _nextOffer = now() + _cooldown;
  store();
}

std::string DesperateBuyManager::getNextOffer() const {
  const double left = _nextOffer - now();
  constexpr struct {
    double seconds;
    const char* name;
  } units[] = {{TimeFormat::SECOND_IN_A_DAY, " days"},
               {TimeFormat::HOUR_IN_SECOND, " hs"},
               {TimeFormat::MIN_IN_SECOND, " mins"}};
  for (const auto& unit : units)
    if (left >= unit.seconds) return rt::numberText(left / unit.seconds) + unit.name;
  return rt::numberText(std::max(left, 0.0)) + " secs";
}

void DesperateBuyManager::resetEvent() {
  _offerShown = false;
  _endTime = _nextOffer = _cooldown = _duration = 0;
  init();
  store();
}

namespace live {

void rescue(Singleton& game) {
  const FeatureServices services(game);
  services.keep(game.features().add(rt::make<DesperateBuyManager>(services)));
}

}  // namespace live

}  // namespace match
