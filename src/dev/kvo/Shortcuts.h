#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/stage/Stage.h"

namespace match::kvo {

// A developer's command under a key, with a label in the panel, or both. It may go through some options, one
// further with each call. Sends "change" with the current option after each call.
class Shortcut : public rt::EventDispatcher {
 public:
  // Reads its arguments by their kind: "^d" is ctrl and a key, "FPS" an id, any other text the label, a
  // function the command, a first list the options and a second one their labels; an object names the members
  // as they are called here. Without a command and options it is "Off" or "On". None without a label and a
  // key.
  static rt::Ref<Shortcut> create(const rt::Value::List& arguments);

  bool matches(const rt::KeyEvent& event) const;
  // The command gets the new option, or this shortcut when there are none; what it answers is then the
  // option.
  void execute();
  // Whether one stands for the other: by id, else by label, else by key.
  bool equalTo(const Shortcut& other) const;
  bool isCalled(std::string_view name) const { return name == id || name == label || name == hotKey; }
  rt::Value option() const;
  std::string optionLabel() const;

  std::string id, label, hotKey;
  rt::Value callback, options, optionLabels;

 private:
  void take(const rt::Value& argument);

  size_t _index = 0;
  rt::Value _answer;
};

// All shortcuts there are. A key runs the first that it belongs to.
class Shortcuts : public rt::Object {
 public:
  explicit Shortcuts(rt::Stage& stage);
  // None unless the debug console is installed.
  static Shortcuts* instance() { return _instance.get(); }

  // Takes the place of one that it's equal to. Nothing happens without a registry, or a label and a key.
  static void add(const rt::Value::List& arguments);
  // The current option of the one with that id, label or key.
  static rt::Value getValue(std::string_view name);

  const std::vector<rt::Ref<Shortcut>>& shortcuts() const { return _shortcuts; }
  void addShortcut(rt::Ref<Shortcut> shortcut);
  void removeShortcut(const rt::Value::List& arguments);
  Shortcut* getShortcut(std::string_view name) const;

 private:
  void onKey(rt::Event& event);

  static inline rt::Weak<Shortcuts> _instance;
  std::vector<rt::Ref<Shortcut>> _shortcuts;
};

}  // namespace match::kvo
