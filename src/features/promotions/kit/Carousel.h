#pragma once

#include "features/promotions/kit/Elements.h"
#include "features/promotions/kit/Popup.h"

namespace match::popup {

// The data have the button's "id" and the page's own "event"; null for what isn't there.
struct CarouselEvent {
  static constexpr std::string_view CLICK = "__ORVO__CAROUSEL__CLICK__",
                                    TIMER_COMPLETE = "__ORVO__CAROUSEL__TIMER__";
};

// Several described popups, a page each: "carousel" has its own picture and buttons, "events" the pages.
class Carousel : public DynamicContent {
 public:
  static constexpr size_t MOST_PAGES = 50;
  using DynamicContent::DynamicContent;

  void init() override;
  // A record for each page that counts down, with its "event" and "timeLeft"; null when none does.
  rt::Value getTimeLeft() const;

 protected:
  void onDispose() override;

 private:
  struct Page {
    rt::Ref<Popup> popup;
    rt::Value event;
  };

  rt::Ref<Button> addButton(const char* key, std::function<void()> pressed);
  void addPage(const rt::Value& event);
  void expect(DynamicContent& part);
  void onReport();
  void turn(int by);
  void show(size_t page);
  void tell(std::string_view what, const rt::Value& id, const rt::Value& event);

  std::vector<Page> _pages;
  rt::Ref<Image> _background;
  std::vector<rt::Ref<DynamicContent>> _buttons;
  rt::Ref<Text> _pageCount;
  size_t _page = 0, _expected = 0, _reported = 0;
};

}  // namespace match::popup
