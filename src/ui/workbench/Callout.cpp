/*
 * Places a panel with a pointed tip beside an object on the stage and removes it when it has
 * served. `show` puts it on the stage of its origin; `pick` fills one with a list and passes the
 * tapped index on. The constructor works out the side and position once, and needs an origin that
 * is on a stage, which `show` checks beforehand.
 */
#include "ui/workbench/Callout.h"

#include <algorithm>

#include "runtime/controls/Layout.h"
#include "runtime/controls/List.h"
#include "runtime/controls/Plain.h"
#include "runtime/stage/Quad.h"
#include "runtime/stage/Shape.h"
#include "runtime/stage/Stage.h"
#include "runtime/text/TextField.h"

namespace match {
namespace {

constexpr double RIM = 10, TIP = 14, LINE = 4, LEAST_WIDTH = 200, LIST_HEIGHT = 500;

// Tells of every tap, also of one on the row that is selected already.
class Choice : public rt::List {
 public:
  std::function<void(int index)> tapped;

 protected:
  void onTap(const rt::Touch& touch) override {
    // The base goes first, so that the index read below is that of this tap.
    rt::List::onTap(touch);
    if (selectedIndex() >= 0) tapped(selectedIndex());
  }
};

double widthOf(const std::vector<std::string>& names) {
  // One field measures all names in turn, growing with its text.
  const auto field = rt::make<rt::TextField>(1.0, rt::plain::height, "", "", rt::plain::fontSize);
  field->setAutoSize("bothDirections");
  double widest = LEAST_WIDTH;
  for (const std::string& name : names) {
    field->setText(name);
    widest = std::max(widest, field->width() + 2 * rt::plain::padding + 2);
  }
  return widest;
}

}  // namespace

rt::Ref<Callout> Callout::show(rt::Ref<rt::DisplayObject> content, rt::DisplayObject& origin) {
  rt::Stage* stage = origin.stage();
  if (!stage) return nullptr;
  const auto callout = rt::make<Callout>(std::move(content), origin);
  stage->addChild(callout);
  return callout;
}

rt::Ref<Callout> Callout::pick(const std::vector<std::string>& names, rt::DisplayObject& origin,
                               std::function<void(int index)> picked, int selected) {
  const rt::Stage* stage = origin.stage();
  if (!stage) return nullptr;
  const auto list = rt::make<Choice>();
  list->setName("choices");
  list->setData(rt::Value::List(names.begin(), names.end()));
  // Half the stage less rims and tip, so that the list fits on one side of an origin in the
  // middle: a height of 1000 leaves 452.
  const double room = stage->stageHeight() / 2 - 2 * (RIM + TIP);
  list->setWidth(std::min(widthOf(names), stage->stageWidth() - 2 * RIM));
  list->setHeight(std::min({static_cast<double>(names.size()) * rt::plain::height, LIST_HEIGHT, room}));
  list->setSelectedIndex(selected);
  const rt::Ref<Callout> callout = show(list, origin);
  if (selected > 0) list->scrollToIndex(selected);
  // Holds a plain pointer, because the callout owns the list and a counted reference would close a
  // circle.
  list->tapped = [callout = callout.get(), picked = std::move(picked)](int index) {
    // Closing may destroy the list and this function with it, so the callback is copied to the
    // stack first.
    const auto tell = picked;
    callout->close();
    tell(index);
  };
  return callout;
}

Callout::Callout(rt::Ref<rt::DisplayObject> content, rt::DisplayObject& origin) {
  setName("callout");
  const rt::Stage& stage = *origin.stage();
  // Unseen but as large as the stage, it catches the touches beside the panel. As the first child
  // it lies behind the content.
  const auto around = rt::make<rt::Quad>(stage.stageWidth(), stage.stageHeight(), 0u);
  around->setAlpha(0);
  around->setName("aroundCallout");
  addChild(around);

  // A control may not have worked out its size yet, and the size is read next.
  if (auto* control = dynamic_cast<rt::Control*>(content.get())) control->validate();
  const rt::Point size = rt::takenSize(*content) + rt::Point{2 * RIM, 2 * RIM};
  const rt::Rect at = origin.bounds(nullptr);
  // Below if it fits there or there is at least as much room as above. On a stage 600 high, an
  // origin from 400 to 440 leaves 160 below; a panel of 200 needs 214, so it goes above, at 186.
  const bool isBelow = stage.stageHeight() - at.bottom() >= std::min(size.y + TIP, at.y);
  // The inner `max` keeps the upper limit from falling below the lower one when the panel is wider
  // than the stage, which `clamp` doesn't allow.
  const double x =
      std::clamp(at.centre().x - size.x / 2, LINE, std::max(stage.stageWidth() - size.x - LINE, LINE));
  const double y = std::clamp(isBelow ? at.bottom() + TIP : at.y - TIP - size.y, 0.0,
                              std::max(stage.stageHeight() - size.y, 0.0));

  const auto tip = rt::make<rt::Shape>(2 * TIP, 2 * TIP, 0.0);
  tip->setPivot(TIP, TIP);
  // An eighth of a turn, in radians, stands the square on its corner. Its centre lies 7 inside the
  // plate, which covers the rest, so that about 13 stick out.
  tip->setRotation(0.7854);
  tip->setFill(rt::plain::rim);
  tip->setPosition(std::clamp(at.centre().x, x + 2 * TIP, x + size.x - 2 * TIP),
                   isBelow ? y + TIP / 2 : y + size.y - TIP / 2);
  addChild(tip);
  const auto plate = rt::make<rt::Shape>(size.x, size.y, rt::plain::corner);
  plate->setFill(rt::plain::bright);
  plate->setLine(LINE, rt::plain::rim);
  plate->setPosition(x, y);
  addChild(plate);
  content->setPosition(x + RIM, y + RIM);
  addChild(std::move(content));

  around->on("touch", *this, [this](rt::Event& event) {
    if (rt::Touch::tapped(event)) close();
  });
  origin.on<&Callout::close>("removedFromStage", *this);
  origin.stage()->on<&Callout::close>("resize", *this);
}

void Callout::close() {
  removeFromParent(true);
}

}  // namespace match
