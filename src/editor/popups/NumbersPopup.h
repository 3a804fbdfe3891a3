#pragma once

#include <functional>
#include <string>
#include <vector>

#include "editor/popups/FormPopup.h"

namespace match {

// Asks for a few whole numbers: a level's place and size, or how often it is to be played. "complete" hands
// them on under their keys; nothing comes of "Cancel".
class NumbersPopup : public FormPopup {
 public:
  struct Number {
    std::string label, key;
    int value;
  };
  // Says why the numbers can't be taken; empty when they can.
  using Check = std::function<std::string(const rt::Value& numbers)>;

  NumbersPopup(const std::vector<Number>& numbers, Check check = {});

 protected:
  void accept() override;

 private:
  rt::Value _numbers = rt::Value::object();
  Check _check;
};

}  // namespace match
