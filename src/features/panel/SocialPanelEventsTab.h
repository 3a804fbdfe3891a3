#pragma once

#include "features/events/LiveFeature.h"
#include "features/panel/SocialPanelTab.h"
#include "runtime/controls/ScrollContainer.h"
#include "runtime/text/TextField.h"

namespace match {

// Everything that runs for a time, in one column: rewards that wait come first, then what is new, then the
// rest. The features themselves say what there is and what a tap does.
class SocialPanelEventsTab : public SocialPanelTab {
 public:
  // With fewer rows there's nothing to scroll, and room to say that more will come.
  static constexpr size_t CURRENT_CAP_FOR_SCROLL = 3;
  static constexpr uint32_t UNCLAIMED_COLOR = 0x01DAFF, NEW_EVENTS_COLOR = 0xFD20CC,
                            IN_PROGRESS_COLOR = 0x3BC626;

  using SocialPanelTab::SocialPanelTab;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void addSelfToLayout(rt::Container& mainLayout) override;
  // Looks anew what there is; also on "updateSocialPanelEvents".
  void initContents();
  void showRows(const std::vector<EventRow>& rows);
  void clear();
  // New rows and rewards.
  int contentsCount() const override { return _contentsCount; }

 private:
  void addRows(const std::vector<EventRow>& rows, EventRow::Status status, std::string_view label,
               uint32_t color);
  void placeWaiting();

  rt::ScrollContainer* _scrollContainer = nullptr;
  rt::DisplayObject *_noEventText = nullptr, *_moreEventText = nullptr;
  int _contentsCount = 0;
};

}  // namespace match
