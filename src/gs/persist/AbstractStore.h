#pragma once

#include <map>
#include <string>
#include <string_view>

#include "gs/core/Debug.h"
#include "gs/persist/Store.h"
#include "gs/system/Environment.h"

namespace gs {

// The values of a store, and the rules by which it starts empty: when the descriptor or a developer asks for
// it, and when the game has moved to a server that has never heard of this player.
class AbstractStore : public Store {
 public:
  static constexpr std::string_view RESET_SENTRY = "__resetSentry";
  static constexpr std::string_view IDENTIFIERS = "__identifiers";

  bool initialized() const override { return _isInitialized; }
  bool hasValue(std::string_view key) override;
  rt::Value getValue(std::string_view key) override;
  void setValue(std::string_view key, const rt::Value& value, Done callback = {}) override;
  void delValue(std::string_view key, Done callback = {}) override;
  void clear() override;

 protected:
  // Packed: so nobody can change what is kept, and another thread may write it.
  using Values = std::map<std::string, std::string, std::less<>>;

  AbstractStore(rt::Ref<Environment> environment, rt::Ref<Debug> debug)
      : _environment(std::move(environment)), _debug(std::move(debug)) {}

  void initStore(Values values);
  // Where a key is kept.
  virtual std::string mapKey(std::string_view key, bool) { return std::string(key); }
  // Without a key everything has changed.
  virtual void didUpdateStore(std::string_view) {}
  virtual Values clearStore() { return {}; }

  const Environment& environment() const { return *_environment; }
  Values& values() { return _values; }

 private:
  void checkResetFlag();
  bool updateIdentifiers();
  bool isValidUrlMigration(const std::string& old, const std::string& fresh) const;

  rt::Ref<Environment> _environment;
  rt::Ref<Debug> _debug;
  Values _values;
  bool _isInitialized = false;
};

}  // namespace gs
