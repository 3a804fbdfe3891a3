/*
 * Stacks an up picture, a hidden down picture, an icon and a text, and swaps the pictures as the
 * state changes. Hits are tested against the whole rectangle, not the single parts.
 */
#include "ui/buttons/VSButton.h"

namespace match {

const rt::Class& VSButton::type() {
  static const rt::Class& type = rt::Class::define<VSButton>("match.VSButton", rt::Button::type());
  return type;
}
RT_CLASS(VSButton)

VSButton::VSButton(rt::Ref<rt::Texture> upState, std::string text, rt::Ref<rt::Texture> downState,
                   rt::Ref<rt::Texture> icon, double padding, std::string align)
    : _up(rt::make<rt::Image>(std::move(upState))) {
  addChild(_up);
  if (downState) {
    _down = rt::make<rt::Image>(std::move(downState));
    _down->setVisible(false);
    addChild(_down);
  }
  if (icon) {
    const auto image = rt::make<rt::Image>(std::move(icon));
    // Anything but "left" means right: with a picture 100 wide, an icon of 20 and a padding of 5,
    // x is 5 or 75.
    image->setPosition(align == "left" ? padding : _up->width() - image->width() - padding,
                       (_up->height() - image->height()) / 2);
    addChild(image);
  }
  if (!text.empty()) rt::Button::setText(std::move(text));
}

void VSButton::setState(const std::string& state) {
  // Without a down picture the up one stays visible in every state.
  if (_down) {
    _down->setVisible(state == "down");
    _up->setVisible(state != "down");
  }
  rt::Button::setState(state);
}

rt::DisplayObject* VSButton::hitTest(rt::Point point, bool forTouch) {
  if (!mayHit(point, forTouch)) return nullptr;
  rt::Rect area = bounds(this);
  // Adds half the size on each side: 40 x 40 at (0, 0) becomes 80 x 80 at (-20, -20).
  if (name() == EXIT)
    area = {area.x - area.width / 2, area.y - area.height / 2, 2 * area.width, 2 * area.height};
  return area.contains(point) ? this : nullptr;
}

}  // namespace match
