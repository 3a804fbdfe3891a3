#include "features/store/popups/StorePopupAlt.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/profile/User.h"
#include "features/store/StoreManager.h"
#include "features/store/popups/StoreBundleRow.h"
#include "features/store/popups/StoreGlazepassBundleRow.h"
#include "features/store/popups/StoreRowAlt.h"
#include "runtime/core/Log.h"
#include "runtime/system/Links.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// What the layout was drawn for, and how high a page must be that everything finds room on it: on tablets it
// is smaller, and wider than its layout. In a wide window the shop stands in the middle, as on a tablet:
// names and prices belong together.
constexpr double STORE_WIDTH = 640, STORE_HEIGHT = 960, LEAST_HEIGHT = 1138, MOST_WIDTH = 854;
// In pixels a point. Smaller than this nobody can read a row: then the page scrolls.
constexpr double LEAST_ROW_PIXELS = 0.36;
// At both sides of the rows.
constexpr double MARGIN = 20;

double pageScale() {
  return std::min(LayoutUtils::stageWidth() / STORE_WIDTH, LayoutUtils::stageHeight() / LEAST_HEIGHT);
}

double pageWidth() {
  return std::min(LayoutUtils::stageWidth() / pageScale(), MOST_WIDTH);
}

}  // namespace

const rt::Class& StorePopupAlt::type() {
  using Popup = StorePopupAlt;
  static const rt::Class& type =
      rt::Class::define<Popup>("com.vessoria.match.ui.popup.StorePopupAlt", BaseStorePopup::type())
          .constructor<int>()
          .fields<&Popup::_banner, &Popup::_bannerText, &Popup::_coins, &Popup::_coinAmount,
                  &Popup::_scrollContainer, &Popup::_bottomPart, &Popup::_moreButton,
                  &Popup::_storeDisclosure, &Popup::_disclosureText>();
  return type;
}
RT_CLASS(StorePopupAlt)
USES_LAYOUT(StorePopupAlt, "StorePopupLayout", "awning")

void StorePopupAlt::init(bool refresh) {
  buildLayout("StorePopupLayout");
  _moreButton->on<&StorePopupAlt::onMore>("triggered", *this);
  _storeDisclosure->on<&StorePopupAlt::onDisclosure>("triggered", *this);
  showCoins();
  arrange();
  fill();
  // The player may just have bought the pass on another device.
  const GameQuestions& questions = Singleton::instance().questions();
  if (!refresh && questions.isSeasonPassOffered()) questions.syncSocialSession();
  BaseStorePopup::init(refresh);
}

void StorePopupAlt::centerPopUp() {
  setPivot(0, 0);
  setPosition((LayoutUtils::stageWidth() - STORE_WIDTH * pageScale()) / 2, 0);
  setScale(pageScale());
}

void StorePopupAlt::initListeners() {
  BaseStorePopup::initListeners();
  _notificationDispatcher.on<&StorePopupAlt::showCoins>(NotificationType::LOLLIPOPS_CHANGE, *this);
}

void StorePopupAlt::showCoins() {
  _coinAmount->setText(std::to_string(Singleton::instance().user()->lollipops()));
}

// The awning reaches up behind a notch; what is below keeps to the lower edge, or to a home bar.
void StorePopupAlt::arrange() {
  const double pixels = LayoutUtils::contentScaleFactor() * pageScale();
  const double notch = NotchUtil::Y_OFFSET() / pixels;
  const double bar = PlatformUtil::safeAreaInset.bottom / pixels;
  const double below = LayoutUtils::stageHeight() / pageScale() - bar - STORE_HEIGHT;
  rt::DisplayObject& awning = *_banner->child("awning");
  const double reach = awning.height() + notch;
  const double width = pageWidth();
  awning.setWidth(width);
  awning.setHeight(reach);
  awning.setY(reach / 2 - notch);
  _banner->setY(notch);
  _exitButton->setX(_exitButton->x() + (width - STORE_WIDTH) / 2);

  const bool hasPage = !GameConfig::PRIVACY_URL.empty();
  _storeDisclosure->setVisible(hasPage);
  _storeDisclosure->setY(_storeDisclosure->y() + below);
  const double top = _scrollContainer->y() + notch;
  const double rest = hasPage ? _storeDisclosure->bounds().y : STORE_HEIGHT + below + bar;
  const double bottom = _isExtended ? rest : _scrollContainer->y() + _scrollContainer->height() + below;
  _bottomPart->setVisible(!_isExtended);
  _bottomPart->setY(below);
  _scrollContainer->setX((STORE_WIDTH - width) / 2);
  _scrollContainer->setWidth(width);
  _scrollContainer->setY(top);
  _scrollContainer->setHeight(bottom - top);
  // The rows run on behind the bar, and the last one comes to rest above it.
  if (!_isExtended || hasPage) return;
  auto& lines = dynamic_cast<rt::VerticalLayout&>(*_scrollContainer->layout());
  lines.setPaddingBottom(lines.paddingBottom() + bar);
}

void StorePopupAlt::fill() {
  _scrollContainer->removeChildren(0, -1, true);
  StoreManager& store = *Singleton::instance().storeManager();
  StoreTierDef& tiers = store.storeTier();
  const StoreTierDef::Tier tier =
      _isExtended ? tiers.extend() : tiers.getConditionalTier(store.lastPurchasedSku(), _minAmount);
  const auto packOf = [&store](std::string_view type, const std::string& sku) {
    const StoreManager::Item pack = store.getStoreObjectByTypeSku(type, sku);
    if (!pack) rt::logWarning(sku, " isn't for sale: it's unknown, or holds what the game doesn't have");
    return pack;
  };
  for (const std::string& sku : tier.bundles) {
    const StoreManager::Item pack = packOf(StoreManager::BUNDLE, sku);
    if (!pack || !pack->visible || !store.isOfUse(*pack)) continue;
    if (pack->data["type"].text() != StoreManager::GLAZEPASS)
      _scrollContainer->addChild(rt::make<StoreBundleRow>(pack));
    else if (Singleton::instance().questions().isSeasonPassOffered())
      _scrollContainer->addChild(rt::make<StoreGlazepassBundleRow>(pack));
  }
  for (const std::string& sku : tier.currencies) {
    if (const StoreManager::Item pack = packOf(StoreManager::CURRENCY, sku))
      _scrollContainer->addChild(rt::make<StoreRowAlt>(pack));
  }
  fit();
}

// Both pages show rows of one size, as wide as the stage allows.
void StorePopupAlt::fit() {
  const int count = _scrollContainer->childCount();
  if (!_isExtended) {
    const auto& lines = dynamic_cast<const rt::VerticalLayout&>(*_scrollContainer->layout());
    double rows = 0;
    for (int i = 0; i < count; ++i) rows += _scrollContainer->childAt(i)->height();
    const double room = _scrollContainer->height() - lines.paddingTop() - lines.paddingBottom() -
                        lines.gap() * std::max(0, count - 1);
    const double least = LEAST_ROW_PIXELS / (LayoutUtils::contentScaleFactor() * pageScale());
    _rowScale = std::clamp(room / std::max(rows, 1.0), std::min(least, 1.0), 1.0);
    if (rows * _rowScale > room) raiseCoins(room);
  }
  const double width = (_scrollContainer->width() - 2 * MARGIN) / _rowScale;
  for (int i = 0; i < count; ++i) {
    auto& row = dynamic_cast<BaseStoreRow&>(*_scrollContainer->childAt(i));
    row.widen(width - row.width());
    row.setScale(_rowScale);
  }
}

// Whoever is short of coins sees some at once; what doesn't fit are bundles.
void StorePopupAlt::raiseCoins(double room) {
  rt::Container& list = *_scrollContainer;
  const auto isCoins = [&](int i) { return dynamic_cast<StoreRowAlt*>(list.childAt(i)) != nullptr; };
  int bundles = 0;
  double rows = 0;
  for (int i = 0; i < list.childCount(); ++i) {
    bundles += !isCoins(i);
    rows += list.childAt(i)->height() * _rowScale;
  }
  if (bundles == list.childCount()) return;
  for (int place = list.childCount() - 1; bundles > 0 && rows > room; --bundles, --place) {
    rt::DisplayObject& last = *list.childAt(bundles - 1);
    rows -= last.height() * _rowScale;
    list.setChildIndex(last, place);
  }
}

// There is no other way out of it, so each one counts.
void StorePopupAlt::onExitCallback() {
  BaseStorePopup::onExitCallback();
  onCloseButton();
}

void StorePopupAlt::onMore() {
  if (_isExtended) return;
  _isExtended = true;
  refresh();
}

void StorePopupAlt::onDisclosure() {
  UiKit::instance().engine.system.links.open(GameConfig::PRIVACY_URL);
}

}  // namespace match
