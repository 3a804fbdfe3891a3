#pragma once

#include <vector>

#include "features/promotions/Popup.h"

namespace match::promotions {

// Fetches the files of promotions, and makes popups of their descriptions.
class PopupFactory : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.popup.PopupFactory";
  using Files = std::vector<std::string>;

  // The addresses that a promotion names.
  virtual Files getFilesForEvent(const rt::Value& event) const = 0;
  // Fetches those that aren't there, or couldn't be had before.
  virtual void updateFileCache(const Files& files) = 0;
  // None has failed.
  virtual bool filesValid(const Files& files) const = 0;
  virtual bool filesLoaded(const Files& files) const = 0;
  // None when one of its files has failed.
  virtual rt::Ref<Popup> build(const rt::Value& event) = 0;
};

}  // namespace match::promotions
