#include "features/panel/SocialPanelInventoryTab.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "features/Singleton.h"
#include "features/panel/SocialPanelButton.h"
#include "features/store/StoreManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr size_t BOOSTERS_IN_ROW = 3;

// Those from before a level first, each picture once.
std::vector<rt::Ref<AbstractStoreObject>> boosters() {
  const StoreManager& store = *Singleton::instance().storeManager();
  std::vector<rt::Ref<AbstractStoreObject>> found;
  for (const auto& [type, leftOut] : {std::pair{StoreManager::PREGAME_BOOSTER, "plus_extra_time"},
                                      std::pair{StoreManager::BOOSTER, "plus_extra_moves"}}) {
    for (const StoreManager::Item& item : store.getStoreItems(type)) {
      const auto looksAlike = [&](const auto& other) { return other->asset == item->asset; };
      if (item->name != leftOut && std::none_of(found.begin(), found.end(), looksAlike))
        found.push_back(item);
    }
  }
  return found;
}

}  // namespace

// ---- A row

const rt::Class& SocialPanelInventoryRow::type() {
  static const rt::Class& type =
      rt::Class::define<SocialPanelInventoryRow>("match.SocialPanelInventoryRow", BaseUiElement::type())
          .fields<&SocialPanelInventoryRow::_containers>();
  return type;
}
RT_CLASS(SocialPanelInventoryRow)
USES_LAYOUT(SocialPanelInventoryRow, "SocialPanelInventoryRowLayout", "placeholder")

SocialPanelInventoryRow::SocialPanelInventoryRow(Boosters boosters) : _boosters(std::move(boosters)) {
  setUsingOriginalSizeFunction(true);
}

void SocialPanelInventoryRow::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("SocialPanelInventoryRowLayout");
  for (size_t i = 0; i < _boosters.size(); ++i) {
    auto& container = dynamic_cast<rt::Container&>(*_containers->childAt(static_cast<int>(i)));
    rt::DisplayObject* placeholder = container.child("placeholder");
    const auto place = rt::make<BoostInventory>(_boosters[i]);
    place->setPivot(place->width() / 2, place->height() / 2);
    place->setPosition(placeholder->x(), placeholder->y());
    place->setScale(placeholder->height() / place->height());
    container.addChildAt(place, container.childIndex(*placeholder));
    placeholder->removeFromParent(true);
    _places.push_back(place);
  }
}

void SocialPanelInventoryRow::refreshRow() {
  for (const rt::Ref<BoostInventory>& place : _places) place->refreshCount();
}

// ---- The tab

const rt::Class& SocialPanelInventoryTab::type() {
  static const rt::Class& type =
      rt::Class::define<SocialPanelInventoryTab>("match.SocialPanelInventoryTab", SocialPanelTab::type())
          .constructor<std::string, std::string>();
  return type;
}
RT_CLASS(SocialPanelInventoryTab)
USES_LAYOUT(SocialPanelInventoryTab, "SocialPanelInventoryLayout", "scrollContainer")

void SocialPanelInventoryTab::addSelfToLayout(rt::Container& mainLayout) {
  SocialPanelTab::addSelfToLayout(mainLayout);
  constexpr double X = 155, Y = 140;
  setPosition(X, Y);
  _scrollContainer = _layoutSprite->find<rt::ScrollContainer>("scrollContainer");
  _scrollContainer->setHorizontalPolicy(rt::ScrollPolicy::off);
  _scrollContainer->setHeight(roomHeight() - _scrollContainer->y());
  initContents();
  rt::EventDispatcher& bus = UiKit::instance().bus;
  bus.on<&SocialPanelInventoryTab::onInventoryChange>(NotificationType::PURCHASE_COMPLETE, *this);
  bus.on<&SocialPanelInventoryTab::onInventoryChange>(NotificationType::BOOSTERS_CHANGE, *this);
}

void SocialPanelInventoryTab::clear() {
  _rows.clear();
  _scrollContainer->removeChildren(0, -1, true);
}

void SocialPanelInventoryTab::initContents() {
  clear();
  const std::vector<rt::Ref<AbstractStoreObject>> all = boosters();
  for (size_t i = 0; i < all.size(); i += BOOSTERS_IN_ROW) {
    const auto first = all.begin() + static_cast<std::ptrdiff_t>(i);
    const auto count = static_cast<std::ptrdiff_t>(std::min(BOOSTERS_IN_ROW, all.size() - i));
    _rows.push_back(
        rt::make<SocialPanelInventoryRow>(SocialPanelInventoryRow::Boosters(first, first + count)));
    _scrollContainer->addChild(_rows.back());
  }
}

// An open tab keeps its rows: somebody may have a finger on them.
void SocialPanelInventoryTab::onInventoryChange(rt::Event& event) {
  if (!event.data()) return;
  if (!isOpen()) return initContents();
  for (const rt::Ref<SocialPanelInventoryRow>& row : _rows) row->refreshRow();
}

// ---- Its button, the first time

void SocialPanelInventoryTab::setTabButton(SocialPanelButton* button) {
  SocialPanelTab::setTabButton(button);
  if (button) button->setGlowing(!Singleton::instance().storeManager()->firstTimeShowInventory());
}

void SocialPanelInventoryTab::setOpen(bool open) {
  SocialPanelTab::setOpen(open);
  StoreManager& store = *Singleton::instance().storeManager();
  if (!store.firstTimeShowInventory()) store.setFirstTimeShowInventory(true);
  if (tabButton()) tabButton()->setGlowing(false);
}

}  // namespace match
