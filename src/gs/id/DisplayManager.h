#pragma once

#include <optional>

#include "gs/async/AsyncOpHelper.h"
#include "runtime/core/EventDispatcher.h"

namespace gs {

// How this player shows themselves to others, as the server has confirmed it last. Each change that arrives
// is a "orvoIdDisplayChange". The callbacks hear once, on a later turn.
class DisplayManager : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.display.DisplayManager";
  static constexpr std::string_view DISPLAY_CHANGE = "orvoIdDisplayChange";
  using Success = AsyncOpHelper::Success;
  using Failure = AsyncOpHelper::Failure;

  // Players without a name go by their number; none while they have no number either.
  virtual std::optional<std::string> displayName() const = 0;
  virtual std::string displayImage() const = 0;
  virtual rt::Value displayData() const = 0;

  virtual void refreshDisplay(Success success, Failure failure) = 0;
  virtual void changeDisplayName(std::string_view name, Success success, Failure failure) = 0;
  virtual void changeDisplayImage(std::string_view url, Success success, Failure failure) = 0;
  virtual void changeDisplayData(const rt::Value& data, Success success, Failure failure) = 0;
  virtual void changeDisplay(std::string_view name, std::string_view url, const rt::Value& data,
                             Success success, Failure failure) = 0;
  // Of other players, by their ids: {"info": {id: {"n", "i", "d"}}}.
  virtual void getDisplayInfo(const std::vector<std::string>& ids, Success success, Failure failure) = 0;
};

}  // namespace gs
