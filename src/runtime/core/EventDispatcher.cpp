/*
 * Runs the listeners of a name when an event is sent, from a table that maps each name to a shared
 * list. `add` and `drop` change a list through `Listeners::open`, which puts a copy in the table
 * while a send walks the old one. A listener is tied to its owner, whose end marks it and takes it
 * off its list. `dispatchEvent` sets the target and, for a bubbling event, gathers the ancestors;
 * `call` then walks the list of each dispatcher in turn.
 */
#include "runtime/core/EventDispatcher.h"

#include <algorithm>
#include <memory>

#include "runtime/core/Failure.h"
#include "runtime/core/Log.h"

namespace rt {

struct EventDispatcher::Listener : Tie {
  EventDispatcher* dispatcher = nullptr;
  std::string type;
  Object* by = nullptr;
  Identity identity = nullptr;
  Call call;
  bool ownerGone = false;

  // The mark comes first, since `drop` changes only the list in the table and a running send may
  // still hold this listener in an older one. `drop` may free the listener, so nothing follows it.
  void ownerEnded() override {
    ownerGone = true;
    if (dispatcher) dispatcher->drop(*this);
  }
};

// The list of one name. While a send walks it, a change works on a copy that replaces it.
struct EventDispatcher::Listeners {
  std::vector<std::shared_ptr<Listener>> items;
  int sends = 0;

  static Listeners& open(std::shared_ptr<Listeners>& list) {
    if (list->sends > 0) {
      list = std::make_shared<Listeners>(*list);
      // The copy took the count over, but no send walks it. Left above 0, it would be copied anew
      // at each change.
      list->sends = 0;
    }
    return *list;
  }
};

EventDispatcher::EventDispatcher() = default;

EventDispatcher::~EventDispatcher() {
  removeEventListeners();
}

void EventDispatcher::onDispose() {
  removeEventListeners();
  Object::onDispose();
}

// Gives the place in the table, not just the list, so that `open` can put a copy there. Null when
// the name is unknown.
std::shared_ptr<EventDispatcher::Listeners>* EventDispatcher::find(std::string_view type) const {
  if (!_table) return nullptr;
  auto found = _table->find(type);
  return found == _table->end() ? nullptr : &found->second;
}

void EventDispatcher::add(std::string_view type, Object& owner, Identity identity, Call call) {
  if (isDisposed() || owner.isDisposed()) return;
  if (!_table) _table = std::make_unique<Table>();
  std::shared_ptr<Listeners>* list = find(type);
  if (!list) list = &_table->emplace(std::string(type), std::make_shared<Listeners>()).first->second;
  for (const auto& listener : (*list)->items) {
    if (listener->by == &owner && listener->identity == identity) return;
  }
  auto listener = std::make_shared<Listener>();
  listener->dispatcher = this;
  listener->type = type;
  listener->by = &owner;
  // A stored identity is thus not null, so the search above finds no match for a null one and each
  // such call adds a listener.
  listener->identity = identity ? identity : listener.get();
  listener->call = std::move(call);
  listener->tieTo(owner);
  Listeners::open(*list).items.push_back(std::move(listener));
}

EventDispatcher::Identity EventDispatcher::on(std::string_view type, Object& owner, Call call) {
  // `add` would return without adding anything, and the last line would then follow a null pointer
  // or give the identity of another listener.
  if (isDisposed() || owner.isDisposed()) return nullptr;
  add(type, owner, nullptr, std::move(call));
  return (*find(type))->items.back()->identity;
}

void EventDispatcher::once(std::string_view type, Object& owner, Call call) {
  // The identity is known only once `on` has returned, so the callback reads it from a shared cell
  // that is filled then and emptied by the first call.
  auto identity = std::make_shared<Identity>();
  *identity = on(type, owner, [this, identity, &owner, call = std::move(call)](Event& event) {
    // A send within another one gets here first; the outer one still has it on its list.
    const Identity own = std::exchange(*identity, nullptr);
    if (!own) return;
    Call kept = call;
    // Off the list before the call, so that a send from inside it doesn't find the listener and an
    // exception doesn't leave it behind.
    remove(event.type(), owner, own);
    kept(event);
  });
}

void EventDispatcher::remove(std::string_view type, const Object& owner, Identity identity) {
  std::shared_ptr<Listeners>* list = find(type);
  if (!list) return;
  for (const auto& listener : (*list)->items) {
    if (listener->by == &owner && listener->identity == identity) {
      // It stays tied while a send still walks it, so that the send learns of its owner's end.
      std::shared_ptr<Listener> keep = listener;
      drop(*keep);
      // The loop can't go on: `drop` has changed or replaced the list.
      return;
    }
  }
}

void EventDispatcher::drop(Listener& listener) {
  listener.dispatcher = nullptr;
  std::shared_ptr<Listeners>* list = find(listener.type);
  if (!list) return;
  auto& items = Listeners::open(*list).items;
  auto place =
      std::find_if(items.begin(), items.end(), [&](const auto& item) { return item.get() == &listener; });
  if (place == items.end()) return;
  std::shared_ptr<Listener> keep = std::move(*place);
  items.erase(place);
}

void EventDispatcher::removeEventListeners(std::string_view type) {
  if (!_table) return;
  // The lists leave the table first and are let go on return. A running send holds its own share
  // of its list and walks on to the end.
  std::vector<std::shared_ptr<Listeners>> ended;
  if (type.empty()) {
    for (auto& [name, list] : *_table) ended.push_back(std::move(list));
    _table = nullptr;
  } else if (auto found = _table->find(type); found != _table->end()) {
    ended.push_back(std::move(found->second));
    _table->erase(found);
  }
  for (const auto& list : ended) {
    for (const auto& listener : list->items) listener->dispatcher = nullptr;
  }
}

bool EventDispatcher::hasEventListener(std::string_view type) const {
  const std::shared_ptr<Listeners>* list = find(type);
  // `drop` leaves an emptied list in the table, so finding the name isn't enough.
  return list && !(*list)->items.empty();
}

void EventDispatcher::call(Event& event) {
  std::shared_ptr<Listeners>* found = find(event._type);
  if (!found || (*found)->items.empty()) return;
  struct Sending {
    std::shared_ptr<Listeners> list;
    explicit Sending(std::shared_ptr<Listeners> walked) : list(std::move(walked)) { ++list->sends; }
    // Counts down on an early return or an exception too.
    ~Sending() { --list->sends; }
  } sending(*found);
  event._currentTarget = this;
  for (const auto& listener : sending.list->items) {
    if (listener->ownerGone) continue;
    Ref<Object> keep(listener->by);
    try {
      listener->call(event);
    } catch (...) {
      // Unguarded, the exception ends the whole send, ancestors included.
      if (!_isGuarded) throw;
      Failure::report(join("a listener of ", event._type));
    }
    if (event._stoppedAtOnce) return;
  }
}

void EventDispatcher::dispatchEvent(Event& event) {
  if (isDisposed()) return;
  Ref<EventDispatcher> keep(this);
  event._target = this;
  if (!event._bubbles) {
    call(event);
    return;
  }
  // The ancestors as they stand now: a handler may take the target out of the tree or dispose it.
  std::vector<Ref<EventDispatcher>> path;
  for (EventDispatcher* at = this; at; at = at->parentDispatcher()) path.emplace_back(at);
  for (const auto& at : path) {
    at->call(event);
    // Looked at only between dispatchers, so after `stopPropagation` the other listeners of the
    // same one still hear the event.
    if (event._stopped) return;
  }
}

void EventDispatcher::dispatchEventWith(std::string_view type, bool bubbles, Value data) {
  Event event(type, bubbles, std::move(data));
  dispatchEvent(event);
}

}  // namespace rt
