/*
 * Expands the booster definitions into one compile-time table, from which the two public lists and
 * both lookups by id are drawn. The lists are filtered copies of its ids in static arrays, so the
 * spans over them stay valid.
 */
#include "model/types/BoosterType.h"

#include <algorithm>
#include <array>

namespace match {
namespace {

// The order matters: stored() keeps a level and those above it, so a TODAY row is in both lists, a
// ONCE row only in the first.
enum Stored { NEVER, ONCE, TODAY };

struct BoosterRow {
  std::string_view id, kind, texture;
  Stored stored;
};

constexpr BoosterRow BOOSTERS[] = {
#define BOOSTER(constant, text, kind, texture, stored) {text, kind, texture, stored},
#include "model/types/BoosterTypes.def"
};

// Those that are stored since then at least, in the table's order.
template <Stored LEAST>
constexpr auto stored() {
  // This count sizes the array, so its test must match that of the copying loop.
  std::array<std::string_view, std::count_if(std::begin(BOOSTERS), std::end(BOOSTERS),
                                             [](const BoosterRow& row) { return row.stored >= LEAST; })>
      ids;
  auto next = ids.begin();
  for (const BoosterRow& row : BOOSTERS) {
    if (row.stored >= LEAST) *next++ = row.id;
  }
  return ids;
}

constexpr auto STORABLE = stored<ONCE>();
constexpr auto NEW_STORABLE = stored<TODAY>();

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
