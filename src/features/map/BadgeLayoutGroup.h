#pragma once

#include <map>
#include <string>
#include <string_view>

#include "features/map/BadgeCycle.h"
#include "features/map/BadgesScrollElement.h"
#include "runtime/controls/LayoutGroup.h"

namespace match {

// The badges along the left edge of a map, one of a kind at most. Whoever has something to offer adds its
// badge, here or from anywhere by "addBadgeRequest", and shows, hides and removes it by its kind.
//
// They stand in one fixed order, or, where the game says so, as the config "badgesConfig" has them: some in
// places of their own, and above them some that share one place and take turns there.
class BadgeLayoutGroup : public rt::LayoutGroup {
 public:
  using Type = std::string_view;
  static constexpr Type INCENT_SOCIAL_REFERRAL_BADGE = "incentSocialReferralBadge",
                        LEVEL_PROGRESSION_EVENT_BADGE = "levelProgressionEventBadge",
                        EPIC_FIESTA_EVENT_BADGE = "epicFiestaEventBadge",
                        COLLECTION_EVENT_BADGE = "collectionEventBadge", STREAK_EVENT_BADGE = "streakBadge",
                        MYSTERY_BOX_BADGE = "mysteryBoxBadge", SALE_BADGE = "saleBadge",
                        PVP_COLLECTION_EVENT_BADGE = "pvpCollectionEventBadge",
                        PVP_RACE_EVENT_BADGE = "pvpRaceEventBadge", PIGGY_BANK_BADGE = "piggyBankBadge",
                        MOEL_BADGE = "moelBadge", PINATA_PARTY_EVENT_BADGE = "pinataPartyBadge",
                        NO_ADS_BADGE = "noAdsBadge", MARIACHIS_BADGE = "mariachisBadge",
                        WANTED_BANDITOS_BADGE = "wantedBanditosBadge",
                        DESPERATE_BUY_BADGE = "desperateBuyBadge", GRULOK_BADGE = "grulokBadge",
                        FIRS_TRY_WIN_EVENT_BADGE = "firstTryWinBadge",
                        MYSTERY_TOWER_BADGE = "mysteryTowerBadge", SEASON_PASS_BADGE = "seasonPassBadge";

  BadgeLayoutGroup();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Takes the place of an earlier one of that kind.
  void addBadge(rt::Ref<BaseMapBadgeButton> badge, Type badgeType);
  void showBadge(Type badgeType) { setShown(badgeType, true); }
  void hideBadge(Type badgeType) { setShown(badgeType, false); }
  void removeBadge(Type badgeType);
  // None when there is none of that kind.
  BaseMapBadgeButton* getBadge(Type badgeType) const;
  // Of those that take turns.
  void showBadgeFirst(Type badgeType);

  // Where it is now, it slides back to.
  void lockCurrentPosition() { _shownX = x(); }
  // Off the screen, and back.
  void tweenOut();
  void tweenIn();

 protected:
  void onValidate() override;
  void onDispose() override;

 private:
  struct Entry {
    rt::Ref<BaseMapBadgeButton> badge;
    bool isShown = true;
  };

  void setShown(Type badgeType, bool isShown);
  void layOut();
  BadgeCycle::Badges shownOf(const rt::Value& types) const;
  double hiddenX() const;
  void startCycle();

  void onAddBadgeRequest(rt::Event&, const rt::Value& data);
  void onRemoveBadgeRequest(rt::Event&, const rt::Value& data);
  void onShowBadgeScroll();
  void onHideBadgeScroll();
  void onTutorialShowBadge();

  std::map<std::string, Entry, std::less<>> _badges;
  const rt::Value _config;
  // All that are shown and take turns.
  BadgeCycle::Badges _cycling;
  const rt::Ref<BadgeCycle> _cycle = rt::make<BadgeCycle>();
  const rt::Ref<BadgesScrollElement> _scroll = rt::make<BadgesScrollElement>();
  bool _isHidden = false;
  double _shownX = 0;
};

}  // namespace match
