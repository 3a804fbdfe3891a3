#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

// How the game is played, on six pages. Each page is a popup that opens the next one.
class HowToPlayPopup : public BaseGamePopup {
 public:
  static constexpr int MAX_SEQUENCE = 6;

  explicit HowToPlayPopup(int sequenceNum = 1) : _sequenceNum(sequenceNum) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void onNext();
  void onBox(rt::Event& event);

  int _sequenceNum;
};

}  // namespace match
