#pragma once

#include "features/events/views/EventPopup.h"
#include "features/season/SeasonPassVisualManager.h"

namespace match {

// A popup of the season: its pictures, and a ribbon in the colour that the season's config names.
class SeasonPopup : public EventPopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  SeasonPopup();
  void buildSeason(std::string_view layoutName);

  SeasonPassVisualManager& _manager;
  SeasonPassManager& _season;

 private:
  rt::Ref<rt::Image> _ribbon;
};

}  // namespace match
