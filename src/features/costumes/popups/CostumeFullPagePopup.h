#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

// A single costume that can be won these days, on a page of its own.
class CostumeFullPagePopup : public BaseGamePopup {
 public:
  // With the costume's row of the config.
  explicit CostumeFullPagePopup(rt::Value data = {}) : _data(std::move(data)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  const rt::Value _data;
  rt::Ref<rt::TextField> _title, _eventBody, _costumeName;
  rt::Ref<rt::Button> _greenButton;
};

}  // namespace match
