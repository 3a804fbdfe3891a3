#pragma once

#include "runtime/text/TextField.h"

namespace match {

// Whatever it's given, it writes in capitals, as titles and buttons do. Layouts ask for it with
// "as=match.CapitalText".
class CapitalText : public rt::TextField {
 public:
  using rt::TextField::TextField;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void setText(std::string text) override;
};

}  // namespace match
