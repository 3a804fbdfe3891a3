#include "features/costumes/Costume.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "app/StringUtil.h"

namespace match {
namespace {

constexpr std::string_view CHARGES = "charges";

// Without any weight all are alike.
size_t draw(const std::vector<double>& weights, RandomUtil& random) {
  const size_t drawn = random.roulette(weights.data(), weights.size());
  return drawn < weights.size() ? drawn : random.select(weights.size());
}

}  // namespace

std::span<const Field<Costume>> Costume::fields() {
  using C = Costume;
  static constexpr Field<C> all[] = {field<&C::id>("id"),
                                     field<&C::name>("name"),
                                     field<&C::totalCharges>("charges"),
                                     field<&C::initialChargePercent>("initialChargePercent"),
                                     field<&C::rechargePercent>("rechargePercent"),
                                     field<&C::partWeights>("partWeights"),
                                     field<&C::weight>("weight"),
                                     field<&C::enable>("enable"),
                                     field<&C::rarity>("rarity"),
                                     field<&C::lollipopPerCharge>("lollipopPerCharge"),
                                     field<&C::globalEnergy>("globalEnergy"),
                                     field<&C::perk>("perk")};
  return all;
}

Costume::Costume(const rt::Value& config, rt::Value kept) : _data(config.clone()), _kept(std::move(kept)) {
  fillRecord(*this, config);
  if (!_kept[PARTS].isList()) _kept.set(PARTS, rt::Value::list());
  if (!_kept[CHARGES].isNumber()) _kept.set(CHARGES, 0);
}

std::string Costume::assetName() const {
  return StringUtil::firstLetterToUpperCase(id);
}

std::string Costume::partAsset(int part) const {
  return rt::join(assetName(), "_part", part);
}

std::set<int> Costume::currentParts() const {
  std::set<int> parts;
  for (const rt::Value& part : _kept[PARTS].items())
    if (isPart(part.integer())) parts.insert(part.integer());
  return parts;
}

bool Costume::hasPart(int part) const {
  const rt::Value::List& parts = _kept[PARTS].items();
  return std::any_of(parts.begin(), parts.end(),
                     [&](const rt::Value& each) { return each.integer() == part; });
}

int Costume::currentCharges() const {
  return std::clamp(_kept[CHARGES].integer(), 0, totalCharges);
}

void Costume::setCurrentCharges(int charges) {
  _kept.set(CHARGES, std::clamp(charges, 0, totalCharges));
}

int Costume::addPart(int part) {
  const bool wasComplete = isComplete();
  if (!hasPart(part)) {
    rt::Value parts = _kept[PARTS];
    parts.push(part);
  }
  if (!isComplete()) return 0;
  const double percent = wasComplete ? rechargePercent : initialChargePercent;
  const int charges = std::max(wasComplete ? 1 : 0, static_cast<int>(totalCharges * (percent / 100)));
  addCharge(charges);
  return charges;
}

void Costume::reset() {
  _kept.set(PARTS, rt::Value::list());
  _kept.set(CHARGES, 0);
}

// One recent part is left out; two different ones leave out nothing, since each allows the other.
int Costume::getRandomPart(const rt::Value& recent, RandomUtil& random) const {
  std::set<int> parts;
  for (const rt::Value& each : recent.items())
    if (each["id"].text() == id) parts.insert(each["part"].integer());
  std::vector<double> weights = partWeights;
  const int same = parts.size() == 1 ? *parts.begin() : 0;
  if (!isPart(same) || partCount() == 1) return static_cast<int>(draw(weights, random)) + 1;
  weights.erase(weights.begin() + same - 1);
  const int drawn = static_cast<int>(draw(weights, random)) + 1;
  return drawn < same ? drawn : drawn + 1;
}

}  // namespace match
