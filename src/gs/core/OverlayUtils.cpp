#include "gs/core/OverlayUtils.h"

#include <charconv>
#include <optional>

#include "gs/core/DataUtils.h"

namespace gs {
namespace {

std::string unescaped(std::string_view key) {
  return std::string(key.starts_with('\\') ? key.substr(1) : key);
}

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
    for (const rt::Value& each : change.items()) base.remove(unescaped(each.text()));
  } else if (key.starts_with('=')) {
    base.set(key.substr(1), change.clone());
  } else if (const std::string name = unescaped(key); change.isObject() && base.has(name)) {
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

}  // namespace

void OverlayUtils::apply(rt::Value base, const rt::Value& overlay) {
  for (const auto& [key, change] : overlay.members()) {
    if (base.isObject()) applyToObject(base, key, change);
    if (base.isList()) applyToList(base, key, change);
  }
}

}  // namespace gs
