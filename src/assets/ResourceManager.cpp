/*
 * Downloads queued files a few at a time and reports each as an event with its content. A file
 * goes from _queue, when load is called, into _inFlight and _waiting; fetchNext sends it, and
 * arrive sorts it into _loaded or _failed. Libraries stay unpacked in _libraries, while _requests
 * holds what containers wait for until the library is there. ALL_ASSETS_LOADED goes out when
 * _inFlight is empty.
 */
#include "assets/ResourceManager.h"

#include <algorithm>
#include <stdexcept>

#include "runtime/core/Log.h"
#include "runtime/stage/Image.h"
#include "runtime/system/PackedValue.h"

namespace match {
namespace {

constexpr size_t requestsAtATime = 6;

enum class Kind { data, library, styleSheet };

Kind kindOf(std::string_view asset) {
  // The parts are looked for anywhere in the name, so "a.css?v=2" is a style sheet. The order
  // decides when several fit: "a.symbols.json" is data. So is a name that fits none.
  const auto holds = [&](std::string_view part) { return asset.find(part) != std::string_view::npos; };
  if (holds(".gz") || holds(".xml") || holds(".json")) return Kind::data;
  if (holds(".symbols")) return Kind::library;
  return holds(".css") ? Kind::styleSheet : Kind::data;
}

std::string_view trimmed(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n";
  const size_t first = text.find_first_not_of(blanks);
  return first == std::string_view::npos ? "" : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

// Takes the text up to a mark off the front, and the mark with it.
std::string_view takeUpTo(std::string_view& text, char mark) {
  const std::string_view part = text.substr(0, text.find(mark));
  // Without the mark, the part is the whole text, and the minimum keeps the removal within it.
  // From "color: red" with ':', "color" is taken, six characters go, and " red" stays.
  text.remove_prefix(std::min(text.size(), part.size() + 1));
  return trimmed(part);
}

rt::Value readStyles(std::string text) {
  for (size_t start; (start = text.find("/*")) != std::string::npos;) {
    const size_t end = text.find("*/", start + 2);
    // A remark that is never closed takes the remainder of the text with it.
    text.erase(start, end == std::string::npos ? end : end + 2 - start);
  }
  rt::Value styles = rt::Value::object();
  for (std::string_view rest = text; !trimmed(rest).empty();) {
    const std::string_view selector = takeUpTo(rest, '{');
    rt::Value style = rt::Value::object();
    for (std::string_view body = takeUpTo(rest, '}'); !body.empty();) {
      std::string_view rule = takeUpTo(body, ';');
      const std::string_view property = takeUpTo(rule, ':');
      // A stray ";" yields no property name and is passed over.
      if (!property.empty()) style.set(property, trimmed(rule));
    }
    styles.set(selector, style);
  }
  return styles;
}

void setProperties(rt::DisplayObject& object, const rt::Value& values) {
  for (const auto& [name, value] : values.members()) {
    // Names that the class doesn't know or can't set are passed over.
    const rt::Class::Property* property = object.classInfo().property(name);
    if (property && property->set) property->set(object, value);
  }
}

// {"picture": the bytes of a file, "children": […]} and values for properties.
rt::Ref<rt::DisplayObject> show(const rt::Value& symbol) {
  rt::Ref<rt::DisplayObject> object;
  if (symbol.has("picture")) {
    object = rt::make<rt::Image>(rt::Texture::fromBitmap(rt::Bitmap::decode(symbol["picture"].text())));
  } else {
    const auto group = rt::make<rt::Container>();
    for (const rt::Value& child : symbol["children"].items()) group->addChild(show(child));
    object = group;
  }
  setProperties(*object, symbol);
  return object;
}

}  // namespace

void ResourceManager::queueAsset(Resource resource) {
  // Only the queue is searched here; load sorts out files that are on their way or loaded.
  const bool isQueued = std::any_of(_queue.begin(), _queue.end(),
                                    [&](const Resource& queued) { return queued.asset == resource.asset; });
  if (!isQueued) _queue.push_back(std::move(resource));
}

void ResourceManager::load() {
  const bool isFirst = !std::exchange(_hasStarted, true);
  // The first call goes on even with nothing queued, so that ALL_ASSETS_LOADED is told at least
  // once. Later calls without work stay silent.
  if (!isFirst && _queue.empty()) return;
  // The queue is emptied before the loop, so a listener may queue more during an event; that waits
  // for the next load.
  for (const Resource& resource : std::exchange(_queue, {})) {
    if (resource.asset.empty() || _inFlight.contains(resource.asset)) continue;
    if (isAssetLoaded(resource.asset)) {
      tell(SWF_LOADED, resource);
      dispatchEventWith(PROGRESS);
      continue;
    }
    _inFlight[resource.asset] = resource;
    _waiting.push_back(resource);
  }
  fetchNext();
  if (_inFlight.empty()) dispatchEventWith(ALL_ASSETS_LOADED);
}

void ResourceManager::retry(std::string_view asset) {
  const std::string file(asset);
  // The count is per file and isn't set back on success: three calls pass, the fourth throws.
  if (++_retries[file] > MAX_RETRY_COUNT) throw std::runtime_error("Max retry limit reached for: " + file);
  for (auto* from : {&_loaded, &_failed}) {
    // The record must leave _loaded, or load would take the file for present and not fetch it.
    if (auto known = from->extract(file)) queueAsset(std::move(known.mapped()));
  }
  load();
}

std::string ResourceManager::getSWFFileFromName(std::string_view name) const {
  throw std::logic_error("No library is known for " + std::string(name));
}

void ResourceManager::addChildTo(rt::Container& container, std::string_view name, const rt::Value& values) {
  const std::string file = getSWFFileFromName(name);
  const Request request{&container, std::string(name), values};
  if (isAssetLoaded(file)) return fulfil(request, _libraries[file]);
  // Earlier requests of this container go, whichever library they wait for, so a late library
  // can't add a symbol that has been superseded.
  for (auto& [other, requests] : _requests) {
    std::erase_if(requests, [&](const Request& earlier) { return earlier.container == &container; });
  }
  _requests[file].push_back(request);
  queueAsset({std::string(name), file});
  // If the library is on its way already, load passes over it and the request just waits. One that
  // failed before is fetched again.
  load();
}

void ResourceManager::fetchNext() {
  // Of eight files six are sent, and two wait until arrive frees a place.
  while (_open < requestsAtATime && !_waiting.empty()) {
    const Resource resource = std::move(_waiting.front());
    _waiting.pop_front();
    ++_open;
    _http.send({.url = _address + resource.asset}, *this,
               [this, resource](const rt::HttpAnswer& answer) { arrive(resource, answer); });
  }
}

void ResourceManager::arrive(const Resource& resource, const rt::HttpAnswer& answer) {
  // The place is given back first, so the next download starts before listeners do their work.
  --_open;
  _inFlight.erase(resource.asset);
  fetchNext();
  if (answer.error != rt::HttpAnswer::none || answer.status >= 400) {
    rt::logWarning(resource.asset, ": not to be had from the server");
    // A failed file has no event of its own, but no longer holds up ALL_ASSETS_LOADED.
    _failed[resource.asset] = resource;
  } else {
    // This comes before the events, so a listener that asks for the file finds it loaded.
    _loaded[resource.asset] = resource;
    const Kind kind = kindOf(resource.asset);
    if (kind == Kind::library) {
      const rt::Value& library = _libraries[resource.asset] =
          rt::unpackValue(answer.body).value_or(rt::Value());
      // The requests are taken out before they are served, and served before the event, so its
      // listeners find the symbols on stage.
      if (auto requests = _requests.extract(resource.asset)) {
        for (const Request& request : requests.mapped()) fulfil(request, library);
      }
      tell(SWF_LOADED, resource);
    } else if (kind == Kind::styleSheet) {
      tell(CSS_LOADED, resource, readStyles(answer.body));
    } else {
      tell(DATA_LOADED, resource, answer.body);
    }
  }
  if (_inFlight.empty()) dispatchEventWith(ALL_ASSETS_LOADED);
}

void ResourceManager::tell(std::string_view event, const Resource& resource, rt::Value data) {
  dispatchEventWith(
      event, false,
      rt::Value::object({{"name", resource.name}, {"asset", resource.asset}, {"data", std::move(data)}}));
}

void ResourceManager::fulfil(const Request& request, const rt::Value& library) {
  const rt::Value& symbol = library[request.name];
  // The container may have gone while the library was on its way. An unknown symbol is dropped
  // silently.
  if (!request.container || symbol.isAbsent()) return;
  const rt::Ref<rt::DisplayObject> object = show(symbol);
  object->setName(request.name);
  request.container->addChild(object);
  // These come after the symbol's own values, set in show, and so win over them.
  setProperties(*object, request.values);
}

}  // namespace match
