#pragma once

#include <set>
#include <string>
#include <vector>

#include "app/Record.h"
#include "runtime/core/Object.h"

namespace match {

class RandomUtil;

// One costume of the wardrobe: its row of costumeConfig, and what the player has of it. A complete one can be
// worn; what it then does is its Perk's affair.
class Costume : public rt::Object {
 public:
  static constexpr std::string_view PARTS = "currentParts";

  // `kept` is its place in what the wardrobe keeps: PARTS and "charges".
  Costume(const rt::Value& config, rt::Value kept);

  // ---- As the config has it
  std::string id;
  std::string name;  // a text key
  int totalCharges = 0, initialChargePercent = 0, rechargePercent = 0;
  std::vector<double> partWeights;
  double weight = 0;
  bool enable = false;
  std::string rarity;
  int lollipopPerCharge = 0;  // in coins; below 0 it can't be charged
  int globalEnergy = 0;       // what its perk costs
  std::string perk;
  static std::span<const Field<Costume>> fields();
  const rt::Value& data() const { return _data; }

  // Its pictures: "Torero", with parts "Torero_part1" and so on.
  std::string assetName() const;
  std::string partAsset(int part) const;
  int partCount() const { return static_cast<int>(partWeights.size()); }

  // ---- What the player has
  // The parts that there are, without those that another version of the config had.
  std::set<int> currentParts() const;
  bool hasPart(int part) const;
  bool isPart(int part) const { return part >= 1 && part <= partCount(); }
  bool isComplete() const { return static_cast<int>(currentParts().size()) == partCount(); }
  bool isCompleteOrHasPart() const { return !currentParts().empty() || isComplete(); }
  int currentCharges() const;
  void setCurrentCharges(int charges);
  void addCharge(int amount) { setCurrentCharges(currentCharges() + amount); }
  // With the last part come the first charges, with one that a complete costume has already some more.
  // Answers how many.
  int addPart(int part);
  // What a part that comes again is announced to bring.
  double rechargeAmount() const { return totalCharges * rechargePercent / 100.0; }
  void reset();

  // `recent` are the last parts that the player got; the same one shouldn't come again at once.
  int getRandomPart(const rt::Value& recent, RandomUtil& random) const;

 private:
  const rt::Value _data;
  rt::Value _kept;
};

}  // namespace match
