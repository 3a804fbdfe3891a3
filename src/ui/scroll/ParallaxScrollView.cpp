/*
 * Moves the planes among its direct children with each content offset it is given, and sorts them
 * by coefficient when one is added.
 */
#include "ui/scroll/ParallaxScrollView.h"

#include <algorithm>
#include <vector>

#include "ui/scroll/ParallaxPlane.h"

namespace match {

void ParallaxScrollView::setContentOffset(rt::Point offset) {
  ScrollView::setContentOffset(offset);
  for (int i = 0; i < childCount(); ++i) {
    if (auto* plane = dynamic_cast<ParallaxPlane*>(childAt(i))) plane->adjustPlacement(offset, true);
  }
}

void ParallaxScrollView::addChildAt(rt::Ref<rt::DisplayObject> child, int index) {
  // Asked before the move below, which leaves child empty.
  const bool isPlane = dynamic_cast<ParallaxPlane*>(child.get());
  ScrollView::addChildAt(std::move(child), index);
  if (isPlane) sortPlanes();
}

// The planes change places among themselves only.
void ParallaxScrollView::sortPlanes() {
  std::vector<int> places;
  std::vector<rt::Ref<ParallaxPlane>> planes;
  for (int i = 0; i < childCount(); ++i) {
    auto* plane = dynamic_cast<ParallaxPlane*>(childAt(i));
    if (!plane) continue;
    places.push_back(i);
    planes.emplace_back(plane);
  }
  // Length joins both axes: (0.3, 0.4) counts as 0.5 and goes behind (0.6, 0). Being stable, the
  // sort leaves planes of equal length in the order they had.
  std::stable_sort(planes.begin(), planes.end(), [](const auto& a, const auto& b) {
    return a->parallaxCoefficient().length() < b->parallaxCoefficient().length();
  });
  for (size_t i = 0; i < planes.size(); ++i) setChildIndex(*planes[i], places[i]);
}

}  // namespace match
