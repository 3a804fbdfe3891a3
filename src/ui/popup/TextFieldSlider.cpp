#include "ui/popup/TextFieldSlider.h"

namespace match {

rt::Ref<rt::DisplayObject> TextFieldSlider::makeWords() {
  // Of the ribbon: how much of its length the words may take, and how far up they lie on its curve.
  constexpr double ROOM = 0.74, RISE = 0.06;
  const rt::Ref<rt::Texture> silk = _assetManager.getTexture("title_bg");
  if (!silk) return _textField;
  const auto ribbon = rt::make<rt::Image>(silk);
  ribbon->setScale(_textField->width() / (ROOM * ribbon->width()));
  _textField->setPosition((ribbon->width() - _textField->width()) / 2,
                          (0.5 - RISE) * ribbon->height() - _textField->height() / 2);
  const auto words = rt::make<rt::Container>();
  words->addChild(ribbon);
  words->addChild(_textField);
  return words;
}

}  // namespace match
