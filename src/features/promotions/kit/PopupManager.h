#pragma once

#include <functional>

#include "features/promotions/kit/Carousel.h"

namespace match::popup {

// Makes popups of their descriptions. One of the two callbacks comes, once, perhaps at once; what is made is
// the caller's, who shows it and takes it away. Pictures that come too late are there for the next try.
struct PopupManager {
  using Failure = std::function<void()>;
  // In milliseconds.
  static constexpr int PATIENCE = 2000;

  static void render(const rt::Value& description, const std::function<void(const rt::Ref<Popup>&)>& success,
                     const Failure& failure, int timeout = PATIENCE);
  static void renderCarousel(const rt::Value& description,
                             const std::function<void(const rt::Ref<Carousel>&)>& success,
                             const Failure& failure, int timeout = PATIENCE);
};

}  // namespace match::popup
