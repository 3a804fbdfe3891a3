#include "features/collection/CollectionSummaryElement.h"

#include <algorithm>

#include "app/display/DisplayUtils.h"
#include "features/collection/CollectionEventManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// In seconds.
constexpr double GROWS = 1, TEXT_FADES = 0.2;

}  // namespace

const rt::Class& CollectionSummaryElement::type() {
  using Me = CollectionSummaryElement;
  static const rt::Class& type =
      rt::Class::define<Me>("match.CollectionSummaryElement", SummaryEventBaseElement::type())
          .fields<&Me::_collectionGoal, &Me::_progressBar, &Me::_amount>();
  return type;
}
RT_CLASS(CollectionSummaryElement)
USES_LAYOUT(CollectionSummaryElement, "CollectionSummaryElement")

void CollectionSummaryElement::onCreated() {
  SummaryEventBaseElement::onCreated();
  buildLayout("CollectionSummaryElement");
  const CollectionEventInstance& event = *CollectionEventManager::current()->currentEventInstance();
  _goal = std::max(1, event.amountToCollect);
  _collected = std::min(event.amountCollected, _goal);
  const int before = std::max(0, _collected - (event.lastAmountCollected - event.amountOver));
  _progressBar->update(double(before) / _goal);
  showAmount(before);
  const std::string picture = CollectionEventManager::getTextureName(event.objectTexture());
  DisplayUtils::showInBox(_collectionGoal->width(), *_collectionGoal, _assetManager.getTexture(picture));
}

void CollectionSummaryElement::showAmount(int amount) {
  _amount->setText(rt::join(amount, '/', _goal));
}

void CollectionSummaryElement::animate() {
  rt::Tweens& tweens = UiKit::tweens();
  tweens.tween(*_progressBar, GROWS).to("progress", double(_collected) / _goal);
  tweens.tween(*_amount, TEXT_FADES).to("alpha", 0).delay(GROWS).then([this, &tweens] {
    showAmount(_collected);
    tweens.tween(*_amount, TEXT_FADES).to("alpha", 1);
  });
}

}  // namespace match
