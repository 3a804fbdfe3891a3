/*
 * Plays a script against the engine, line by line, as a player would. `run` splits the text and
 * counts lines, and `step` reads the verb and calls what carries it out. Input goes through the
 * stage, the window or the event bus, mostly followed by a wait that runs whole frames so the game
 * can react. A step that fails throws, and `run` turns that into a message with script name and
 * line number. `_hasQuit` ends the script, whether the engine or a step sets it.
 */
#include "runtime/engine/Driver.h"

#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/sound/SoundSystem.h"

namespace rt {
namespace {

// A finger needs a few frames to cross a sweet.
constexpr int swipeFrames = 6;

// Word 0 is the verb, so arguments count from 1.
double numberOf(const std::vector<std::string>& words, size_t place) {
  if (place >= words.size()) throw std::runtime_error("a number is missing");
  const std::optional<double> number = wholeNumber(words[place]);
  if (!number) throw std::runtime_error("\"" + words[place] + "\" is no number");
  return *number;
}

std::string wordOf(const std::vector<std::string>& words, size_t place, const char* what) {
  if (place >= words.size()) throw std::runtime_error(std::string(what) + " is missing");
  return words[place];
}

void save(const std::string& path, std::string_view bytes) {
  std::ofstream file(path, std::ios::binary);
  file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  // Flushing brings out errors that buffering would hide, such as a full disk; a file that didn't
  // open fails here too.
  if (file.flush()) return;
  // No half picture stays behind.
  std::error_code error;
  // Removes regular files alone, so a device or folder given as path is left. With the error code
  // nothing throws here, and the message below is the one reported.
  if (std::filesystem::is_regular_file(path, error)) std::filesystem::remove(path, error);
  throw std::runtime_error("can't write " + path);
}

bool isSeen(const DisplayObject& object) {
  // One hidden or fully transparent ancestor is enough to hide it. Being covered by something else
  // doesn't count.
  for (const DisplayObject* at = &object; at; at = at->parent()) {
    if (!at->isVisible() || at->alpha() <= 0) return false;
  }
  return object.stage();
}

std::string titleOf(const DisplayObject& object) {
  const std::string& name = object.name();
  return std::string(object.classInfo().bareName()) + (name.empty() ? "" : " \"" + name + "\"");
}

// Writes a line for the object, then its children, two spaces deeper. Hidden ones are listed too.
void draw(const DisplayObject& object, int depth, std::string& text) {
  const Rect place = object.bounds(nullptr);
  text.append(static_cast<size_t>(2 * depth), ' ');
  text += join(titleOf(object), "  ", rounded(place.x), " ", rounded(place.y), "  ", rounded(place.width),
               " x ", rounded(place.height));
  if (!object.isVisible()) text += "  hidden";
  if (object.alpha() != 1) text += join("  alpha ", object.alpha());
  text += '\n';
  if (const auto* container = dynamic_cast<const Container*>(&object)) {
    for (int i = 0; i < container->childCount(); ++i) draw(*container->childAt(i), depth + 1, text);
  }
}

}  // namespace

std::string Driver::tree(const DisplayObject& root) {
  std::string text;
  draw(root, 0, text);
  return text;
}

void Driver::wait(double seconds) {
  // Runs whole frames, at least one for any real wait. The tolerance keeps rounding from adding a
  // frame: three frames' time gives three.
  for (double passed = 0; passed < seconds - 1e-9; passed += Engine::FRAME) {
    if (_engine.frame(Engine::FRAME)) continue;
    _hasQuit = true;
    return;
  }
}

// Several objects may share a name; the first that can be seen is taken. The messages tell a
// missing object from a hidden one.
DisplayObject& Driver::seen(const std::string& name) const {
  const std::vector<DisplayObject*> all = _engine.stage->findAll(name);
  if (all.empty()) throw std::runtime_error("there is no \"" + name + "\"");
  for (DisplayObject* object : all)
    if (isSeen(*object)) return *object;
  throw std::runtime_error("\"" + name + "\" can't be seen");
}

void Driver::touch(TouchPhase phase, Point point) {
  // Scripts give points in content units, which the scale turns into those the stage's touch
  // takes.
  _engine.stage->touch(phase, point * _engine.stage->contentScale());
}

void Driver::tap(const Words& words) {
  Point point;
  // Two more words are a point, as in "tap 100 200"; otherwise the next word is a name.
  if (words.size() >= 3) {
    point = {numberOf(words, 1), numberOf(words, 2)};
  } else {
    DisplayObject& object = seen(wordOf(words, 1, "a name"));
    point = object.bounds(nullptr).centre();
    DisplayObject* hit = _engine.stage->hitTest(point);
    // A hit on the object or on anything inside it counts. Ending at null means something else
    // lies on top, or nothing there takes touches.
    const DisplayObject* at = hit;
    while (at && at != &object) at = at->parent();
    if (!at) {
      throw std::runtime_error("\"" + words[1] + "\" " +
                               (hit ? "lies under " + titleOf(*hit) : "takes no touches"));
    }
  }
  // Hovering neither presses nor waits.
  if (words[0] == "hover") return touch(TouchPhase::hover, point);
  touch(TouchPhase::began, point);
  // Held for three frames, so the game sees the press before the release.
  wait(3 * Engine::FRAME);
  touch(TouchPhase::ended, point);
  wait(Engine::FRAME);
}

void Driver::swipe(Point from, Point to) {
  touch(TouchPhase::began, from);
  for (int i = 1; i <= swipeFrames; ++i) {
    wait(Engine::FRAME);
    // Moves by sixths of the way, the last landing exactly on `to`: from 0 to 60 it passes 10, 20
    // and so on.
    touch(TouchPhase::moved, from + (to - from) * (static_cast<double>(i) / swipeFrames));
  }
  touch(TouchPhase::ended, to);
  wait(Engine::FRAME);
}

void Driver::step(std::string_view line) {
  // Everything from "#" on is a remark; a line with nothing else does nothing.
  std::istringstream stream{std::string(line.substr(0, line.find('#')))};
  Words words;
  for (std::string word; stream >> word;) words.push_back(word);
  if (words.empty()) return;
  const std::string& verb = words[0];
  if (verb == "wait") {
    wait(numberOf(words, 1));
  } else if (verb == "tap" || verb == "hover") {
    tap(words);
  } else if (verb == "swipe") {
    swipe({numberOf(words, 1), numberOf(words, 2)}, {numberOf(words, 3), numberOf(words, 4)});
  } else if (verb == "key") {
    std::string key = lowerCase(wordOf(words, 1, "a key"));
    // "ENTER" and "enter" both become "Enter". The word can't be empty, as reading from the stream
    // yields none.
    key[0] = static_cast<char>(std::toupper(key[0]));
    _engine.window->press(key);
    wait(Engine::FRAME);
  } else if (verb == "type") {
    std::string text = wordOf(words, 1, "a text");
    // Words are joined by one space each, so wider gaps in the script shrink.
    for (size_t i = 2; i < words.size(); ++i) text += ' ' + words[i];
    _engine.stage->dispatchEventWith("textInput", false, text);
    wait(Engine::FRAME);
  } else if (verb == "clock") {
    _engine.clock.shiftDeviceTime(numberOf(words, 1));
    wait(Engine::FRAME);
  } else if (verb == "send") {
    const std::string data = words.size() > 2 ? std::string(line.substr(line.find(words[2]))) : "";
    _bus.dispatchEventWith(wordOf(words, 1, "an event"), false, data.empty() ? Value() : readLoosely(data));
    wait(Engine::FRAME);
  } else if (verb == "shot") {
    save(wordOf(words, 1, "a file"), _engine.window->shot().png());
  } else if (verb == "tree") {
    save(wordOf(words, 1, "a file"), tree(*_engine.stage));
  } else if (verb == "expect") {
    // Only the exception matters here; the object found isn't used.
    seen(wordOf(words, 1, "a name"));
  } else if (verb == "hear") {
    const std::string key = wordOf(words, 1, "a key");
    if (!_engine.sounds->isPlaying(key)) throw std::runtime_error("no \"" + key + "\" is heard");
  } else if (verb == "resize") {
    _engine.window->resize(static_cast<int>(numberOf(words, 1)), static_cast<int>(numberOf(words, 2)));
    wait(Engine::FRAME);
  } else if (verb == "quit") {
    _hasQuit = true;
  } else {
    throw std::runtime_error("\"" + verb + "\" is no step");
  }
}

bool Driver::run(std::string_view script, std::string_view name, std::string& error) {
  // Blank lines and remarks count too, so the number matches the script as an editor shows it.
  int number = 0;
  while (!script.empty() && !_hasQuit) {
    const size_t end = script.find('\n');
    const std::string_view line = script.substr(0, end);
    // A last line without a line break leaves nothing behind, which ends the loop.
    script = end == std::string_view::npos ? std::string_view() : script.substr(end + 1);
    ++number;
    try {
      step(line);
    } catch (const std::runtime_error& failure) {
      error = join(name, ":", number, ": ", failure.what());
      return false;
    }
  }
  // Quitting early is a success as well, and `error` is left as it was.
  return true;
}

}  // namespace rt
