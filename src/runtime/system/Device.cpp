#include "runtime/system/Device.h"

#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>

#include "runtime/core/Log.h"
#include "runtime/system/Files.h"

namespace rt {
namespace {

utsname kernel() {
  utsname names{};
  uname(&names);
  return names;
}

// "en_US.UTF-8" as "en-US"; "" for the languageless "C" and "POSIX".
std::string languageTag(std::string_view locale) {
  std::string tag(locale.substr(0, locale.find_first_of(".@")));
  if (tag == "C" || tag == "POSIX") return {};
  for (char& letter : tag) {
    if (letter == '_') letter = '-';
  }
  return tag;
}

std::string locale() {
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = std::getenv(variable);
    if (value && *value) return languageTag(value);
  }
  return {};
}

Value readLanguages() {
  Value tags = Value::list();
  const char* preferred = std::getenv("LANGUAGE");
  for (std::string_view rest = preferred ? preferred : ""; !rest.empty();) {
    size_t end = std::min(rest.find(':'), rest.size());
    std::string tag = languageTag(rest.substr(0, end));
    if (!tag.empty()) tags.push(std::move(tag));
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  if (tags.size() == 0) tags.push(locale().empty() ? "en" : locale());
  return tags;
}

Value readRegion() {
  std::string tag = locale();
  size_t dash = tag.rfind('-');
  return dash == std::string::npos ? std::string() : tag.substr(dash + 1);
}

Value readMemoryUsed() {
  double pages = 0;
  std::ifstream file("/proc/self/statm");
  file >> pages >> pages;
  return pages * static_cast<double>(sysconf(_SC_PAGESIZE));
}

Value readModel() {
  std::string name;
  std::ifstream file("/sys/devices/virtual/dmi/id/product_name");
  std::getline(file, name);
  return name.empty() ? std::string(kernel().machine) : name;
}

// Of the first network card that has one.
Value readHardwareAddress() {
  std::error_code error;
  std::set<std::filesystem::path> cards;
  for (const auto& card : std::filesystem::directory_iterator("/sys/class/net", error))
    cards.insert(card.path());
  for (const auto& card : cards) {
    std::string address;
    std::ifstream file(card / "address");
    if (std::getline(file, address) && address.find_first_not_of("0:") != std::string::npos) return address;
  }
  return std::string();
}

}  // namespace

Device::Device(std::string dataPath)
    : _sources{
          {"maker", [] { return Value(kernel().sysname); }},
          {"system", [] { return Value(join(kernel().sysname, ' ', kernel().release)); }},
          {"model", readModel},
          {"languages", readLanguages},
          {"region", readRegion},
          {"hardwareAddress", readHardwareAddress},
          {"insets", [] { return Value::object(); }},
          {"memoryUsed", readMemoryUsed},
          {"memoryTotal",
           [] {
             return Value(double(sysconf(_SC_PHYS_PAGES)) * static_cast<double>(sysconf(_SC_PAGESIZE)));
           }},
          {"freeSpace", [dataPath = std::move(dataPath)] { return Value(AppFolder(dataPath).freeSpace()); }},
      } {}

std::vector<std::string> Device::languages() const {
  std::vector<std::string> tags;
  for (const Value& tag : fact("languages").items()) tags.push_back(tag.text());
  return tags;
}

Device::Insets Device::insets() const {
  Value sides = fact("insets");
  return {sides["top"].integer(), sides["bottom"].integer(), sides["left"].integer(),
          sides["right"].integer()};
}

Value Device::fact(std::string_view name) const {
  auto source = _sources.find(name);
  return source == _sources.end() ? Value() : source->second();
}

void Device::set(std::string_view name, Value value) {
  setSource(name, [value = std::move(value)] { return value; });
}

void Device::setSource(std::string_view name, std::function<Value()> source) {
  _sources[std::string(name)] = std::move(source);
}

}  // namespace rt
