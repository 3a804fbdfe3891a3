#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace rt {

class EventDispatcher;

// What listeners are handed. It lives for the length of its send only.
class Event {
 public:
  explicit Event(std::string_view type, bool bubbles = false, Value data = {})
      : _type(type), _bubbles(bubbles), _data(std::move(data)) {}
  virtual ~Event() = default;

  std::string_view type() const { return _type; }
  bool bubbles() const { return _bubbles; }
  const Value& data() const { return _data; }
  // Where it was sent, and where it is heard now.
  EventDispatcher* target() const { return _target.get(); }
  EventDispatcher* currentTarget() const { return _currentTarget; }

  // The ancestors don't hear it any more.
  void stopPropagation() { _stopped = true; }
  // Nor do the remaining listeners of this dispatcher.
  void stopImmediatePropagation() { _stopped = _stoppedAtOnce = true; }

 private:
  friend class EventDispatcher;
  std::string_view _type;
  bool _bubbles;
  Value _data;
  Ref<EventDispatcher> _target;
  EventDispatcher* _currentTarget = nullptr;
  bool _stopped = false;
  bool _stoppedAtOnce = false;
};

// Sends named events to whoever listens: at once, in order of registration, nested sends allowed.
// One owner, member and name count once and keep their first place. A send works on the list as it stood at
// its start: a listener removed meanwhile is still called, one added is not; only a listener whose owner was
// disposed or released is skipped. Every subscription ends with its owner.
//
//   bus.on<&LifeManager::onStartGame>(NotificationType::START_GAME, *this);
//   bus.on("closed", *this, [this](Event& event) { … });
//
// A member takes nothing, the event, or the event and its data.
class EventDispatcher : public Object {
 public:
  using Call = std::function<void(Event&)>;
  // Tells one listener from another where the owner and the name are the same.
  using Identity = const void*;

  EventDispatcher();
  ~EventDispatcher() override;

  template <auto Member, class Owner>
  void on(std::string_view type, Owner& owner) {
    add(type, owner, identityOf<Member>(), [&owner](Event& event) { invoke<Member>(owner, event); });
  }
  template <auto Member, class Owner>
  void off(std::string_view type, Owner& owner) {
    remove(type, owner, identityOf<Member>());
  }
  // A function without a name of its own: each call adds a listener, which ends with its owner or by `off`.
  Identity on(std::string_view type, Object& owner, Call call);
  void off(std::string_view type, Object& owner, Identity identity) { remove(type, owner, identity); }
  // As `on`, but heard only once.
  void once(std::string_view type, Object& owner, Call call);
  // For names that come from data: the caller vouches for the identity.
  void add(std::string_view type, Object& owner, Identity identity, Call call);
  void remove(std::string_view type, const Object& owner, Identity identity);
  // All listeners of one name, or of every name.
  void removeEventListeners(std::string_view type = {});
  bool hasEventListener(std::string_view type) const;

  // From now on what a listener throws is reported, and neither the others nor the sender hear of it.
  void guardListeners() { _isGuarded = true; }

  void dispatchEvent(Event& event);
  void dispatchEventWith(std::string_view type, bool bubbles = false, Value data = {});

  template <auto Member>
  static Identity identityOf() {
    return &tag<Member>;
  }
  template <auto Member, class Owner>
  static void invoke(Owner& owner, Event& event) {
    if constexpr (std::is_invocable_v<decltype(Member), Owner&, Event&, const Value&>) {
      (owner.*Member)(event, event.data());
    } else if constexpr (std::is_invocable_v<decltype(Member), Owner&, Event&>) {
      (owner.*Member)(event);
    } else {
      (owner.*Member)();
    }
  }

 protected:
  // Whom a bubbling event reaches next.
  virtual EventDispatcher* parentDispatcher() const { return nullptr; }
  void onDispose() override;

 private:
  struct Listener;
  struct Listeners;
  struct NameHash {
    using is_transparent = void;
    size_t operator()(std::string_view name) const { return std::hash<std::string_view>()(name); }
  };
  using Table = std::unordered_map<std::string, std::shared_ptr<Listeners>, NameHash, std::equal_to<>>;

  template <auto Member>
  static inline char tag = 0;

  void call(Event& event);
  void drop(Listener& listener);
  std::shared_ptr<Listeners>* find(std::string_view type) const;

  std::unique_ptr<Table> _table;
  bool _isGuarded = false;
};

}  // namespace rt
