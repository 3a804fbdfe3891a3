#include "model/types/BoosterType.h"

namespace match {
namespace {

struct BoosterRow {
  std::string_view id, kind, texture;
};

constexpr BoosterRow BOOSTERS[] = {
#define BOOSTER(constant, text, kind, texture) {text, kind, texture},
#include "model/types/BoosterTypes.def"
};

using B = BoosterType;

constexpr std::string_view STORABLE[] = {B::SINGLE_BLOCK_BREAKER,
                                         B::LINE_BREAKER,
                                         B::ROW_BREAKER,
                                         B::COLUMN_BREAKER,
                                         B::COLOR_BREAKER,
                                         B::WHIP_BREAKER,
                                         B::SWAP_ANYWHERE,
                                         B::BONUS_DETONATOR,
                                         B::SHUFFLE_BOOSTER,
                                         B::GENERIC_BOMB_BREAKER,
                                         B::RAINBOW,
                                         B::PLUS_EXTRA_TIME,
                                         B::PLUS_EXTRA_MOVES,
                                         B::PLUS_EXTRA_CANDLE_MOVES,
                                         B::MEDAL_OF_EVERLASTING_LIFE};

constexpr std::string_view NEW_STORABLE[] = {
    B::SINGLE_BLOCK_BREAKER, B::ROW_BREAKER,   B::COLUMN_BREAKER,   B::COLOR_BREAKER,
    B::WHIP_BREAKER,         B::SWAP_ANYWHERE, B::BONUS_DETONATOR,  B::SHUFFLE_BOOSTER,
    B::GENERIC_BOMB_BREAKER, B::RAINBOW,       B::PLUS_EXTRA_MOVES, B::PLUS_EXTRA_CANDLE_MOVES};

const BoosterRow* find(std::string_view id) {
  for (const BoosterRow& row : BOOSTERS) {
    if (row.id == id) return &row;
  }
  return nullptr;
}

}  // namespace

const std::span<const std::string_view> BoosterType::STORABLE_BOOSTERS = STORABLE;
const std::span<const std::string_view> BoosterType::NEW_STORABLE_BOOSTERS = NEW_STORABLE;

std::string_view BoosterType::boosterKind(std::string_view id) {
  const BoosterRow* row = find(id);
  return row ? row->kind : NOT_DEFINED;
}

std::string_view BoosterType::getStoreItemTextureName(std::string_view id) {
  const BoosterRow* row = find(id);
  return row ? row->texture : std::string_view();
}

}  // namespace match
