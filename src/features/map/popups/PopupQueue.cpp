#include "features/map/popups/PopupQueue.h"

#include <algorithm>

#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "runtime/core/Failure.h"

namespace match {

std::vector<PopupQueue::Entry> PopupQueue::read(const rt::Value& popups) {
  std::vector<Entry> entries;
  for (const auto& [key, popup] : popups.members()) {
    rt::Value config = popup.clone();
    config.set("key", key);
    entries.push_back({key, config["priority"].number(), config, nullptr, {}});
  }
  return entries;
}

bool PopupQueue::showByClass(const rt::Value& config) {
  const std::string& name = config["class_name"].text();
  LiveFeature* feature = Singleton::instance().features().find(name);
  if (feature) return feature->popupFlowShow(config);
  const rt::Class* hook = rt::Class::find(name);
  return hook && hook->run(FLOW_SHOW, {config}).boolean();
}

void PopupQueue::add(const std::vector<Entry>& entries) {
  for (const Entry& entry : entries) {
    const auto isSame = [&](const Entry& other) { return other.key == entry.key; };
    if (std::none_of(_waiting.begin(), _waiting.end(), isSame)) _waiting.push_back(entry);
  }
  std::stable_sort(_waiting.begin(), _waiting.end(),
                   [](const Entry& a, const Entry& b) { return a.priority < b.priority; });
}

bool PopupQueue::showNext(const Show& show) {
  _isAsking = true;
  bool isShown = false;
  while (!isShown && !_waiting.empty()) {
    const Entry next = std::move(_waiting.front());
    _waiting.erase(_waiting.begin());
    rt::Failure::guard("a popup that comes by itself", [&] { isShown = show(next); });
  }
  _isAsking = false;
  return isShown;
}

}  // namespace match
