/*
 * Shows progress by moving a mask sideways over a fill that stays where it is. The mask's position
 * is the only record of the progress: `update` writes it and `progress` works it out again. Size
 * comes from the frame, or from the mask if there is no frame, so that the sliding doesn't change
 * it.
 */
#include "ui/widgets/LoaderMeter.h"

#include <cmath>

#include "ui/UiKit.h"

namespace match {
namespace {

rt::Ref<rt::Image> imageOf(std::string_view name) {
  return rt::make<rt::Image>(UiKit::instance().assets.getTexture(name));
}

}  // namespace

const rt::Class& LoaderMeter::type() {
  static const rt::Class& type = rt::Class::define<LoaderMeter>("match.LoaderMeter", rt::Container::type())
                                     .property<&LoaderMeter::progress, &LoaderMeter::update>("progress");
  return type;
}
RT_CLASS(LoaderMeter)

LoaderMeter::LoaderMeter(bool custom, std::string_view frameName, std::string_view fillName,
                         std::string_view maskName) {
  if (!custom) {
    build("loader_frame", "loader_fill", "loader_mask");
    addChild(imageOf("loader_background"));
  } else if (!fillName.empty() && !maskName.empty()) {
    build(frameName, fillName, maskName);
  }
  // Starts empty. Custom bars that lack a fill or mask name have built nothing, and this does
  // nothing for them.
  update(0);
}

void LoaderMeter::build(std::string_view frameName, std::string_view fillName, std::string_view maskName) {
  if (!frameName.empty()) {
    _frame = imageOf(frameName);
    addChild(_frame);
  }
  const auto window = rt::make<rt::Container>();
  _mask = imageOf(maskName);
  window->addChild(imageOf(fillName));
  window->setMask(_mask);
  addChild(window);
}

void LoaderMeter::update(double value) {
  // At 0 the mask lies one full width to the left, at 1 exactly over the fill. With a width of
  // 200, 0.25 puts it at -150. Values aren't clamped here.
  if (_mask) _mask->setX(_mask->width() * (value - 1));
}

double LoaderMeter::progress() const {
  // Reverses `update`: -150 / 200 + 1 is 0.25.
  return _mask && _mask->width() > 0 ? _mask->x() / _mask->width() + 1 : 0;
}

rt::Point LoaderMeter::ownSize() const {
  const rt::Image* measure = _frame ? _frame.get() : _mask.get();
  return measure ? rt::Point{measure->width(), measure->height()} : rt::Point();
}

double LoaderMeter::width() const {
  return ownSize().x * std::abs(scaleX());
}

double LoaderMeter::height() const {
  return ownSize().y * std::abs(scaleY());
}

void LoaderMeter::setWidth(double width) {
  // The scale is taken from the unscaled size, so repeated calls don't add up. An empty bar would
  // divide by zero.
  if (ownSize().x > 0) setScaleX(width / ownSize().x);
}

void LoaderMeter::setHeight(double height) {
  if (ownSize().y > 0) setScaleY(height / ownSize().y);
}

}  // namespace match
