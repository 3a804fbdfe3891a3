/*
 * Fills an AnimationNodes by matching the names of containers in a drawing against two tables of
 * member pointers. The search goes depth first from the root, so a "rot" inside an earlier child
 * wins over a later one that lies directly in the root.
 */
#include "features/map/MapAnimNodes.h"

#include <string_view>

namespace match {
namespace {

using Part = AnimationNodes::Part;

constexpr struct {
  std::string_view name;
  Part AnimationNodes::*part;
} PARTS[] = {
    {"t", &AnimationNodes::t},       {"tX", &AnimationNodes::tX},         {"tY", &AnimationNodes::tY},
    {"s", &AnimationNodes::s},       {"sX", &AnimationNodes::sX},         {"sY", &AnimationNodes::sY},
    {"rot", &AnimationNodes::rot},   {"twitch", &AnimationNodes::twitch}, {"fade", &AnimationNodes::fade},
    {"glow", &AnimationNodes::glow}, {"hide", &AnimationNodes::hide}};

constexpr struct {
  std::string_view name;
  AnimationNodes::Group AnimationNodes::*group;
} GROUPS[] = {{"cycle", &AnimationNodes::cycle},
              {"random", &AnimationNodes::random},
              {"sparkles", &AnimationNodes::sparkles},
              {"particleFlow", &AnimationNodes::particleFlow}};

// The first of a name keeps it.
template <class Rows, class Found>
bool fill(const Rows& rows, AnimationNodes& nodes, Found& found) {
  for (const auto& [name, member] : rows) {
    // A place already taken counts as no match, so below the top level the search doesn't enter a
    // second "rot".
    if (found.name() != name || nodes.*member) continue;
    nodes.*member = &found;
    return true;
  }
  return false;
}

void search(AnimationNodes& nodes, const rt::Container& within, bool isRoot) {
  for (int i = 0; i < within.childCount(); ++i) {
    auto* child = dynamic_cast<rt::Container*>(within.childAt(i));
    // Direct children of the root are entered whatever their name, deeper ones only if they have
    // just filled a place. A "rot" in an unnamed group of the root is found; one in an unnamed
    // group within that group is not.
    if (child && (fill(PARTS, nodes, *child) || fill(GROUPS, nodes, *child) || isRoot))
      search(nodes, *child, false);
  }
}

}  // namespace

AnimationNodes findAnimationNodes(const rt::Container& root, rt::DisplayObject& base) {
  AnimationNodes nodes;
  nodes.base = &base;
  search(nodes, root, true);
  return nodes;
}

}  // namespace match
