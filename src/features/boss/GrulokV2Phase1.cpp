#include "features/boss/GrulokV2Phase1.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "features/boss/GrulokV2Context.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/profile/User.h"
#include "features/rewards/RewardsManager.h"

namespace match {
namespace {

// So long nobody is told how it went, since the group's last stars may decide it.
constexpr double COUNTING = 10;

// The share at which it's reached, by which the ledger knows it.
int prizeOf(const rt::Value& tier) {
  const int percentage = static_cast<int>(std::ceil(tier["percentage"].number()));
  return percentage > 0 ? percentage : GrulokV2Context::AT_ONCE;
}

}  // namespace

// ---- How it stands

double GrulokV2Phase1::expiry() const {
  return _context.phaseOneTimeLimit();
}

int GrulokV2Phase1::starsToFinish() const {
  return _context.amountOfStarsByRankPhase1()[rt::join("rank_", _rank)].integer();
}

int GrulokV2Phase1::stars() const {
  return std::min(_selfStars + _groupStars, starsToFinish());
}

int GrulokV2Phase1::share() const {
  const int goal = starsToFinish();
  return goal > 0 ? static_cast<int>(std::floor(static_cast<double>(stars()) / goal * 100)) : 0;
}

bool GrulokV2Phase1::isReached(const rt::Value& tier) const {
  return tier["percentage"].number() <= share();
}

bool GrulokV2Phase1::isCounting() const {
  return _context.now() < _countedUntil;
}

// ---- From beginning to end

void GrulokV2Phase1::setupState() {
  _selfStars = _groupStars = _lastStarsAdded = _adsWatched = 0;
  _countedLevel.clear();
  _countedUntil = 0;
  const rt::Value& ranks = _context.services().user.user_collaborative.grulokRank;
  _rank = ranks.size() > 0 ? std::max(1, ranks[ranks.size() - 1].integer()) : 1;
  GrulokV2AbstractState::setupState();
}

void GrulokV2Phase1::init() {
  is(FAILED) ? awaitGroup() : checkTime();
}

void GrulokV2Phase1::startState() {
  if (is(INTRO)) GrulokV2AbstractState::startState();
}

void GrulokV2Phase1::checkTime() {
  if (!isOver() && getTimeLeft() < 0) fail();
}

void GrulokV2Phase1::checkGoal() {
  if (!is(COMPLETED) && stars() >= starsToFinish()) complete();
}

void GrulokV2Phase1::complete() {
  const bool isNews = !is(FAILED);
  _countedUntil = 0;
  exitState();
  if (isNews) _context.track("onPhaseOneComplete");
}

void GrulokV2Phase1::awaitGroup() {
  if (_context.sync().refresh()) _countedUntil = _context.now() + COUNTING;
}

void GrulokV2Phase1::fail() {
  _context.putAside();
  setStatus(FAILED);
  awaitGroup();
  _context.track("onPhaseOneComplete");
  _context.checkPVPEventFinished();
}

// ---- Stars

// The newest level, or one of those behind the last episode.
bool GrulokV2Phase1::counts(const LevelDef& level) const {
  return level.event == 0 && (level.numericId == _context.services().user.unlockedLevelIdPure() ||
                              EndOfContentManager::isPlayed(level.id()));
}

void GrulokV2Phase1::levelStarts(const LevelDef& level) {
  const std::string counted = counts(level) ? level.id() : "";
  if (std::exchange(_countedLevel, counted) != counted) _context.store();
}

void GrulokV2Phase1::updateState(const LevelDef& level, int stars) {
  if (!is(IN_PROGRESS)) return;
  if (getTimeLeft() < 0) return fail();
  if (level.id() != _countedLevel) return;
  _lastStarsAdded = 0;
  addStars(stars);
  _context.track("onWinLevelPhaseOne");
  checkGoal();
}

void GrulokV2Phase1::addStars(int stars) {
  _selfStars = std::max(_selfStars, _context.sync().ownStars()) + stars;
  _lastStarsAdded += stars;
  _context.sync().updateGSScore(_selfStars);
  _context.store();
}

void GrulokV2Phase1::addStarFromAd() {
  if (isOver()) return;
  ++_adsWatched;
  addStars(1);
  checkGoal();
}

// Also when the player has taken what there was, and gone on.
void GrulokV2Phase1::updateGroup(int othersStars) {
  _countedUntil = 0;
  const int own = _context.sync().ownStars();
  if (othersStars > _groupStars || own > _selfStars) {
    _groupStars = std::max(_groupStars, othersStars);
    _selfStars = std::max(_selfStars, own);
    _context.store();
  }
  _context.stateMachine().isInDuel() ? void(onClaimReward()) : checkGoal();
}

void GrulokV2Phase1::CheatGSStars(int stars) {
  addStars(stars - std::max(_selfStars, _context.sync().ownStars()));
}

// ---- A star for a video

bool GrulokV2Phase1::canShowAdPopup(int stars) const {
  const rt::Value& rules = _context.adPopup();
  const bool isAsked = rules[_context.services().user.isPayer() ? "payer" : "non_payer"].boolean();
  return is(IN_PROGRESS) && !_countedLevel.empty() && isAsked && stars < 3 &&
         stars >= rules["minStars"].integer() && canWatchAd();
}

bool GrulokV2Phase1::canWatchAd() const {
  return _adsWatched < _context.adPopup()["capPerEvent"].integer();
}

// ---- Prizes

// Two tiers of one kind pay one of them. The ledger pays each once, so the group may still reach more after
// the player has taken what there was.
std::vector<RewardDef> GrulokV2Phase1::onClaimReward() {
  rt::Value reached = rt::Value::object();
  for (const auto& [name, tier] : _context.rewards()["phase1"].members())
    if (isReached(tier)) reached.set(tier["rewardName"].text(), tier);
  std::map<int, rt::Value> prizes;
  for (const auto& [type, tier] : reached.members()) prizes[prizeOf(tier)].set(type, tier["rewardAmount"]);
  return _context.pay({prizes.begin(), prizes.end()});
}

// ---- What is kept

rt::Value GrulokV2Phase1::getData() const {
  return rt::Value::object({{"phase", phase},
                            {"status", getStateStatus()},
                            {"stars", stars()},
                            {"selfStars", _selfStars},
                            {"groupStars", _groupStars},
                            {"starsToFinish", starsToFinish()},
                            {"lastStarsAdded", _lastStarsAdded},
                            {"adsWatched", _adsWatched},
                            {"rank", _rank},
                            {"countedLevel", _countedLevel}});
}

void GrulokV2Phase1::recover(const rt::Value& data) {
  GrulokV2AbstractState::recover(data);
  _selfStars = data["selfStars"].integer();
  _groupStars = data["groupStars"].integer();
  _adsWatched = data["adsWatched"].integer();
  _rank = std::max(1, data["rank"].integer());
  _countedLevel = data["countedLevel"].text();
  _countedUntil = 0;
}

}  // namespace match
