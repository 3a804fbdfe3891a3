#pragma once

#include <deque>

#include "dev/kvo/Format.h"
#include "runtime/controls/Label.h"
#include "runtime/controls/ScrollContainer.h"
#include "runtime/core/Failure.h"
#include "runtime/stage/Quad.h"
#include "runtime/stage/Stage.h"

namespace match::kvo {

// Shows every error that nobody had expected, over everything else, until "Clear" is pressed. The game goes
// on below.
class UncaughtErrorOverlay : public rt::Container {
 public:
  explicit UncaughtErrorOverlay(rt::Stage& stage);

  template <class... Values>
  void log(std::string_view format, const Values&... values) {
    append(sprintf(std::string(format) + "\n", values...));
  }

 private:
  void onError(const rt::Failure& failure);
  void append(const std::string& entry);
  void clear();
  void fit();

  rt::Stage& _stage;
  rt::Ref<rt::Quad> _backdrop;
  rt::Ref<rt::ScrollContainer> _window;
  rt::Ref<rt::Label> _log;
  rt::Ref<rt::Container> _button;
  // The newest ones.
  std::deque<std::string> _entries;
};

}  // namespace match::kvo
