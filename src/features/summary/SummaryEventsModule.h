#pragma once

#include <vector>

#include "features/summary/SummaryEventBaseElement.h"

namespace match {

// Below the popup that tells of a win: what it has moved for each event, one after the other.
class SummaryEventsModule final : public BaseUiElement {
 public:
  using Elements = std::vector<rt::Ref<SummaryEventBaseElement>>;

  explicit SummaryEventsModule(Elements elements) : _elements(std::move(elements)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;

 private:
  void showNext();

  const Elements _elements;
  size_t _shown = 0;
  rt::Ref<rt::Container> _workingArea;
};

}  // namespace match
