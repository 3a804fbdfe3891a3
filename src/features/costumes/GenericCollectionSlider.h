#pragma once

#include <string>
#include <vector>

#include "features/costumes/EdgeBadge.h"

namespace match {

// The colours that a costume collects in a level, seen whenever one of them is complete.
class GenericCollectionSlider final : public EdgeBadge {
 public:
  explicit GenericCollectionSlider(std::string costume, std::vector<std::string> colorTable);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // A colour, "reset" for a new round, or nothing to be just seen.
  void updateBadge(const std::string& color);

 protected:
  void onCreated() override;

 private:
  void resetBadge();

  const std::string _costume;
  const std::vector<std::string> _table;
  rt::Ref<rt::Container> _colors, _portraits;
};

}  // namespace match
