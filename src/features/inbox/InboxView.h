#pragma once

#include "features/inbox/InboxManager.h"
#include "runtime/controls/Button.h"
#include "runtime/controls/List.h"
#include "runtime/stage/Image.h"

namespace match {

// What the popup and the tab of the side panel have in common: the list with its buttons. When nobody has
// written, it shows the way to friends, or, where there is none, a friendly picture. It follows the inbox
// until it's disposed.
class InboxView : public rt::Object {
 public:
  struct Parts {
    rt::Ref<rt::Container> mail, empty;
    rt::Ref<rt::List> list;
    rt::Ref<rt::Button> acceptAll, connect;
    // Below the rows that lead to friends.
    rt::Ref<rt::DisplayObject> picture;
    // Where friends are invited; none elsewhere.
    rt::Ref<rt::Button> invite = nullptr;
    // Of a row that connects, for the analysts.
    std::string source = {};
  };
  // `shown` hears how many messages there are, whenever they have changed.
  explicit InboxView(Parts parts, std::function<void(int count)> shown = {});

  void reload();
  int count() const { return static_cast<int>(_messages.size()); }

 protected:
  void onCreated() override;

 private:
  InboxManager::Messages prompts() const;
  void onRow(rt::Event& event);
  void acceptAll();
  void accept(const InboxManager::Messages& messages);
  // The gift leaves its row and rises.
  struct Flight {
    rt::Ref<AbstractMessage> message;
    rt::Ref<rt::Image> picture;
  };
  std::vector<Flight> flightsOf(const InboxManager::Messages& messages) const;
  void start(const Flight& flight, double delay) const;

  const Parts _parts;
  const std::function<void(int count)> _shown;
  InboxManager& _inbox;
  InboxManager::Messages _messages;
};

}  // namespace match
