/*
 * Runs the panel tab in which players leaf through the costumes, put one on and see what its help
 * costs. addSelfToLayout makes one row per costume, each a page of the scroller, and _index says
 * which is shown; shown() turns that into the costume that the buttons act on. Swipes, arrows and
 * messages on the bus all end in updatePanelState, which redraws the page for energy or for
 * charges. Opening the tab also starts a tutorial when one is due.
 */
#include "features/costumes/SocialPanelCostumesTab.h"

#include <algorithm>
#include <cmath>

#include "app/GameCommand.h"
#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/Perk.h"
#include "features/costumes/popups/CostumeChargePopup.h"
#include "features/costumes/popups/CostumesPopUp.h"
#include "features/costumes/popups/GlobalEnergyNeedMoreEnergyPopUp.h"
#include "features/panel/SocialPanelButton.h"
#include "features/profile/User.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double X = 140, TURN = 0.15, FAINT = 0.6;
// What the layout was drawn for.
constexpr double FACE_WIDTH = 480, FACE_HEIGHT = 720;
// In seconds, for a ribbon to come or go.
constexpr double FADES = 0.25;

void fade(rt::DisplayObject& ribbon, double alpha) {
  rt::Tweens& tweens = UiKit::tweens();
  // A swipe may begin while a ribbon is still coming. Without this, both tweens would pull at the
  // same alpha.
  tweens.killTweensOf(ribbon);
  tweens.tween(ribbon, FADES).to("alpha", alpha);
}

void showRibbon(rt::Container& ribbons, const std::string& rarity) {
  rt::DisplayObject* ribbon = ribbons.child(rarity);
  // Only a ribbon that was hidden starts from nothing. One that is showing goes on from its
  // present alpha, so a mere refresh doesn't make it flicker.
  if (ribbon && !ribbon->isVisible()) ribbon->setAlpha(0);
  DisplayUtils::showOnly(ribbons, rarity);
  if (ribbon) fade(*ribbon, 1);
}

}  // namespace

const rt::Class& SocialPanelCostumesTab::type() {
  using Me = SocialPanelCostumesTab;
  static const rt::Class& type =
      rt::Class::define<Me>("match.SocialPanelCostumesTab", SocialPanelTab::type())
          .constructor<std::string, std::string>()
          .fields<&Me::_costumeOn, &Me::_costumeOff, &Me::_progressBar, &Me::_rarity, &Me::_energy,
                  &Me::_buttonCharge, &Me::_bar, &Me::_energyIconEnabled, &Me::_chargesText,
                  &Me::_costumeName, &Me::_costumeDescription, &Me::_plusEnergyEnabledAmount,
                  &Me::_plusEnergyDisabledAmount, &Me::_scrollContainer, &Me::_buttonLeft, &Me::_buttonRight,
                  &Me::_buttonSelect, &Me::_costumeHelp, &Me::_fullNoEnergyGreenButton>();
  return type;
}
RT_CLASS(SocialPanelCostumesTab)
USES_LAYOUT(SocialPanelCostumesTab, "SocialPanelCostumesLayout", "lockDesc", "select", "deselect", "disable",
            "enabled", "disabled")

CostumeManager& SocialPanelCostumesTab::costumes() const {
  // There has to be a CostumeManager whenever the tab is used, since this isn't checked.
  return *CostumeManager::current();
}

void SocialPanelCostumesTab::addSelfToLayout(rt::Container& mainLayout) {
  SocialPanelTab::addSelfToLayout(mainLayout);
  setX(X);
  // Shrinks what doesn't fit, but never enlarges: a room of 576 gives 0.8, one of 900 stays at 1.
  const double scale = std::min(1.0, roomHeight() / FACE_HEIGHT);
  for (const auto& face : {_costumeOn, _costumeOff}) {
    face->setScale(scale);
    // Half of the width lost goes to the left, to keep the face centred: at 0.8 that is 480 * 0.2
    // / 2 = 48.
    face->setX(face->x() + FACE_WIDTH * (1 - scale) / 2);
  }
  // Has to be read before the first updatePanelState, because showCharges clips this bar and works
  // from its full width.
  _initialBarWidth = _bar->width();
  _scrollContainer->setVerticalPolicy(rt::ScrollPolicy::off);
  _scrollContainer->setSnapsToPages(true);
  for (const rt::Ref<Costume>& costume : costumes().getCostumes()) {
    const auto row = rt::make<SocialPanelCostumeRow>(costume->id);
    // Each row starts a whole width after the last, so that page numbers and indexes in _rows are
    // the same.
    row->setX(_scrollContainer->width() * static_cast<double>(_rows.size()));
    _rows.push_back(row);
    _scrollContainer->addChild(row);
  }
  _scrollContainer->on("scrollStart", *this, [this](rt::Event&) {
    // The ribbon belongs to a single costume and doesn't move with the pages. It goes while they
    // move, and updatePanelState brings the right one back.
    for (int i = 0; i < _rarity->childCount(); ++i) fade(*_rarity->childAt(i), 0);
  });
  _scrollContainer->on("scrollComplete", *this, [this](rt::Event&) {
    // A swipe moves the pages without scrollToIndex, so the index is taken from the scroller once
    // it rests.
    _index = _scrollContainer->pageX();
    updatePanelState();
  });
  const auto onTap = [this](const rt::Ref<rt::Button>& button, auto action) {
    button->on("triggered", *this, [action](rt::Event&) { action(); });
  };
  // Neither arrow checks for the ends, as scrollToIndex clamps.
  onTap(_buttonLeft, [this] { scrollToIndex(_index - 1, TURN); });
  onTap(_buttonRight, [this] { scrollToIndex(_index + 1, TURN); });
  onTap(_buttonSelect, [this] { onSelect(); });
  onTap(_costumeHelp, [this] { closeSocialPanel([] { rt::make<CostumesPopUp>()->displayPopUp(); }); });
  onTap(_fullNoEnergyGreenButton, [] { rt::make<GlobalEnergyNeedMoreEnergyPopUp>()->displayPopUp(); });
  // Only the "enabled" look listens, so a tap does nothing while "disabled" is shown.
  _buttonCharge->find("enabled")->on("triggered", *this, [this](rt::Event&) { onCharge(); });
  rt::EventDispatcher& bus = UiKit::instance().bus;
  bus.on(NotificationType::TUTORIAL_HIGHLIGHT_COSTUME, *this, [this](rt::Event&) { highlight(false); });
  bus.on(NotificationType::TUTORIAL_HIGHLIGHT_ENERGY, *this, [this](rt::Event&) { highlight(true); });
  // Charges, costumes and energy can change from elsewhere while the tab exists, and each of them
  // may alter the page that is shown.
  for (const NotificationType::Name change :
       {NotificationType::CHARGE_BUY, NotificationType::COSTUME_UPDATE, NotificationType::ENERGY_CHANGE})
    bus.on<&SocialPanelCostumesTab::updatePanelState>(change, *this);
  bus.on<&SocialPanelCostumesTab::updateGlow>(NotificationType::COSTUME_UPDATE, *this);
  updatePanelState();
}

// ---- Its pages

Costume* SocialPanelCostumesTab::shown() const {
  // A negative index turns into a huge one here, so the one comparison catches both ends. Null
  // also means that there are no rows.
  const auto index = static_cast<size_t>(_index);
  return index < _rows.size() ? costumes().getCostume(_rows[index]->costumeId()) : nullptr;
}

void SocialPanelCostumesTab::scrollToIndex(int index, double seconds) {
  // With no rows the upper bound would be -1; the inner max keeps it at 0, since clamp needs its
  // bounds in order.
  _index = std::clamp(index, 0, std::max(0, static_cast<int>(_rows.size()) - 1));
  _scrollContainer->scrollToPage(_index, 0, seconds);
  updatePanelState();
}

void SocialPanelCostumesTab::scrollTo(const Costume* costume) {
  // Jumps there at once. For null, or a costume that has no row, the page stays as it is.
  for (size_t i = 0; costume && i < _rows.size(); ++i)
    if (_rows[i]->costumeId() == costume->id) scrollToIndex(static_cast<int>(i), 0);
}

// There is something to learn here.
void SocialPanelCostumesTab::updateGlow() {
  const CostumeManager& all = costumes();
  // An open tab is left alone, as setOpen has just put its glow out. The button is null until
  // setTabButton was called.
  if (tabButton() && !isOpen())
    tabButton()->setGlowing(
        all.minLevelCompleted() &&
        (all.canShowPartTutorial() || all.canShowcostumeCompleteTutorial() || all.canShowEnergyTutorial()));
}

void SocialPanelCostumesTab::setTabButton(SocialPanelButton* button) {
  SocialPanelTab::setTabButton(button);
  // Earlier updates had no button to light, so what they would have shown is made up for here.
  updateGlow();
}

void SocialPanelCostumesTab::setOpen(bool open) {
  SocialPanelTab::setOpen(open);
  if (!open) return;
  if (tabButton()) tabButton()->setGlowing(false);
  const bool isUnlocked = costumes().minLevelCompleted();
  _costumeOn->setVisible(isUnlocked);
  _costumeOff->setVisible(!isUnlocked);
  dynamic_cast<rt::TextField&>(*_costumeOff->find("lockDesc"))
      .setText(
          StringUtil::replace(TextManager().getText("costume_level_50_unlock"), {costumes().minLevel()}));
  if (isUnlocked) teach();
  updatePanelState();
}

// The first part, the first whole costume, or else what is worn.
void SocialPanelCostumesTab::teach() {
  CostumeManager& all = costumes();
  if (all.canShowPartTutorial()) {
    const auto found = std::find_if(all.getCostumes().begin(), all.getCostumes().end(),
                                    [](const auto& each) { return each->isCompleteOrHasPart(); });
    // The scrolling has to come before the tutorial starts, so that it finds its costume on the
    // page. It also redraws the panel, and as canShowPartTutorial still holds then, showEnergy
    // keeps its own lesson back.
    scrollTo(found->get());
    all.startTutorial(CostumeManager::TUTORIAL_EARN_COSTUME);
  } else if (all.canShowcostumeCompleteTutorial()) {
    scrollTo(all.getCostume(
        ModelManager::instance().data(ModelManager::COSTUME_CONFIG)["FTUE"]["costumeId"].text()));
    all.startTutorial(CostumeManager::TUTORIAL_COMPLETE_COSTUME);
  } else {
    // When none is worn this is null, and the page from last time stays.
    scrollTo(all.getEquipedCostume());
  }
}

// ---- What it says of a costume

void SocialPanelCostumesTab::updatePanelState() {
  // The arrows are set before the costume is looked up, so they are right without one too. Of 3
  // pages, the one with index 2 has no right arrow, as 2 + 1 isn't less than 3.
  _buttonLeft->setVisible(_index > 0);
  _buttonRight->setVisible(_index + 1 < static_cast<int>(_rows.size()));
  const Costume* costume = shown();
  if (!costume) return;
  const TextManager texts;
  const Perk* perk = costumes().perkOf(*costume);
  const bool isWorn = costumes().getEquipedCostume() == costume;
  _costumeName->setText(texts.getText(costume->name));
  _costumeDescription->setText(perk ? perk->description() : "");
  showRibbon(*_rarity, costume->rarity);
  // Whether the costume is complete goes first: one that lacks parts can't be chosen, whatever
  // else holds.
  DisplayUtils::showOnly(*_buttonSelect, !costume->isComplete() ? "disable" : isWorn ? "deselect" : "select");
  _buttonSelect->setTouchable(costume->isComplete());
  // Energy and charges exclude each other, so one display hides the other. The charge button also
  // needs "chargable" in the config.
  const bool hasEnergy = costumes().energy().globalEnergyEnabled();
  _energy->setVisible(hasEnergy);
  _progressBar->setVisible(!hasEnergy);
  _buttonCharge->setVisible(!hasEnergy &&
                            ModelManager::instance().data(ModelManager::COSTUME_CONFIG)["chargable"]);
  if (hasEnergy)
    showEnergy(*costume);
  else
    showCharges(*costume);
}

void SocialPanelCostumesTab::showEnergy(const Costume& costume) {
  const bool isEnough = costumes().hasEnoughEnergy(costume);
  const std::string cost = std::to_string(costume.globalEnergy);
  // Both looks get the cost, but only one is visible: with the energy icon when there is enough,
  // or with the green button that leads to more.
  _plusEnergyEnabledAmount->setText(cost);
  _plusEnergyDisabledAmount->setText(cost);
  for (rt::DisplayObject* shown :
       {_energyIconEnabled.get(), static_cast<rt::DisplayObject*>(_plusEnergyEnabledAmount.get())})
    shown->setVisible(isEnough);
  for (rt::DisplayObject* shown : {static_cast<rt::DisplayObject*>(_fullNoEnergyGreenButton.get()),
                                   static_cast<rt::DisplayObject*>(_plusEnergyDisabledAmount.get())})
    shown->setVisible(!isEnough);
  // One lesson at a time, and this one can wait.
  const bool isTaught = costumes().canShowPartTutorial() || costumes().canShowcostumeCompleteTutorial() ||
                        Singleton::instance().questions().isTutorialRunning();
  // Messages on the bus redraw a closed tab as well, and a lesson must not start where nobody sees
  // it.
  if (!isEnough && isOpen() && !isTaught)
    costumes().startTutorial(CostumeManager::TUTORIAL_MORE_ENERGY_COSTUME);
}

void SocialPanelCostumesTab::showCharges(const Costume& costume) {
  // At least 1, because it divides below. The text further down still shows the real total.
  const int total = std::max(1, costume.totalCharges);
  _progressBar->setAlpha(costume.isComplete() ? 1 : FAINT);
  // The clip is in the bar's own units, so the measured size is divided by its scale. For a width
  // of 200 at scale 0.5 with 3 of 4 charges, that is 200 / 0.5 * 3 / 4 = 300.
  _bar->setClip({0, 0, _initialBarWidth / _bar->scaleX() * costume.currentCharges() / total,
                 _bar->height() / _bar->scaleY()});
  _chargesText->setText(rt::join(costume.currentCharges(), '/', costume.totalCharges));
  // A negative price means that charges can't be bought, while 0 is allowed. A full costume has
  // nothing to buy either.
  const bool canCharge = costume.isComplete() && costume.currentCharges() < costume.totalCharges &&
                         costume.lollipopPerCharge >= 0;
  DisplayUtils::showOnly(*_buttonCharge, canCharge ? "enabled" : "disabled");
}

void SocialPanelCostumesTab::onSelect() {
  const Costume* costume = shown();
  if (!costume) return;
  // The one button does both: a tap on the costume that is worn takes it off, and any other is put
  // on.
  if (costumes().getEquipedCostume() == costume)
    costumes().unEquipCostume();
  else
    costumes().equipCostume(costume->id);
}

void SocialPanelCostumesTab::onCharge() {
  Costume* costume = shown();
  if (!costume) return;
  Singleton& singleton = Singleton::instance();
  // Sent before the popup opens, so it holds the balance that the player had at the tap.
  singleton.questions().trackEvent(
      "APP_ITEM_CLICKED", rt::Value::object({{"item_id", costume->id + "_perkRecharge"},
                                             {"hc_bal", std::to_string(singleton.user()->lollipops())}}));
  rt::make<CostumeChargePopup>(*costume)->displayPopUp();
}

// A tutorial wants them to be seen in its dark.
void SocialPanelCostumesTab::highlight(bool withEnergy) {
  const Costume* costume = shown();
  if (!costume) return;
  GameCommandDispatcher& commands = GameCommandDispatcher::instance();
  // Parts are numbered from 1, so the last one is partCount itself. The holes are found by picture
  // name, which is why the costume being taught has to be the one shown.
  for (int part = 1; part <= costume->partCount(); ++part)
    commands.executeCommandFromString("addHole -type image -name " + costume->partAsset(part));
  if (withEnergy) commands.executeCommandFromString("addHole -type image -name costume_charge_icon_bnw_plus");
}

}  // namespace match
