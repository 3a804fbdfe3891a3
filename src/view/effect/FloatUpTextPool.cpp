/*
 * Lends idle scores and takes them back, the last returned going out first. While one is lent the
 * pool keeps no reference to it, so it lives by its borrower and its parent until recycle() stores
 * it again.
 */
#include "view/effect/FloatUpTextPool.h"

namespace match {

FloatUpTextPool::FloatUpTextPool(rt::Tweens& tweens) : _tweens(tweens) {
  _pool.reserve(POOL_SIZE);
  for (int i = 0; i < POOL_SIZE; ++i) _pool.push_back(rt::make<FloatUpText>(*this));
}

rt::Ref<FloatUpText> FloatUpTextPool::getFloatUpText(rt::Container& container, int x, int y, uint32_t color,
                                                     const std::string& text, int fontSize) {
  constexpr uint32_t GREEN = 0x73FF55;
  constexpr int LARGE = 26, SMALL = 20;
  if (_pool.empty()) _pool.push_back(rt::make<FloatUpText>(*this));
  rt::Ref<FloatUpText> taken = std::move(_pool.back());
  _pool.pop_back();
  taken->container = &container;
  taken->setPosition(x, y);
  taken->setColor(color ? color : GREEN);
  taken->setText(text);
  // A given size wins. Otherwise "120" gets 26 and "1200", with its four characters, gets 20.
  taken->setFontSize(fontSize ? fontSize : text.size() < 4 ? LARGE : SMALL);
  return taken;
}

// Call it once per loan: a text stored twice would be lent to two borrowers at the same time.
void FloatUpTextPool::recycle(FloatUpText& text) {
  text.reset();
  _pool.push_back(&text);
}

}  // namespace match
