/*
 * Pairs the members of each config record with the keys under which they stand in the JSON. Code
 * that goes through these tables learns of a member only from its line here, so a new member needs
 * one besides its declaration. `feedParams` goes the other way and builds a value from a record.
 */
#include "config/ConfigDefs.h"

namespace match {

std::span<const Field<EpisodeDef>> EpisodeDef::fields() {
  // Static, because the returned span only points into the table; a plain local array would be
  // gone by the time the caller reads it.
  static constexpr Field<EpisodeDef> all[] = {
      field<&EpisodeDef::id>("id"),
      field<&EpisodeDef::title>("title"),
      field<&EpisodeDef::parallaxElement>("parallaxElement"),
      field<&EpisodeDef::background>("background"),
  };
  return all;
}

std::span<const Field<PopupDef>> PopupDef::fields() {
  // `params` and `start_condition` are kept as raw values, so their shape is left to whoever uses
  // them.
  static constexpr Field<PopupDef> all[] = {
      field<&PopupDef::class_name>("class_name"),
      field<&PopupDef::one_time_show>("one_time_show"),
      field<&PopupDef::need_internet>("need_internet"),
      field<&PopupDef::enabled>("enabled"),
      field<&PopupDef::sessions_until_show>("sessions_until_show"),
      field<&PopupDef::days_until_show>("days_until_show"),
      field<&PopupDef::texts_keys>("texts_keys"),
      field<&PopupDef::params>("params"),
      field<&PopupDef::start_condition>("start_condition"),
  };
  return all;
}

std::span<const Field<FeedDef>> FeedDef::fields() {
  static constexpr Field<FeedDef> all[] = {
      field<&FeedDef::id>("id"),
      field<&FeedDef::type>("type"),
      field<&FeedDef::picture>("picture"),
      field<&FeedDef::name>("name"),
      field<&FeedDef::caption>("caption"),
      field<&FeedDef::description>("description"),
      field<&FeedDef::link>("link"),
      field<&FeedDef::action>("action"),
      field<&FeedDef::targeted>("targeted"),
  };
  return all;
}

// Six of the nine fields go out; `id`, `type` and `targeted` stay behind. No field is tested for
// being empty here.
rt::Value FeedDef::feedParams() const {
  return rt::Value::object({{"name", name},
                            {"caption", caption},
                            {"picture", picture},
                            {"link", link},
                            {"description", description},
                            {"action", action}});
}

std::span<const Field<LocalNotificationDef>> LocalNotificationDef::fields() {
  // The keys are spelled exactly like the members, so renaming a member must leave its string
  // alone, or existing configs no longer match.
  static constexpr Field<LocalNotificationDef> all[] = {
      field<&LocalNotificationDef::id>("id"),
      field<&LocalNotificationDef::numericId>("numericId"),
      field<&LocalNotificationDef::active>("active"),
      field<&LocalNotificationDef::type>("type"),
      field<&LocalNotificationDef::text>("text"),
      field<&LocalNotificationDef::text_gp_body>("text_gp_body"),
      field<&LocalNotificationDef::text_gp_title>("text_gp_title"),
      field<&LocalNotificationDef::schedule_time>("schedule_time"),
      field<&LocalNotificationDef::level>("level"),
      field<&LocalNotificationDef::reward>("reward"),
      field<&LocalNotificationDef::volume>("volume"),
  };
  return all;
}

}  // namespace match
