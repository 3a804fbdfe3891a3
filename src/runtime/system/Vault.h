#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "runtime/system/Files.h"

namespace rt {

// Keeps what only this device may read. Its key is made at the first use and lies apart from the data, in a
// folder that belongs to the player alone, so that a copied save doesn't carry it. What was changed by other
// hands doesn't open.
class Vault {
 public:
  explicit Vault(AppFolder& keys, std::string name = "vault.key") : _keys(keys), _name(std::move(name)) {}
  ~Vault();

  // `purpose` tells one sealed thing from another: it opens only for the same one. Nothing when no key can be
  // had.
  std::optional<std::string> seal(std::string_view bytes, std::string_view purpose);
  std::optional<std::string> open(std::string_view sealed, std::string_view purpose);

 private:
  bool haveKey(bool make);

  AppFolder& _keys;
  std::string _name;
  std::string _key;
};

}  // namespace rt
