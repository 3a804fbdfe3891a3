/*
 * Works out from the build's vendor which platform the game counts as, and from that the analytics
 * key and the device facts to collect. appId() and initData() both ask currentPlatform(), so the
 * key and the facts follow the same choice. initData() takes one of two ways: on a phone it copies
 * named facts out of one device record, elsewhere it describes the system, the browser and the
 * page's user. Nothing is kept here between calls.
 */
#include "features/tracking/TrackingConfig.h"

#include "app/Logging.h"
#include "app/StringUtil.h"
#include "app/device/PlatformUtil.h"
#include "config/BuildConfig.h"
#include "config/GameConfig.h"
#include "gs/analytics/PlatformHelper.h"
#include "runtime/page/Page.h"

namespace match {
namespace {

// For a game without a page, and for a page that says nothing.
constexpr std::string_view NO_BROWSER = "No external interface";

// What the phone is asked for, and the name under which the analysts know it.
struct PhoneFact {
  const char *name, *source;
};
constexpr PhoneFact PHONE[] = {{"deviceFamily", "deviceFamily"},
                               {"deviceModel", "deviceModel"},
                               {"macAddress", "macAddress"},
                               {"ziru", "ziru"}};
constexpr PhoneFact APPLE[] = {
    {"os", "systemVersion"}, {"idfv", "lastIdentifierForVendor"}, {"idfa", "advertisingIdentifier"}};
constexpr PhoneFact ANDROID[] = {{"os", "osVersion"}, {"androidId", "androidId"}, {"abi", "abi"}};

rt::Value askPage(std::string_view question) {
  return rt::Page::current ? rt::Page::current->call(question) : rt::Value();
}

void addBrowser(rt::Value& data) {
  const rt::Value agent = askPage("window.navigator.userAgent.toString");
  const gs::Browser browser(agent.text());
  data.set("browserName", agent.isText() ? rt::Value(browser.name) : rt::Value(NO_BROWSER));
  data.set("browserVersion", agent.isText() ? rt::Value(browser.version) : rt::Value(NO_BROWSER));
}

// Stores each fact under its new name: the pair idfv and lastIdentifierForVendor reads the second
// from the phone and writes it as the first. N is deduced, so tables of different lengths need no
// count.
template <size_t N>
void add(rt::Value& data, const rt::Value& phone, const PhoneFact (&facts)[N]) {
  for (const PhoneFact& fact : facts) data.set(fact.name, phone[fact.source]);
}

}  // namespace

std::string_view TrackingConfig::currentPlatform() {
  const std::string& vendor = GameConfig::VENDOR;
  return vendor == VendorFlag::APPLE    ? IOS_PLATFORM
         : vendor == VendorFlag::GOOGLE ? ANDROID_PLATFORM
         : vendor == VendorFlag::AMAZON ? AMAZON_PLATFORM
                                        : FACEBOOK_PLATFORM;
}

const std::string& TrackingConfig::appId() {
  const std::string_view platform = currentPlatform();
  return platform == IOS_PLATFORM       ? ANALYTICS_IOS_KEY
         : platform == ANDROID_PLATFORM ? ANALYTICS_ANDROID_KEY
         : platform == AMAZON_PLATFORM  ? ANALYTICS_AMAZON_KEY
                                        : ANALYTICS_FACEBOOK_KEY;
}

rt::Value TrackingConfig::initData(const std::string& system) {
  rt::Value data = rt::Value::object();
  const std::string_view platform = currentPlatform();
  // At a desk there is no phone to ask, whichever store the game would come from.
  if (platform != FACEBOOK_PLATFORM && PlatformUtil::isPhone()) {
    const rt::Value phone = OrvoMobile::deviceInfo();
    // Only iOS is singled out, so Amazon's builds are asked for the Android facts too.
    platform == IOS_PLATFORM ? add(data, phone, APPLE) : add(data, phone, ANDROID);
    add(data, phone, PHONE);
    return data;
  }
  const auto isOn = [&](const char* name) { return system.find(name) != std::string::npos; };
  // An unknown system is merely traced; the record is still made, with the text as it was given.
  if (!isOn("Windows") && !isOn("Mac") && !isOn("Linux"))
    Logging::trace("[TrackingConfig]", "Platform could not be detected");
  const rt::Value user = GameConfig::PAGE_PARAMETERS["fb_user_id"];
  data.set("facebookId", user ? user : rt::Value(0));
  data.set("platformName", system);
  addBrowser(data);
  // Here the record ends without any source, unlike an address without a question mark, which gets
  // an empty one below.
  if (!user || !rt::Page::current) return data;
  // Behind the first "?" of the page's address stands who has sent the player.
  const std::string address = askPage("window.location.toString").text();
  // The parts are views into address, so that string needs a name and must live until they are
  // read. From page?ref=a the source becomes ref=a.
  const std::vector<std::string_view> parts = StringUtil::split(address, '?');
  data.set("source", parts.size() > 1 ? parts[1] : "");
  return data;
}

}  // namespace match
