#include "features/panel/SocialPanelEventsTab.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/panel/SocialPanelButton.h"
#include "features/panel/SocialPanelEventRow.h"
#include "runtime/core/Failure.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// Parts the rows by what their players may expect.
class SocialPanelEventLabelRow : public BaseUiElement {
 public:
  SocialPanelEventLabelRow(uint32_t color, std::string text) : _color(color), _label(std::move(text)) {
    setUsingOriginalSizeFunction(true);
  }
  static const rt::Class& type() {
    using Row = SocialPanelEventLabelRow;
    static const rt::Class& type =
        rt::Class::define<Row>("match.SocialPanelEventLabelRow", BaseUiElement::type())
            .fields<&Row::_banner, &Row::_text>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override {
    BaseUiElement::onCreated();
    buildLayout("SocialPanelEventsLabelRow");
    _banner->setColor(_color);
    _text->setText(_label);
  }

 private:
  const uint32_t _color;
  const std::string _label;
  rt::Ref<rt::Quad> _banner;
  rt::Ref<rt::TextField> _text;
};
RT_CLASS(SocialPanelEventLabelRow)
USES_LAYOUT(SocialPanelEventLabelRow, "SocialPanelEventsLabelRow")

// From the top, among rows that wait for the same; others follow them.
constexpr std::string_view ORDER[] = {
    "progression_event",       "epic_fiesta",      "collection_event",   "streak", "mystery_box",
    "mystery_box_next_reward", "piggy_bank_event", "daily_reward_event", "sale"};

auto placeOf(std::string_view type) {
  return std::find(std::begin(ORDER), std::end(ORDER), type) - std::begin(ORDER);
}

}  // namespace

const rt::Class& SocialPanelEventsTab::type() {
  static const rt::Class& type =
      rt::Class::define<SocialPanelEventsTab>("match.SocialPanelEventsTab", SocialPanelTab::type())
          .constructor<std::string, std::string>();
  return type;
}
RT_CLASS(SocialPanelEventsTab)
USES_LAYOUT(SocialPanelEventsTab, "SocialPanelEventsLayout", "scrollContainer", "no_event_text",
            "more_event_text", "companion")

void SocialPanelEventsTab::addSelfToLayout(rt::Container& mainLayout) {
  SocialPanelTab::addSelfToLayout(mainLayout);
  constexpr double X = 150, Y = 140;
  setPosition(X, Y);
  _scrollContainer = _layoutSprite->find<rt::ScrollContainer>("scrollContainer");
  _noEventText = _layoutSprite->find("no_event_text");
  _moreEventText = _layoutSprite->find("more_event_text");
  _scrollContainer->setHorizontalPolicy(rt::ScrollPolicy::off);
  _scrollContainer->setHeight(roomHeight() - _scrollContainer->y());
  initContents();
  rt::EventDispatcher& bus = UiKit::instance().bus;
  bus.on<&SocialPanelEventsTab::initContents>(NotificationType::CRM_SALE_UPDATED, *this);
  bus.on<&SocialPanelEventsTab::initContents>(NotificationType::UPDATE_SOCIAL_PANEL_EVENTS, *this);
}

void SocialPanelEventsTab::clear() {
  _scrollContainer->removeChildren(0, -1, true);
}

void SocialPanelEventsTab::initContents() {
  std::vector<EventRow> rows;
  for (LiveFeature* feature : Singleton::instance().features().all()) {
    rt::Failure::guard("an event of the side panel", [&] {
      if (std::optional<EventRow> row = feature->getSocialPanelEventRowData())
        rows.push_back(std::move(*row));
    });
  }
  std::stable_sort(rows.begin(), rows.end(), [](const EventRow& one, const EventRow& other) {
    return placeOf(one.type) < placeOf(other.type);
  });
  showRows(rows);
}

void SocialPanelEventsTab::showRows(const std::vector<EventRow>& rows) {
  clear();
  _contentsCount = static_cast<int>(std::count_if(rows.begin(), rows.end(), [](const EventRow& row) {
    return row.status != EventRow::Status::IN_PROGRESS;
  }));
  if (SocialPanelButton* button = tabButton()) button->notifyButton(_contentsCount);

  const bool isShort = rows.size() < CURRENT_CAP_FOR_SCROLL;
  _noEventText->parent()->setVisible(isShort);
  _noEventText->setVisible(rows.empty());
  _moreEventText->setVisible(isShort && !rows.empty());
  _scrollContainer->setVerticalPolicy(isShort ? rt::ScrollPolicy::off : rt::ScrollPolicy::automatic);
  if (!UiKit::instance().loader->sceneExists("social_panel")) return;
  rt::Failure::guard("the rows of the events", [&] {
    using Status = EventRow::Status;
    addRows(rows, Status::UNCLAIMED, "social_panel_unclaimed_event", UNCLAIMED_COLOR);
    addRows(rows, Status::NEW_EVENT, "social_panel_new_event", NEW_EVENTS_COLOR);
    addRows(rows, Status::IN_PROGRESS, "social_panel_in_progress_event", IN_PROGRESS_COLOR);
  });
  if (isShort) placeWaiting();
}

// The words and the companion below the rows move up on a short page, and go where the rows need their room.
void SocialPanelEventsTab::placeWaiting() {
  rt::DisplayObject& waiting = *_noEventText->parent();
  const double end = _layoutSprite->find("companion")->bounds(&waiting).bottom();
  waiting.setY(std::min(0.0, roomHeight() - end));
  _scrollContainer->validate();
  const int count = _scrollContainer->childCount();
  const double rowsEnd = count == 0 ? 0 : _scrollContainer->childAt(count - 1)->bounds().bottom();
  waiting.setVisible(rowsEnd <= waiting.y() + _moreEventText->bounds().y);
}

void SocialPanelEventsTab::addRows(const std::vector<EventRow>& rows, EventRow::Status status,
                                   std::string_view label, uint32_t color) {
  bool hasLabel = false;
  for (const EventRow& row : rows) {
    if (row.status != status) continue;
    if (!std::exchange(hasLabel, true))
      _scrollContainer->addChild(rt::make<SocialPanelEventLabelRow>(color, TextManager().getText(label)));
    _scrollContainer->addChild(rt::make<SocialPanelEventRow>(row, *this));
  }
}

}  // namespace match
