/*
 * Keeps the developers' shortcuts and runs them. Shortcuts::add turns loose arguments into a
 * Shortcut and puts it into the one registry, either at the end or in the place of its equal. A
 * key press goes from the stage to onKey, which executes the first shortcut that matches; the
 * panel calls execute directly. Either way the option moves on, the callback runs and "change" is
 * sent last, so listeners see the new state.
 */
#include "dev/kvo/Shortcuts.h"

#include <algorithm>
#include <cctype>
#include <stdexcept>

#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace match::kvo {
namespace {

// A lone "^" counts too and then means that key itself, without ctrl.
bool isHotKey(const std::string& text) {
  return text.starts_with('^') && text.size() <= 2;
}

// No blank and no small letter: "FPS" is an id, "Fps" a label.
bool isId(const std::string& text) {
  return std::none_of(text.begin(), text.end(),
                      [](unsigned char letter) { return letter == ' ' || std::islower(letter); });
}

// Key names are put in lower case, so hot keys have to be registered that way: "^d" is found, "^D"
// never.
std::string letterOf(const rt::KeyEvent& event) {
  return event.key() == "Space" ? " " : rt::lowerCase(event.key());
}

auto find(const std::vector<rt::Ref<Shortcut>>& shortcuts, const Shortcut& wanted) {
  return std::find_if(shortcuts.begin(), shortcuts.end(),
                      [&](const rt::Ref<Shortcut>& each) { return wanted.equalTo(*each); });
}

}  // namespace

rt::Ref<Shortcut> Shortcut::create(const rt::Value::List& arguments) {
  const auto shortcut = rt::make<Shortcut>();
  for (const rt::Value& argument : arguments) shortcut->take(argument);
  if (shortcut->label.empty() && shortcut->hotKey.empty()) return nullptr;
  // With neither a callback nor options it becomes a switch. It starts at false, and the first
  // call makes it true. Labels that came along are kept.
  if (shortcut->callback.isNone() && shortcut->options.isNone()) {
    shortcut->options = rt::Value::list({false, true});
    if (shortcut->optionLabels.isNone()) shortcut->optionLabels = rt::Value::list({"Off", "On"});
  }
  return shortcut;
}

void Shortcut::take(const rt::Value& argument) {
  if (argument.isText()) {
    // The order of the questions matters, as "^1" would pass for an id as well. A single key
    // without ctrl, such as "f", can't be given as plain text, where it would become the label; it
    // needs an object with "hotKey".
    const std::string& text = argument.text();
    (isHotKey(text) ? hotKey : isId(text) ? id : label) = text;
  } else if (argument.isFunction()) {
    callback = argument;
  } else if (argument.isList()) {
    (options.isNone() ? options : optionLabels) = argument;
  } else {
    for (const auto& [name, member] : {std::pair("id", &Shortcut::id), std::pair("label", &Shortcut::label),
                                       std::pair("hotKey", &Shortcut::hotKey)}) {
      if (argument.has(name)) this->*member = argument[name].text();
    }
    for (const auto& [name, member] :
         {std::pair("callback", &Shortcut::callback), std::pair("options", &Shortcut::options),
          std::pair("optionLabels", &Shortcut::optionLabels)}) {
      if (argument.has(name)) this->*member = argument[name];
    }
  }
}

bool Shortcut::matches(const rt::KeyEvent& event) const {
  const std::string letter = letterOf(event);
  // A key of one character runs with or without ctrl.
  if (hotKey.size() == 1) return hotKey == letter;
  return hotKey.size() == 2 && event.isCtrl() && hotKey[0] == '^' && hotKey.substr(1) == letter;
}

void Shortcut::execute() {
  if (options.size() > 0) {
    // Moved on before the call, so the callback already gets the new option. After the last comes
    // the first again: with three options, index 2 leads to 0.
    _index = (_index + 1) % options.size();
    if (callback.isFunction()) callback.call({option()});
  } else if (callback.isFunction()) {
    _answer = callback.call({this});
  }
  dispatchEventWith("change", false, option());
}

// The key decides only if this one has neither id nor label. A labelled shortcut therefore doesn't
// replace another with the same key but stands beside it, and the one added earlier answers the
// key.
bool Shortcut::equalTo(const Shortcut& other) const {
  if (!id.empty() && id == other.id) return true;
  if (!label.empty() && label == other.label) return true;
  return id.empty() && label.empty() && !hotKey.empty() && hotKey == other.hotKey;
}

rt::Value Shortcut::option() const {
  return options.size() > 0 ? options[_index] : _answer;
}

std::string Shortcut::optionLabel() const {
  if (optionLabels.size() > 0) return optionLabels[_index].text();
  const rt::Value current = option();
  return current ? rt::toText(current) : "";
}

Shortcuts::Shortcuts(rt::Stage& stage) {
  // The reference is weak, so a new registry may be made once the old one is gone.
  if (_instance) throw std::logic_error("Singleton");
  _instance = this;
  stage.on<&Shortcuts::onKey>("keyDown", *this);
}

void Shortcuts::add(const rt::Value::List& arguments) {
  Shortcuts* registry = instance();
  rt::Ref<Shortcut> shortcut = registry ? Shortcut::create(arguments) : nullptr;
  if (shortcut) registry->addShortcut(std::move(shortcut));
}

rt::Value Shortcuts::getValue(std::string_view name) {
  const Shortcut* shortcut = instance() ? instance()->getShortcut(name) : nullptr;
  return shortcut ? shortcut->option() : rt::Value();
}

void Shortcuts::addShortcut(rt::Ref<Shortcut> shortcut) {
  const auto known = find(_shortcuts, *shortcut);
  if (known == _shortcuts.end())
    _shortcuts.push_back(std::move(shortcut));
  else
    _shortcuts[static_cast<size_t>(known - _shortcuts.begin())] = std::move(shortcut);
}

void Shortcuts::removeShortcut(const rt::Value::List& arguments) {
  // The arguments need a label or a key here too: an id alone makes no shortcut, and nothing is
  // removed.
  const rt::Ref<Shortcut> wanted = Shortcut::create(arguments);
  const auto known = wanted ? find(_shortcuts, *wanted) : _shortcuts.end();
  if (known != _shortcuts.end()) _shortcuts.erase(known);
}

Shortcut* Shortcuts::getShortcut(std::string_view name) const {
  const auto found = std::find_if(_shortcuts.begin(), _shortcuts.end(),
                                  [&](const rt::Ref<Shortcut>& each) { return each->isCalled(name); });
  return found == _shortcuts.end() ? nullptr : found->get();
}

void Shortcuts::onKey(rt::Event& event) {
  const auto& key = static_cast<const rt::KeyEvent&>(event);
  const auto found = std::find_if(_shortcuts.begin(), _shortcuts.end(),
                                  [&](const rt::Ref<Shortcut>& each) { return each->matches(key); });
  // Held by a reference of its own, since the callback may replace or remove the shortcut in the
  // list while it runs.
  if (found != _shortcuts.end()) rt::Ref<Shortcut>(*found)->execute();
}

}  // namespace match::kvo
