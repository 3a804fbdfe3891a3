#pragma once

#include <optional>
#include <vector>

#include "features/promotions/kit/DynamicContent.h"

namespace match::popup {

// A popup that a record describes: "bgImg", "width" and "height", and "assets", each a "text", "timer",
// "button" or "image". It shows them when all of them are there, and does nothing on a click but tell of it.
class Popup : public DynamicContent {
 public:
  // Descriptions come from outside.
  static constexpr size_t MOST_ASSETS = 100;
  using DynamicContent::DynamicContent;

  void init() override;
  // Of the first countdown, in seconds; none without any.
  std::optional<int> getTimeLeft() const;

 protected:
  void onDispose() override;

 private:
  rt::Ref<DynamicContent> build(const rt::Value& entry);
  void expect(DynamicContent& part);
  void onReport();

  std::vector<rt::Ref<DynamicContent>> _parts;
  rt::Ref<DynamicContent> _background;
  size_t _expected = 0, _reported = 0;
};

}  // namespace match::popup
