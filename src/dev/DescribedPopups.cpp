/*
 * Hands a popup's description to the PopupManager and puts what comes back in front of everything
 * on the stage. Both entry points share one routine for placing and one callback for faults; they
 * differ in where the record comes from and in which click event is listened for. What is made
 * first gets its listener, then its scale, then a position that depends on that scale, and is
 * added to the stage last.
 */
#include "dev/DescribedPopups.h"

#include <algorithm>

#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "ui/UiKit.h"

namespace match {
namespace {

// Parsed anew each time showCarousel runs. Each event's popup is 520 by 450, just like the
// carousel's "popup" slot, so change these sizes together. The button on the last page has the id
// "close", which is what putUp listens for.
constexpr const char* CAROUSEL = R"({
  "width": 600, "height": 640,
  "carousel": {
    "bgImg": "generic_popup_bg_small",
    "close": {"x": 520, "y": 0, "width": 80, "height": 80, "url": "generic_exit"},
    "leftArrow": {"x": 30, "y": 550, "width": 70, "height": 60, "alt": {"color": 16019576, "shape": "roundRect",
      "text": {"text": "<", "y": 4, "width": 70, "height": 56,
               "format": {"font": "BM-JUA", "size": 40, "color": 16777215, "align": "center"}}}},
    "rightArrow": {"x": 500, "y": 550, "width": 70, "height": 60, "alt": {"color": 16019576, "shape": "roundRect",
      "text": {"text": ">", "y": 4, "width": 70, "height": 56,
               "format": {"font": "BM-JUA", "size": 40, "color": 16777215, "align": "center"}}}},
    "pageCount": {"x": 200, "y": 560, "width": 200, "height": 50,
                  "format": {"font": "Comfortaa", "size": 30, "color": 6957840, "align": "center"}},
    "popup": {"x": 40, "y": 80, "width": 520, "height": 450}
  },
  "events": [
    {"name": "lanterns", "popup": {"bgImg": "generic_box_white", "width": 520, "height": 450, "assets": [
      {"type": "image", "url": "mainimagerect_quit_game", "x": 60, "y": 30, "width": 400, "height": 230},
      {"type": "text", "text": "The fair stays open", "x": 20, "y": 280, "width": 480, "height": 60,
       "format": {"font": "BM-JUA", "size": 44, "color": 16777215, "align": "center"},
       "outline": {"color": 8003632, "blur": 5, "strength": 8}, "shadow": {"distance": 4, "color": 8003632}},
      {"type": "text", "text": "Come back tonight.", "x": 20, "y": 360, "width": 480, "height": 50,
       "format": {"font": "Comfortaa", "size": 30, "color": 6957840, "align": "center"}}]}},
    {"name": "hour", "popup": {"bgImg": "generic_box_white", "width": 520, "height": 450, "assets": [
      {"type": "text", "text": "One happy hour", "x": 20, "y": 60, "width": 480, "height": 60,
       "format": {"font": "BM-JUA", "size": 44, "color": 8003632, "align": "center"}},
      {"type": "timer", "time": 3725, "x": 110, "y": 170, "width": 300, "height": 80, "shared":
       {"format": {"font": "BM-JUA", "size": 60, "color": 16019576, "align": "center"}}}]}},
    {"name": "goodbye", "popup": {"bgImg": "generic_box_white", "width": 520, "height": 450, "assets": [
      {"type": "text", "text": "That was all", "x": 20, "y": 60, "width": 480, "height": 60,
       "format": {"font": "BM-JUA", "size": 44, "color": 8003632, "align": "center"}},
      {"type": "button", "id": "close", "x": 130, "y": 220, "width": 260, "height": 90,
       "url": "generic_button_green", "hitUrl": "generic_button_green_pressed"},
      {"type": "image", "url": "generic_coin", "x": 230, "y": 235, "width": 56, "height": 56}]}}]
})";

// A template, so that one body serves whatever type either render call hands over.
template <class Made>
void putUp(const rt::Ref<Made>& made, std::string_view click) {
  // The popup keeps this listener itself, so the lambda holds a bare pointer. A Ref in there would
  // make the popup keep itself alive.
  made->on(click, *made, [made = made.get()](rt::Event& event) {
    if (event.data()["id"] == "close") made->removeFromParent(true);
  });
  const rt::Engine& engine = UiKit::instance().engine;
  const double width = engine.window->pixelWidth(), height = engine.window->pixelHeight();
  const rt::Rect size = made->bounds(made.get());
  // The smaller ratio lets both sides fit: 600 by 640 in a window of 1200 by 1920 gives min(2, 3)
  // = 2. Empty bounds would mean a division by zero, so the scale then stays as it is.
  if (!size.isEmpty()) made->setScale(std::min(width / size.width, height / size.height));
  // Half of what the scaled popup leaves free goes on each side. In the same example that is x = 0
  // and y = (1920 - 1280) / 2 = 320.
  made->setPosition((width - size.width * made->scaleX()) / 2, (height - size.height * made->scaleY()) / 2);
  engine.stage->front().addChild(made);
}

void tellOfFault() {
  rt::logWarning("the described popup can't be shown");
}

}  // namespace

void DescribedPopups::show(const rt::Value& popup) {
  popup::PopupManager::render(
      popup, [](const auto& made) { putUp(made, popup::ButtonEvent::CLICK); }, &tellOfFault);
}

void DescribedPopups::showCarousel() {
  popup::PopupManager::renderCarousel(
      rt::parseJson(CAROUSEL), [](const auto& made) { putUp(made, popup::CarouselEvent::CLICK); },
      &tellOfFault);
}

}  // namespace match
