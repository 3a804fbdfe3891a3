#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "app/ICommand.h"
#include "runtime/core/Clock.h"
#include "runtime/system/Device.h"

namespace match {

// A class-level setting that a config can change. Most are in the table of InitGameConfig.cpp; a manager adds
// its own once, when it is made:
//
//   ConfigSetting::add({ModelManager::GAME_CONFIG, "infiniteTime", &LifeManager::INFINITE_TIME});
struct ConfigSetting {
  enum class Rule : uint8_t {
    COPY,
    // Off, or 0, says nothing.
    UNLESS_ZERO,
    // Only a smaller number, or a greater one.
    LOWER,
    RAISE,
  };
  using Target = std::variant<bool*, int*, double*, std::string*, rt::Value*>;

  std::string_view config;
  std::string_view key;
  Target target;
  Rule rule = Rule::COPY;
  // Told when the setting has become another.
  std::function<void()> changed = {};
  // Makes something possible of what a config says.
  rt::Value (*limit)(const rt::Value& value) = nullptr;

  // Takes at once what is loaded already.
  static void add(ConfigSetting setting);
  // For what is in the table already.
  static void whenChanged(std::string_view key, std::function<void()> changed);
  // What the config doesn't speak of stays; so does what it says in a form that the setting can't have.
  void apply() const;
  void take(const rt::Value& value) const;
};

// The step that carries the loaded configs over into the settings, after every load.
class InitGameConfig : public ICommand {
 public:
  InitGameConfig(const rt::Clock& clock, const rt::Device& device) : _clock(clock), _device(device) {}
  void execute() override;

 private:
  // None when the config opens them.
  std::optional<int> episodesByDate() const;
  void raiseGraphics() const;

  const rt::Clock& _clock;
  const rt::Device& _device;
};

}  // namespace match
