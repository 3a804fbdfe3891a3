#pragma once

#include <string>
#include <vector>

#include "runtime/motion/Tweens.h"
#include "view/effect/FloatUpText.h"

namespace match {

// Enough scores for one on every cell. One that went with its container is made anew at need.
class FloatUpTextPool : public rt::Object {
 public:
  static constexpr int POOL_SIZE = 81;

  explicit FloatUpTextPool(rt::Tweens& tweens);

  // It waits for its `start`. x and y are the upper left corner of a cell. Colour 0 is green, size 0 goes by
  // the text's length.
  rt::Ref<FloatUpText> getFloatUpText(rt::Container& container, int x, int y, uint32_t color,
                                      const std::string& text, int fontSize = 0);
  void recycle(FloatUpText& text);

  rt::Tweens& tweens() const { return _tweens; }

 private:
  rt::Tweens& _tweens;
  std::vector<rt::Ref<FloatUpText>> _pool;
};

}  // namespace match
