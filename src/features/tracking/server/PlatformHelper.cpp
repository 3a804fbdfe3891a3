/*
 * Picks a helper for the platform the game runs on and answers questions about the player's ids
 * and the device's facts from the values it was given. A shared base reads those values as text
 * and builds the attributes and query strings, while each platform says which keys it needs, which
 * id stands for the player and which facts it reports. The constructors check the needed keys, so
 * a helper that exists has them. Phones also keep the first id they ever had in a file; the web
 * hands payments on to a recorder.
 */
#include "features/tracking/server/PlatformHelper.h"

#include <stdexcept>

#include "app/device/PlatformUtil.h"
#include "runtime/core/Log.h"
#include "runtime/system/KeyValueFile.h"

namespace match {
namespace {

constexpr const char* USER_ID = "user_id";

// The key is looked up in the values; the name is only for people, in the error message.
struct Required {
  const char *key, *name;
};

// What the three platforms have in common: the facts of a table.
class BasePlatformHelper : public PlatformHelper {
 public:
  explicit BasePlatformHelper(const rt::Value& values) : _values(values) {}

  std::string getSource() const override { return text("source"); }
  // The ids come from the platform's own getAllUserId, and the facts are laid over them. Each
  // platform's constructor requires the very facts it lists, so a fact added to a list should be
  // required as well, or else it may go out as an empty text.
  rt::Value getAllAtributes() const override {
    rt::Value all = getAllUserId();
    for (const char* fact : facts()) all.set(fact, text(fact));
    // The key is set even if no value was given, then as an explicit null, unlike the optional
    // ids, which are left out.
    all.set("ziru", _values["ziru"].isNone() ? rt::Value(nullptr) : _values["ziru"]);
    return all;
  }

 protected:
  virtual std::initializer_list<const char*> facts() const = 0;

  // Stops at the first missing key, in the order listed: if both "androidId" and "os" are missing
  // on Android, the error is "AnalyticsManager - User ID is empty".
  void require(std::initializer_list<Required> keys) const {
    for (const auto& [key, name] : keys)
      if (_values[key].isNone())
        throw std::invalid_argument(rt::join("AnalyticsManager - ", name, " is empty"));
  }
  std::string text(std::string_view key) const {
    return _values[key].isNone() ? std::string() : rt::toText(_values[key]);
  }
  void addGiven(rt::Value& ids, const char* name, const std::string& value) const {
    if (!value.empty()) ids.set(name, value);
  }
  // Keys of the first list are written even when their value is empty, as in "&os=", those of the
  // second only when there is something to tell. The order of the lists is the order in the query.
  std::string pairs(std::initializer_list<const char*> always,
                    std::initializer_list<const char*> given) const {
    std::string query;
    const auto add = [&query](std::string_view key, const std::string& value) {
      query += rt::join('&', key, '=', value);
    };
    // This compares addresses, not letters, so a list that wants the lookup through all spellings
    // has to pass the constant MAC itself and not a literal of the same text.
    for (const char* key : always) add(key, key == MAC ? macAddress() : text(key));
    for (const char* key : given)
      if (!text(key).empty()) add(key, text(key));
    return query;
  }
  // Whoever gave it has spelled it in one of four ways.
  std::string macAddress() const {
    // The order decides when several spellings are given: the first one present wins.
    for (const char* key : {MAC, "macaddress", "macadress", "macAdress"})
      if (!_values[key].isNone()) return text(key);
    return {};
  }

  static constexpr const char* MAC = "macAddress";

 private:
  const rt::Value _values;
};

class PhoneHelper : public BasePlatformHelper {
 public:
  PhoneHelper(const rt::Value& values, rt::System& system)
      : BasePlatformHelper(values), _kept(system.data, "device", &system.vault) {}

  // Once an id is kept, it is returned for good, even if getUserId has changed since: with "A" in
  // the file and "B" now, the answer is "A". If neither is known, the answer is empty and nothing
  // is written, so that a later call can still keep the first real id.
  std::string getRealUserId() override {
    const std::string known = _kept.get(USER_ID).text();
    // The phone may not know its own id yet.
    if (!known.empty() || getUserId().empty()) return known;
    _kept.set(USER_ID, getUserId());
    _kept.flush();
    return getUserId();
  }

 protected:
  std::initializer_list<const char*> facts() const override {
    // The list is static because a std::initializer_list doesn't own its elements: a copy of a
    // local one would point at an array that is gone after the return.
    static constexpr std::initializer_list<const char*> all = {"deviceFamily", "deviceModel", "os"};
    return all;
  }

 private:
  // For this device's eyes only.
  rt::KeyValueFile _kept;
};

class iOSPlatformHelper final : public PhoneHelper {
 public:
  iOSPlatformHelper(const rt::Value& values, rt::System& system) : PhoneHelper(values, system) {
    require({{"deviceFamily", "Device family"}, {"deviceModel", "Device model"}, {"os", "OS"}});
  }
  std::string_view getPlatformName() const override { return "iOS"; }
  // Neither id is required by the constructor, so the result can be empty, and getRealUserId has
  // to reckon with that.
  std::string getUserId() const override {
    const std::string vendorId = text("idfv");
    return vendorId.empty() ? macAddress() : vendorId;
  }
  rt::Value getAllUserId() const override {
    rt::Value ids = rt::Value::object();
    addGiven(ids, "macAddress", macAddress());
    for (const char* id : {"idfv", "idfa", "facebookId"}) addGiven(ids, id, text(id));
    return ids;
  }
  std::string getQueryString() const override {
    return pairs({"deviceFamily", "os", "deviceModel", MAC}, {"idfv", "idfa", "facebookId"});
  }
};

class AndroidPlatformHelper final : public PhoneHelper {
 public:
  AndroidPlatformHelper(const rt::Value& values, rt::System& system) : PhoneHelper(values, system) {
    require({{"androidId", "User ID"},
             {"deviceFamily", "Device family"},
             {"deviceModel", "Device model"},
             {"os", "OS"}});
  }
  std::string_view getPlatformName() const override { return "Android"; }
  std::string getUserId() const override { return text("androidId"); }
  // The Android id is required and so stands here unconditionally; the other two appear only when
  // they were given.
  rt::Value getAllUserId() const override {
    rt::Value ids = rt::Value::object({{"androidId", getUserId()}});
    // As the analysts have always spelled it.
    addGiven(ids, "macAdress", macAddress());
    addGiven(ids, "facebookId", text("facebookId"));
    return ids;
  }
  std::string getQueryString() const override {
    return pairs({"deviceFamily", "os", "deviceModel", MAC}, {"facebookId"});
  }
};

// The web, and desktops as well.
class FacebookPlatformHelper final : public BasePlatformHelper {
 public:
  FacebookPlatformHelper(const rt::Value& values, PlatformHelperFactory::Recorder recorder)
      : BasePlatformHelper(values), _recorder(std::move(recorder)) {
    require({{"facebookId", "User ID"},
             {"platformName", "Platform name"},
             {"browserName", "Browser name"},
             {"browserVersion", "Browser version"}});
  }
  std::string_view getPlatformName() const override { return "Facebook"; }
  std::string getUserId() const override { return text("facebookId"); }
  std::string getRealUserId() override { return getUserId(); }
  rt::Value getAllUserId() const override { return rt::Value::object({{"facebookId", getUserId()}}); }
  std::string getQueryString() const override {
    return pairs({"platformName", "browserVersion", "browserName"}, {});
  }
  // The recorder is called as it is, so it has to hold a function: an empty std::function would
  // throw.
  void recordTransaction(const std::string& productId, const rt::Value& payment) override {
    _recorder(productId, payment);
  }

 protected:
  std::initializer_list<const char*> facts() const override {
    static constexpr std::initializer_list<const char*> all = {"platformName", "browserName",
                                                               "browserVersion"};
    return all;
  }

 private:
  PlatformHelperFactory::Recorder _recorder;
};

}  // namespace

rt::Ref<PlatformHelper> PlatformHelperFactory::getPlatformHelper(const rt::Value& values, rt::System& system,
                                                                 Recorder recorder) {
  // Only the last helper gets the recorder. On phones it is dropped, and recordTransaction stays
  // the empty one of the base class.
  if (PlatformUtil::isiOS()) return rt::make<iOSPlatformHelper>(values, system);
  if (PlatformUtil::isAndroid()) return rt::make<AndroidPlatformHelper>(values, system);
  return rt::make<FacebookPlatformHelper>(values, std::move(recorder));
}

}  // namespace match
