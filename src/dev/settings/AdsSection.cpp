/*
 * Builds the rows of the settings table that deal with video ads. The fixed rows come first, then
 * the sections for the mystery box, the ads between levels and the star booster, and last a row
 * with a button for each zone in ZONE_LIST. Buttons and live notes hold lambdas that refer to the
 * game and its managers, so these must outlive the rows. The flag Ads::ForceAds is shared: one
 * button flips it for good, while showZone raises it only around a single request.
 */
#include <algorithm>
#include <memory>

#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "dev/settings/Sections.h"
#include "features/ads/AdFeatureManager.h"
#include "features/boss/GrulokV2Context.h"
#include "features/box/VideoAdMysteryBoxManager.h"
#include "features/events/LiveFeatures.h"
#include "features/lives/LifeManager.h"
#include "features/profile/User.h"
#include "features/season/SeasonPassManager.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "ui/popup/DynamicPopUp.h"

namespace match {
namespace {

using Ads = AdFeatureManager;

constexpr std::string_view ZONE_LIST[] = {Ads::OOM_ZONE, Ads::OOL_ZONE, Ads::PREGAME_BOOSTER_ZONE,
                                          Ads::SCRATCH_A_LOSS_ZONE};

// Handed to playV4VC as its callback by showAd. A failure always brings a popup, a success only
// while SHOW_VIDEO_AD_SUCCESS is set.
void tellOfVideo(bool isSeen) {
  if (isSeen && !GameConfig::SHOW_VIDEO_AD_SUCCESS) return;
  const TextManager texts;
  rt::make<DynamicPopUp>(
      DynamicPopUp::Message{
          .title = texts.getText(isSeen ? "view_vid_success_title" : "view_vid_failure_title"),
          .body = texts.getText(isSeen ? "view_video_complete" : "view_video_failure_1")})
      ->displayPopUp();
}

// Keeps to the ordinary conditions, unlike showZone: without a network, an ad manager or an
// available video, the press does nothing.
void showAd(Singleton& game) {
  IAd* ads = game.adVideoManager();
  if (game.networkAvailable() && ads && ads->isV4VCAvailable(Ads::OOL_ZONE))
    ads->playV4VC(&tellOfVideo, "GAME", Ads::OOL_ZONE);
}

// Asked for whatever the rules say; they hold again at once.
void showZone(Singleton& game, std::string_view zone) {
  // The old value is put back instead of false, so that ads forced on by the button stay forced.
  // The flag is up only until playV4VC returns, not for as long as a video runs.
  const bool before = std::exchange(Ads::ForceAds, true);
  if (IAd* ads = game.adVideoManager()) ads->playV4VC({}, "Settings Screen", zone);
  Ads::ForceAds = before;
}

// The box that opens for a video. Nothing while there is none.
FieldTable::Rows mysteryBox(Singleton& game) {
  auto* box = game.features().find<VideoAdMysteryBoxManager>();
  if (!box) return {};
  // The number of rewards is the upper limit for replays and also the value taken when the input
  // doesn't fit.
  const int most = static_cast<int>(box->totalRewards().size());
  // Shared, because the getter and the setter of the field both outlive this function and must see
  // the same text. It starts empty, so the field is blank until something is entered.
  const auto typed = std::make_shared<std::string>();
  const auto setReplays = [box, most, typed](const rt::Value& text) {
    // With 5 rewards, "3" gives 3, while "9", "-1" and an empty text all give 5. The field then
    // shows the number that was used, not the one typed.
    const auto count = text.text().empty() ? std::nullopt : rt::leadingNumber(text.text());
    const bool fits = count && *count >= 0 && *count <= most;
    *typed = std::to_string(fits ? static_cast<int>(*count) : most);
    box->setReplayCount(fits ? static_cast<int>(*count) : most);
  };
  bool& isOn = GameConfig::VIDEO_AD_MYSTERY_BOX_ENABLED;
  return {{TableField::note("Mystery box:"),
           TableField::button([&isOn] { return isOn ? "Mystery Box: ON" : "Mystery Box: OFF"; },
                              [&isOn] { isOn = !isOn; }),
           TableField::button("Reset time limit", [box] { box->resetTimeLimit(); })},
          {TableField::text(
               "Replay count:", [typed] { return rt::Value(*typed); }, setReplays),
           TableField::button(rt::join("ZONE:", Ads::MYSTERY_BOX_ZONE),
                              [&game] { showZone(game, Ads::MYSTERY_BOX_ZONE); })}};
}

// What the ads between levels go by, and how this player stands. It is told once.
FieldTable::Rows interstitials(Singleton& game) {
  const rt::Value& config = game.adFeatureManager()->getInterstitialAdConfig();
  const UserGameDataVO& player = game.user()->user_game_data;
  // The time is taken once, when the rows are built, so the waits don't count down on the screen.
  // With now at 1000, an until of 1120 and a unit of 60 give 2; an until of 900 gives 0, since a
  // moment that has passed leaves no wait.
  const auto left = [now = TimeFormat::timestamp(game.engine().clock)](double until, double unit) {
    return std::max(until - now, 0.0) / unit;
  };
  const auto told = [&](const char* key) { return rt::toText(config[key]); };
  // The config holds seconds, and the note shows minutes.
  const double cooldown = rt::toNumber(config["cooldown"]) / TimeFormat::MIN_IN_SECOND;
  const auto note = [](const auto&... words) { return TableField::note(rt::join(words...)); };
  FieldTable::Rows rows = {
      {note("Interstitial:")},
      {note("Active: ", told("active")), note("| Wins: ", told("intervalWins")),
       note("| Loses: ", told("intervalLoses")), note("| Cooldown: ", cooldown, "min")},
      {note("MaxPerHour: ", told("maxPerHour")), note("| MaxPerDay: ", told("maxPerDay"))},
      {note("Current Wins: ", player.interstitialIntervalWins),
       note("| Current Loses: ", player.interstitialIntervalLoses)},
      {note("Current MaxPerHour: ", player.interstitialVideosHourWatched),
       note("| Current MaxPerDay: ", player.interstitialVideosDaysWatched)},
      {note("Current Cooldown: ", left(player.interstitialCooldown, TimeFormat::MIN_IN_SECOND), " min")}};
  // The wait is told only once the limit is reached: with a limit of 3, the third video brings
  // this row. If the config has no number here, INFINITY stands in, which no count reaches.
  if (player.interstitialVideosHourWatched >= config["maxPerHour"].number(INFINITY)) {
    rows.push_back({note("Current hours to watch next: ",
                         left(player.interstitialVideosHourWatchedTime, TimeFormat::HOUR_IN_SECOND), " hs")});
  }
  // Checked apart from the hourly limit, so both rows can appear together.
  if (player.interstitialVideosDaysWatched >= config["maxPerDay"].number(INFINITY)) {
    rows.push_back(
        {note("Current days to watch next: ",
              left(player.interstitialVideosDayWatchedTime, TimeFormat::SECOND_IN_A_DAY), " days")});
  }
  return rows;
}

// Videos that bring a star, while there is something that counts them.
FieldTable::Rows starBooster(Singleton& game) {
  const auto* season = game.features().find<SeasonPassManager>();
  const auto* boss = game.features().find<GrulokV2Context>();
  const IAdWatchable* counts = nullptr;
  // The season is looked at second and so wins when both are enabled. With neither, the section
  // has no rows.
  if (boss && boss->enabled()) counts = boss;
  if (season && season->enabled()) counts = season;
  if (!counts) return {};
  // Returns a function, not a text, so valuesForDebug is asked again whenever the note fetches its
  // text. The keys are literals, so keeping the bare pointer is enough.
  const auto told = [counts](const char* key) {
    return [counts, key] { return rt::toText(counts->valuesForDebug()[key]); };
  };
  return {{TableField::note("Star Booster Ads"), TableField::note("Event: " + counts->trackingID())},
          {TableField::note("Max Ads per Event: "), TableField::note(told("maxAds")),
           TableField::note("Current Ads Played: "), TableField::note(told("currentAds"))}};
}

}  // namespace

FieldTable::Rows adsRows(Singleton& game) {
  // Makes the press for an Enable or Disable button. The flag is held by reference and has to
  // outlive the button, as the static members passed below do; the value is copied.
  const auto choose = [](bool& flag, bool value) { return [&flag, value] { flag = value; }; };
  FieldTable::Rows rows = {
      {TableField::button("Reset Video Ads", [&game] { game.lifeManager()->resetVideoAdLives(); }),
       TableField::button([] { return Ads::ForceAds ? "Force Ads Off" : "Force Ads On"; },
                          [] { Ads::ForceAds = !Ads::ForceAds; })},
      {TableField::note("Pregame booster ads:"),
       TableField::button("Enable", choose(Ads::PREGAME_BOOSTER_CHEAT_ON, true)),
       TableField::button("Disable", choose(Ads::PREGAME_BOOSTER_CHEAT_ON, false))},
      {TableField::note("Out of Moves ads:"),
       TableField::button("Enable", choose(Ads::OOM_AD_CHEAT_ON, true)),
       TableField::button("Disable", choose(Ads::OOM_AD_CHEAT_ON, false))},
      {TableField::note("Show Ad:"), TableField::button("Show", [&game] { showAd(game); })},
  };
  // A section that doesn't apply returns no rows and leaves no gap.
  for (const auto& more : {mysteryBox(game), interstitials(game), starBooster(game)})
    rows.insert(rows.end(), more.begin(), more.end());
  // The reference stays good only while rows itself doesn't grow, so the zone buttons are added
  // straight away.
  FieldTable::Row& zones = rows.emplace_back();
  for (const std::string_view zone : ZONE_LIST)
    zones.push_back(TableField::button(rt::join("ZONE:", zone), [&game, zone] { showZone(game, zone); }));
  return rows;
}

}  // namespace match
