#pragma once

#include "app/LinkedList.h"
#include "runtime/controls/TextInput.h"

namespace match {

// A line for game commands over everything else, in developers' builds. Enter carries it out; the up and down
// keys bring back what was typed before. Below it stands an answer, until the next command.
class Console : public rt::Container {
 public:
  static constexpr int LONGEST_HISTORY = 5;

  Console();

  rt::TextInput& input() const { return *_input; }
  void setOutput(const std::string& text);

 private:
  void onEnter();
  void onFocusIn();
  void onFocusOut();
  void onKey(rt::Event& event);
  void show(int place);
  void fit();

  rt::Ref<rt::TextInput> _input = rt::make<rt::TextInput>();
  rt::Ref<rt::Quad> _paper;
  rt::Ref<rt::TextField> _output;
  // The newest first.
  LinkedList _history;
  int _place = 0;
  bool _goesOn = false;
};

}  // namespace match
