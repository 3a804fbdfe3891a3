#include "features/costumes/CollectingPerk.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "features/costumes/CostumeManager.h"
#include "model/Board.h"
#include "model/MatchManager.h"

namespace match {
namespace {

// As the slider has them.
constexpr MatchColor COLORS_ARRAY[] = {MatchColor::GREEN,  MatchColor::BLUE, MatchColor::ORANGE,
                                       MatchColor::PURPLE, MatchColor::RED,  MatchColor::YELLOW};

}  // namespace

const CollectingPerk::Events& CollectingPerk::eventsOf(std::string_view type) {
  using Type = NotificationType;
  static constexpr Events ALL[] = {
      {"ChefCollection", Type::CHEF_POMO_UPDATE, Type::DISPATCH_CHEFPOMO_BONUS, ""},
      {"SummerCollection", Type::SUMMER_COLLECTION_UPDATE, Type::DISPATCH_SUMMER_BONUS, "sfx_soda_fill_full"},
      {"MissterypomoCollection", Type::MISSTERYPOMO_COLLECTION_UPDATE, Type::DISPATCH_MISSTERYPOMO_BONUS,
       "sfx_snake_appears"}};
  return *std::find_if(std::begin(ALL), std::end(ALL) - 1,
                       [&](const Events& events) { return events.type == type; });
}

CollectingPerk::CollectingPerk(CostumeManager& wardrobe, Costume& costume, const PerkDef& def,
                               const Kind& kind)
    : Perk(wardrobe, costume, def, kind), _events(eventsOf(def.type)) {}

int CollectingPerk::charges() const {
  return _wardrobe.hasEnoughEnergy(_costume) ? 1 : 0;
}

void CollectingPerk::setColorTable(const LevelDef& level) {
  endLevel();
  for (const std::string& color : colorsOf(level)) _colors[matchColor(color)] = 0;
}

void CollectingPerk::endLevel() {
  _colors.clear();
  _isActive = _isGivingPrize = false;
  setHasPerkToShow(false);
  ++_level;
}

std::vector<std::string> CollectingPerk::colorsOf(const LevelDef& level) {
  const ColorWeights weights = level.colorTable.defaultColorSet();
  std::vector<std::string> names;
  for (MatchColor color : COLORS_ARRAY)
    if (weights.isEmpty() || weights[color] > 0) names.emplace_back(toText(color));
  return names;
}

std::vector<std::string> CollectingPerk::fullColors() const {
  std::vector<std::string> names;
  for (const auto& [color, count] : _colors)
    if (count >= _def.amount) names.emplace_back(toText(color));
  return names;
}

bool CollectingPerk::isTableFull() const {
  return !_colors.empty() && std::all_of(_colors.begin(), _colors.end(),
                                         [&](const auto& color) { return color.second >= _def.amount; });
}

void CollectingPerk::tellColor(std::string_view color) const {
  _wardrobe.services().bus.dispatchEventWith(_events.update, false, rt::Value::object({{"color", color}}));
}

void CollectingPerk::addColorToTable(MatchColor color) {
  const auto found = _colors.find(color);
  if (_isGivingPrize || found == _colors.end() || found->second >= _def.amount) return;
  if (++found->second < _def.amount) return;
  if (isTableFull()) {
    _isGivingPrize = true;
    if (Board* board = _wardrobe.services().board())
      board->events.on<&CollectingPerk::onMoveComplete>(BoardEventType::MOVE_POST_COMPLETE, *this);
  }
  tellColor(toText(color));
}

// A level that is won or lost needs no gift.
bool CollectingPerk::isPlaying() const {
  Board* board = _wardrobe.services().board();
  return _isActive && board && board->rules().playing();
}

// The board has settled. Whoever is out of moves may buy more: then the gift comes after the next one.
void CollectingPerk::onMoveComplete() {
  if (_isGivingPrize && !isPlaying()) return;
  Board& board = *_wardrobe.services().board();
  board.events.off<&CollectingPerk::onMoveComplete>(BoardEventType::MOVE_POST_COMPLETE, *this);
  if (!_isGivingPrize) return;
  for (auto& [color, count] : _colors) count = 0;
  tellColor("reset");
  setHasPerkToShow(true);
  const auto give = [self = rt::Weak<CollectingPerk>(this), level = _level] {
    if (self && self->_level == level) self->givePrize();
  };
  if (!_wardrobe.showPerk || !_wardrobe.showPerk(*this, give)) give();
}

void CollectingPerk::givePrize() {
  setHasPerkToShow(false);
  if (isPlaying() && _wardrobe.payForPerk(_costume, rt::Value::object()))
    _wardrobe.services().bus.dispatchEventWith(_events.bonus);
  _isGivingPrize = false;
}

}  // namespace match
