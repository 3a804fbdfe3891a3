/*
 * Builds what goes with a win from the configs that init() reads, so init() has to run before the
 * rest is of use. makeModule() gathers the features' summaries, and makeOffer() picks a pack and
 * remembers its view weakly. The constructor answers other code's questions about both. The prizes
 * run on events: a claim stores where the player is heading, each closed popup asks for the next
 * prize, and when none is left the stored event is sent.
 */
#include "features/summary/SummaryManager.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "features/store/StoreManager.h"
#include "features/summary/SummaryEventsModule.h"
#include "features/summary/SummaryOfferModuleLayout.h"
#include "model/level/LevelDef.h"

namespace match {

SummaryManager::SummaryManager(const FeatureServices& services) : _services(services) {
  GameQuestions& questions = services.questions;
  questions.skipsMapAfterWin.answer(*this, [this] {
    return _config["enabled"].boolean() && _config["nextButtonSkipMap"].boolean() && !LevelDef::inGrulok();
  });
  // `_offer` is weak, so the height falls back to 0 once the view is gone or off the stage.
  questions.summaryOfferHeight.answer(*this,
                                      [this] { return _offer && _offer->stage() ? OFFER_HEIGHT : 0.0; });
  // Asking uses up the answer: after one taken offer the first question gets true, the next false.
  questions.isFromSummaryOffer.answer(*this, [this] { return std::exchange(_fromSummaryOffer, false); });
  services.bus.on<&SummaryManager::onClaimReward>(NotificationType::SUMMARY_CLAIM_REWARD, *this);
}

void SummaryManager::init() {
  const ModelManager& models = ModelManager::instance();
  _config = models.data(ModelManager::SUMMARY_REVAMP_CONFIG);
  _prizes = PopupQueue::read(models.data(ModelManager::SUMMARY_REVAMP_POPUP_CONFIG)["popups"]);
}

bool SummaryManager::isShown() const {
  return GameConfig::SCORE_REMOVAL_ENABLED && _config["enabled"].boolean();
}

// ---- What the win has moved

std::vector<std::string> SummaryManager::scenes() const {
  if (!isShown() || !_config["eventsModuleEnabled"].boolean()) return {};
  return {"map_elements", "epic_fiesta_elements"};
}

rt::Ref<SummaryEventsModule> SummaryManager::makeModule() const {
  const bool isSideMap = LevelDef::inGrulok() || _services.questions.inEpicFiestaMap();
  if (!isShown() || !_config["eventsModuleEnabled"].boolean() || isSideMap) return nullptr;
  SummaryEventsModule::Elements elements;
  bool isNews = false;
  for (const rt::Ref<BaseUiElement>& made : Singleton::instance().features().summaries()) {
    auto* element = dynamic_cast<SummaryEventBaseElement*>(made.get());
    // Summaries of other kinds are passed over, as is an empty one.
    if (!element) continue;
    elements.emplace_back(element);
    isNews = isNews || element->isNews();
  }
  // What only comes along follows the news.
  std::stable_partition(elements.begin(), elements.end(), [](const auto& each) { return each->isNews(); });
  // Elements that only come along don't justify a module by themselves; without a single piece of
  // news there is none.
  return isNews ? rt::make<SummaryEventsModule>(std::move(elements)) : nullptr;
}

// ---- The offer

std::vector<std::string> SummaryManager::getUserSkus() const {
  const User& user = _services.user;
  // Just one of these three applies, and an active payer is tested first. The lists added below
  // come on top of it.
  std::vector<std::string_view> lists = {user.isActivePayer() ? "payer"
                                         : user.isPayer()     ? "lapsedPayer"
                                                              : "nonPayer"};
  if (_services.user.unlockedLevelId() < _config["offerModuleConditions"]["newbieLevel"].integer())
    lists.push_back("newbies");
  if (EndOfContentManager::isPlayed(_services.user.currentLevelPure())) lists.push_back("eoc");
  lists.push_back("all");
  // Duplicates are kept and so weigh in the draw: if one list holds A and another A and B, A is
  // drawn two times in three.
  std::vector<std::string> skus;
  for (const std::string_view list : lists)
    for (const rt::Value& sku : _config["offerModuleSku"][list].items()) skus.push_back(sku.text());
  return skus;
}

// One that runs for a time comes before all others.
rt::Value SummaryManager::chooseOffer() const {
  const rt::Value& special = _config["offerModuleSku"]["specialOffer"];
  const auto now = static_cast<double>(TimeFormat::timestamp(_services.clock));
  const int level = _services.user.unlockedLevelId();
  // Without a startTime the offer counts as begun. The end is exclusive, while both level limits
  // are inclusive.
  const bool isDue = special["startTime"].number(now) <= now && now < special["endTime"].number() &&
                     special["minLevel"].number(1) <= level && level <= special["maxLevel"].number(9999);
  if (isDue) return special;
  const std::vector<std::string> skus = getUserSkus();
  if (skus.empty()) return {};
  const auto drawn = static_cast<size_t>(MathUtil::random() * static_cast<double>(skus.size()));
  // With 3 skus, a random 0.7 gives 2.1 and so index 2. The min keeps the index in range even if
  // the random number were 1.
  return rt::Value::object({{"sku", skus[std::min(drawn, skus.size() - 1)]}});
}

rt::Ref<SummaryOfferModuleLayout> SummaryManager::makeOffer() {
  const Singleton& game = Singleton::instance();
  if (!isShown() || !_config["offerModuleConditions"]["enabled"].boolean() || !game.networkAvailable())
    return nullptr;
  const rt::Value offer = chooseOffer();
  const StoreManager::Item pack =
      game.storeManager()->getStoreObjectByTypeSku(StoreManager::CURRENCY, offer["sku"].text());
  // The store may not have the chosen sku; then there is no offer.
  if (!pack) return nullptr;
  // A drawn offer carries only its "sku", so its end time comes out as 0 and the view shows no
  // timer.
  const auto module = rt::make<SummaryOfferModuleLayout>(*this, pack, offer["endTime"].number());
  _offer = module.get();
  return module;
}

// ---- Prizes that are due, before the player goes on

void SummaryManager::onClaimReward(rt::Event& event) {
  _way = event.data().text(NotificationType::NEXT_LEVEL);
  // Subscribed before the first call, because that call may find no prize and unsubscribe at once.
  // The other way round, the handler would stay on and send `_way` again at later closings.
  _services.bus.on<&SummaryManager::showNextPrize>(NotificationType::CLOSE_POPUP, *this);
  showNextPrize();
}

// Each may have more than one, so all are asked again.
void SummaryManager::showNextPrize() {
  _queue.add(_prizes);
  const bool isShown =
      _queue.showNext([](const PopupQueue::Entry& entry) { return PopupQueue::showByClass(entry.config); });
  if (isShown) return;
  // Unsubscribed before the event goes out, so that a popup closed on the way there doesn't start
  // the prizes anew.
  _services.bus.off<&SummaryManager::showNextPrize>(NotificationType::CLOSE_POPUP, *this);
  _services.bus.dispatchEventWith(_way);
}

namespace live {

void summary(Singleton& game) {
  game.features().add(rt::make<SummaryManager>(FeatureServices(game)));
}

}  // namespace live

}  // namespace match
