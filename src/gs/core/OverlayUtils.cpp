#include "gs/core/OverlayUtils.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <vector>

#include "gs/core/APIError.h"
#include "gs/core/DataUtils.h"
#include "runtime/core/Numbers.h"

namespace gs {
namespace {

// A place that a list has, or a little behind its end.
std::optional<size_t> placeIn(const rt::Value& list, std::string_view key) {
  size_t place = 0;
  const auto [end, error] = std::from_chars(key.data(), key.data() + key.size(), place);
  if (error != std::errc() || end != key.data() + key.size()) return {};
  if (place > list.size() + DataUtils::MOST_ADDED) return {};
  return place;
}

void applyToObject(rt::Value& base, const std::string& key, const rt::Value& change) {
  if (key.starts_with('-')) {
    for (const rt::Value& each : change.items()) base.remove(OverlayUtils::unescapeKey(each.text()));
  } else if (key.starts_with('=')) {
    base.set(key.substr(1), change.clone());
  } else if (const std::string name = OverlayUtils::unescapeKey(key); change.isObject() && base.has(name)) {
    OverlayUtils::apply(base[name], change);
  } else {
    base.set(name, change.clone());
  }
}

void applyToList(rt::Value& base, std::string_view key, const rt::Value& change) {
  if (key == "-") {
    const double length = std::max(change.number(), 0.0);
    while (static_cast<double>(base.size()) > length) base.removeAt(base.size() - 1);
  } else if (key == "+") {
    for (const rt::Value& each : change.clone().items()) base.push(each);
  } else {
    const bool replaces = key.starts_with('=');
    const std::optional<size_t> place = placeIn(base, replaces ? key.substr(1) : key);
    if (!place) return;
    if (change.isObject() && !replaces) {
      OverlayUtils::apply(base[*place], change);
    } else {
      base.set(*place, change.clone());
    }
  }
}

// ---- What has changed

double costOf(const rt::Value& value) {
  if (value.isText()) return static_cast<double>(value.text().size()) + 2;
  if (value.isObject()) {
    double cost = 1;
    for (const auto& [key, member] : value.members())
      cost += 4 + static_cast<double>(key.size()) + costOf(member);
    return cost;
  }
  if (value.isList()) {
    double cost = static_cast<double>(value.size()) + 1;
    for (const rt::Value& item : value.items()) cost += costOf(item);
    return cost;
  }
  if (value.isInstance() || value.isFunction()) return 0;
  return value.isNone() ? 4 : static_cast<double>(rt::toText(value).size());
}

struct Difference {
  rt::Value overlay = rt::Value::object();
  // Below 0 the overlay is shorter than the new value.
  double cost = 0;

  bool hasChanges() const { return overlay.size() > 0; }
};

Difference compareObjects(const rt::Value& from, const rt::Value& to);
Difference compareLists(const rt::Value& from, const rt::Value& to);

bool isSameKind(const rt::Value& one, const rt::Value& other) {
  return one.kind() == other.kind() || (one.isNone() && other.isNone());
}

// Notes what a member or an item has become; false when it's still the same.
bool noteChange(Difference& all, const std::string& plainKey, const std::string& key, const rt::Value& before,
                const rt::Value& now) {
  const auto replace = [&] { all.overlay.set(now.isObject() ? "=" + plainKey : key, now); };
  if (!isSameKind(before, now) || !(now.isObject() || now.isList())) {
    if (isSameKind(before, now) && (before == now || now.isNone())) return false;
    replace();
    return true;
  }
  const Difference inner = now.isObject() ? compareObjects(before, now) : compareLists(before, now);
  if (!inner.hasChanges()) return false;
  if (inner.cost < 0) {
    all.cost += inner.cost;
    all.overlay.set(key, inner.overlay);
  } else {
    replace();
  }
  return true;
}

Difference compareObjects(const rt::Value& from, const rt::Value& to) {
  Difference all;
  rt::Value kept = rt::Value::object();
  std::vector<std::string> deleted;
  for (const auto& [key, before] : from.members()) {
    if (!to.has(key)) {
      deleted.push_back(key);
      continue;
    }
    const rt::Value& now = to[key];
    if (!noteChange(all, key, OverlayUtils::escapeKey(key), before, now))
      kept.set(key, now);
    else if (now.isObject() && !before.isObject())
      all.cost += 1;
  }
  for (const auto& [key, now] : to.members()) {
    if (!from.has(key)) all.overlay.set(now.isObject() ? "=" + key : OverlayUtils::escapeKey(key), now);
  }
  all.cost -= costOf(kept) - 1;
  if (deleted.empty()) return all;
  std::sort(deleted.begin(), deleted.end());
  rt::Value names = rt::Value::list();
  all.cost += 6 + static_cast<double>(deleted.size());
  for (const std::string& key : deleted) {
    all.cost += static_cast<double>(key.size());
    names.push(OverlayUtils::escapeKey(key));
  }
  all.overlay.set("-", names);
  return all;
}

Difference compareLists(const rt::Value& from, const rt::Value& to) {
  constexpr double AROUND_ITEM = 3, AROUND_END = 6;
  Difference all;
  const size_t both = std::min(from.size(), to.size());
  for (size_t i = 0; i < both; ++i) {
    const std::string place = std::to_string(i);
    if (noteChange(all, place, place, from[i], to[i]))
      all.cost += AROUND_ITEM + static_cast<double>(place.size());
    else
      all.cost -= costOf(to[i]) + 1;
  }
  if (from.size() == to.size()) return all;
  all.cost += AROUND_END;
  if (to.size() < from.size()) {
    all.overlay.set("-", static_cast<double>(to.size()));
  } else {
    const rt::Value::List& items = to.items();
    all.overlay.set("+", rt::Value::List(items.begin() + static_cast<ptrdiff_t>(both), items.end()));
  }
  return all;
}

Difference compareRoots(const rt::Value& from, const rt::Value& to) {
  if (!from.isObject()) throw APIError("Invalid argument: from");
  if (!to.isObject()) throw APIError("Invalid argument: to");
  return compareObjects(from, to);
}

}  // namespace

std::string OverlayUtils::escapeKey(std::string_view key) {
  const bool isSpecial = key.starts_with('\\') || key.starts_with('=') || key.starts_with('-');
  return (isSpecial ? "\\" : "") + std::string(key);
}

std::string OverlayUtils::unescapeKey(std::string_view key) {
  return std::string(key.starts_with('\\') ? key.substr(1) : key);
}

rt::Value OverlayUtils::constructOverlay(const rt::Value& from, const rt::Value& to) {
  return compareRoots(from, to).overlay;
}

double OverlayUtils::getOverlayCost(const rt::Value& from, const rt::Value& to) {
  return compareRoots(from, to).cost;
}

void OverlayUtils::apply(rt::Value base, const rt::Value& overlay) {
  for (const auto& [key, change] : overlay.members()) {
    if (base.isObject()) applyToObject(base, key, change);
    if (base.isList()) applyToList(base, key, change);
  }
}

}  // namespace gs
