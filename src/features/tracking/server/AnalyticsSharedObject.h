#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "runtime/system/KeyValueFile.h"
#include "runtime/system/System.h"

namespace match {

// What the analysts' server hasn't confirmed yet, in the order in which it happened. It is kept before it's
// sent, so that it outlives the game, and only this device can read it: there are names and receipts in it.
//
// Thousands may wait for a network, so they lie on pages, each a small file that is read when its turn comes.
class AnalyticsSharedObject final : public rt::Object {
 public:
  // More aren't kept in one run, until some have arrived.
  static constexpr int MOST = 150;
  // By page, and by name there.
  using Keys = std::vector<std::pair<int, std::string>>;
  using Records = std::vector<std::pair<Keys::value_type, rt::Value>>;

  explicit AnalyticsSharedObject(rt::System& system);

  // These are on their way.
  Keys add(const rt::Value::List& records);
  void onArrived(const Keys& keys);
  void onFailed(const Keys& keys);
  // Those of the next page that aren't on their way: from now on they are. None once all pages have had their
  // turn; then the first one is next.
  Records takeWaiting();

 private:
  struct Page {
    // Read when somebody needs it.
    std::optional<rt::KeyValueFile> file;
    std::set<std::string, std::less<>> underWay;
    // News are written at once; what has arrived goes once for all that was sent together.
    bool hasNews = false, isChanged = false;
  };
  using Pages = std::map<int, Page>;

  // Older games kept all of them in one file, and those of long ago among the device's own secrets.
  void takeOver();
  rt::KeyValueFile& read(Pages::value_type& page);
  Page& pageWithRoom();
  Keys::value_type put(const rt::Value& record);
  void forgetOldest();
  void drop(Pages::iterator page);
  void settle();

  rt::System& _system;
  Pages _pages;
  int _next = 0, _budget = 0;
};

}  // namespace match
