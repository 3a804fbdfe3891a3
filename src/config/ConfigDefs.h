#pragma once

#include <span>
#include <string>
#include <vector>

#include "app/Record.h"
#include "runtime/core/Object.h"

namespace match {

// Records that configs hold lists of. Each is found in its model by its id, or by its place in the list.

// An episode of the map.
struct EpisodeDef : rt::Object {
  static std::span<const Field<EpisodeDef>> fields();

  // -1 is the event's map.
  int id = 0;
  std::string title;
  std::string parallaxElement;
  // The number of its picture, or "event".
  std::string background;
};

// A popup that comes by itself when its condition is met.
struct PopupDef : rt::Object {
  static std::span<const Field<PopupDef>> fields();

  std::string class_name;
  int one_time_show = 0;
  int need_internet = 0;
  bool enabled = false;
  // For the rating popup: when it may come again, and what players can say.
  int sessions_until_show = 0;
  int days_until_show = 0;
  std::vector<std::string> texts_keys;
  rt::Value params;
  // A SimpleRequirement.
  rt::Value start_condition;
};

// A post to the player's social network.
struct FeedDef : rt::Object {
  static std::span<const Field<FeedDef>> fields();
  // What the network is sent.
  rt::Value feedParams() const;

  std::string id;
  std::string type;
  std::string picture;
  std::string name;
  std::string caption;
  std::string description;
  std::string link;
  std::string action;
  // Goes to one friend, and not without.
  int targeted = 0;
};

// A reminder on the device while the game isn't open.
struct LocalNotificationDef : rt::Object {
  static std::span<const Field<LocalNotificationDef>> fields();

  std::string id;
  int numericId = 0;
  int active = 0;
  std::string type;
  // Text keys.
  std::string text;
  std::string text_gp_body;
  std::string text_gp_title;
  // Milliseconds from now.
  int schedule_time = 0;
  int level = 0;
  rt::Value reward;
  // How often a player gets it at most; 0 for always.
  int volume = 0;
};

}  // namespace match
