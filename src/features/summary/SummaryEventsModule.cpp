/*
 * Shows the summaries of a win in one area, all centred on the same spot. A lone element is
 * visible and animated at once. Several start transparent and take turns in an endless loop, in
 * which showNext() schedules itself. The list must not be empty, since showNext() indexes it and
 * divides by its size.
 */
#include "features/summary/SummaryEventsModule.h"

#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// In seconds.
constexpr double FADES = 0.3;

}  // namespace

const rt::Class& SummaryEventsModule::type() {
  static const rt::Class& type =
      rt::Class::define<SummaryEventsModule>("match.SummaryEventsModule", BaseUiElement::type())
          .fields<&SummaryEventsModule::_workingArea>();
  return type;
}
RT_CLASS(SummaryEventsModule)
USES_LAYOUT(SummaryEventsModule, "SummaryEventsModuleElementLayout")

void SummaryEventsModule::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("SummaryEventsModuleElementLayout");
  const bool isAlone = _elements.size() == 1;
  for (const auto& element : _elements) {
    element->setAlpha(isAlone ? 1 : 0);
    element->setPosition((width() - element->width()) / 2, (height() - element->height()) / 2);
    _workingArea->addChild(element);
  }
  if (isAlone) return _elements.front()->startAnimation();
  UiKit::tweens().after(FADES, *this, [this] { showNext(); });
}

void SummaryEventsModule::showNext() {
  rt::Tweens& tweens = UiKit::tweens();
  SummaryEventBaseElement& element = *_elements[_shown];
  tweens.tween(element, FADES).to("alpha", 1).then([&element] { element.startAnimation(); });
  // With a showTime() of 2, the element starts to fade out after 2.3 seconds and the next one
  // comes at 2.6.
  const double leaves = FADES + element.showTime();
  tweens.after(leaves, *this, [this, &tweens, &element] {
    tweens.tween(element, FADES).to("alpha", 0);
    _shown = (_shown + 1) % _elements.size();
    tweens.after(FADES, *this, [this] { showNext(); });
  });
}

}  // namespace match
