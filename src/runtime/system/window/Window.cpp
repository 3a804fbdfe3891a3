#include "runtime/system/window/Window.h"

#include <SDL.h>

#include <algorithm>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string_view>
#include <utility>

#include "runtime/core/Failure.h"
#include "runtime/core/Log.h"
#include "runtime/render/Graphics.h"

namespace rt {
namespace {

// A press of the mouse counts as this finger; those of a touch screen have numbers of their own.
constexpr int mouseFinger = -1;

std::runtime_error missing(const char* what) {
  return std::runtime_error(join("The game can't open a window: ", what, " (", SDL_GetError(), ")"));
}

// Left to itself, SDL plays on in the dark where there is no display.
std::string driversThatShow() {
  std::string names;
  for (int i = 0; i < SDL_GetNumVideoDrivers(); ++i) {
    const std::string_view name = SDL_GetVideoDriver(i);
    if (name == "offscreen" || name == "dummy" || name == "evdev") continue;
    // It can't work there, and says so in words of its own.
    if (name == "wayland" && !SDL_getenv("XDG_RUNTIME_DIR")) continue;
    names += (names.empty() ? "" : ",") + std::string(name);
  }
  return names;
}

// Some X servers refuse their own way to OpenGL, such as those of another machine. Xlib would end the program
// over that, though SDL knows a second way.
class Patience {
 public:
  Patience() {
    if (std::string_view(SDL_GetCurrentVideoDriver()) != "x11") return;
    _library = SDL_LoadObject("libX11.so.6");
    if (_library) _setHandler = reinterpret_cast<SetHandler>(SDL_LoadFunction(_library, "XSetErrorHandler"));
    if (_setHandler) _before = _setHandler([](void*, void*) { return 0; });
  }
  ~Patience() {
    if (_setHandler) _setHandler(_before);
    if (_library) SDL_UnloadObject(_library);
  }
  Patience(const Patience&) = delete;
  Patience& operator=(const Patience&) = delete;

 private:
  using Handler = int (*)(void* display, void* error);
  using SetHandler = Handler (*)(Handler);

  void* _library = nullptr;
  SetHandler _setHandler = nullptr;
  Handler _before = nullptr;
};

std::string nameOf(const SDL_Keysym& key) {
  // Machines without a back key have Escape.
  if (key.sym == SDLK_AC_BACK || key.sym == SDLK_ESCAPE) return "Back";
  if (key.sym == SDLK_RETURN || key.sym == SDLK_KP_ENTER) return "Enter";
  return SDL_GetKeyName(key.sym);
}

// What mouse and fingers do, on its way to the stage. Of several moves in a row only the last counts.
struct Touches {
  Stage& stage;
  Point mouseScale, size;
  struct Move {
    TouchPhase phase;
    Point place;
    int finger;
  };
  std::optional<Move> waiting = {};

  void flush() {
    if (const std::optional<Move> last = std::exchange(waiting, {}))
      stage.touch(last->phase, last->place, last->finger);
  }
  void move(const Move& next) {
    if (waiting && (waiting->finger != next.finger || waiting->phase != next.phase)) flush();
    waiting = next;
  }

  // False for what isn't a touch.
  bool take(const SDL_Event& event) {
    if (event.type != SDL_MOUSEMOTION && event.type != SDL_FINGERMOTION) flush();
    const auto mouse = [&](const auto& at) { return Point{at.x * mouseScale.x, at.y * mouseScale.y}; };
    const Point finger = {event.tfinger.x * size.x, event.tfinger.y * size.y};
    const int number = static_cast<int>(event.tfinger.fingerId & 0x7FFFFFFF);
    switch (event.type) {
      case SDL_MOUSEMOTION:
        move({event.motion.state & SDL_BUTTON_LMASK ? TouchPhase::moved : TouchPhase::hover,
              mouse(event.motion), mouseFinger});
        return true;
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_RIGHT && event.type == SDL_MOUSEBUTTONDOWN)
          stage.dispatchEventWith("rightClick");
        if (event.button.button == SDL_BUTTON_LEFT)
          stage.touch(event.type == SDL_MOUSEBUTTONDOWN ? TouchPhase::began : TouchPhase::ended,
                      mouse(event.button), mouseFinger);
        return true;
      case SDL_FINGERMOTION:
        move({TouchPhase::moved, finger, number});
        return true;
      case SDL_FINGERDOWN:
      case SDL_FINGERUP:
        stage.touch(event.type == SDL_FINGERDOWN ? TouchPhase::began : TouchPhase::ended, finger, number);
        return true;
      default:
        return false;
    }
  }
};

}  // namespace

struct Window::Inside {
  Settings settings;
  SDL_threadID thread = SDL_ThreadID();
  uint64_t lastFrame = 0;
  // In milliseconds, a little less than the screen takes for a frame: many show more than 60 a second.
  uint64_t shortestFrame = 13;
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  SDL_Cursor* hand = nullptr;
  bool isHand = false;

  bool isMinimised() const { return SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED; }
  void showPointer(bool asHand) {
    if (std::exchange(isHand, asHand) == asHand) return;
    if (!hand) hand = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_HAND);
    SDL_SetCursor(asHand ? hand : SDL_GetDefaultCursor());
  }
  void open(int width, int height) {
    window = SDL_CreateWindow(settings.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width,
                              height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!window) throw missing("the display shows no OpenGL ES");
  }

  ~Inside() {
    if (hand) SDL_FreeCursor(hand);
    if (context) SDL_GL_DeleteContext(context);
    if (window) SDL_DestroyWindow(window);
  }
};

Window::Window(Stage& stage, const Settings& settings) : _stage(&stage), _inside(std::make_unique<Inside>()) {
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
  // Where only a driver looks, a signal is meant for the program, not for the one game that it just plays.
  if (!settings.hasVsync) SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
  // What the player's environment says comes first.
  SDL_SetHint(SDL_HINT_VIDEODRIVER, driversThatShow().c_str());
  const bool isFirst = !SDL_WasInit(SDL_INIT_VIDEO);
  if (isFirst && SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw NoDisplay("there is no display");
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  // Some phones would take fewer, and show bands in every sky.
  for (const SDL_GLattr color : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE})
    SDL_GL_SetAttribute(color, 8);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 0);
  const Patience patience;
  // Neither the display nor the driver is taken down again: unloaded drivers leave memory behind.
  if (isFirst) SDL_GL_LoadLibrary(nullptr);
  // What a phone tells must be done before the call returns: the app stands still afterwards, or has ended.
  SDL_SetEventFilter(
      [](void* self, SDL_Event* event) {
        auto& window = *static_cast<Window*>(self);
        if (SDL_ThreadID() != window._inside->thread) return 1;
        try {
          return window.followLife(event->type) ? 0 : 1;
        } catch (...) {
          // Nothing may be thrown through SDL.
          Failure::report("the app's coming and going");
          return 0;
        }
      },
      this);
  _inside->settings = settings;
  _inside->open(settings.width, settings.height);
  makeContext();
  measure();
  // A text input wants the keyboard, where it is one on the screen.
  _stage->on("focusIn", *this, [](Event&) {
    if (SDL_HasScreenKeyboardSupport()) SDL_StartTextInput();
  });
  _stage->on("focusOut", *this, [](Event&) {
    if (SDL_HasScreenKeyboardSupport()) SDL_StopTextInput();
  });
}

Window::~Window() {
  dispose();
}

void Window::onDispose() {
  SDL_SetEventFilter(nullptr, nullptr);
  if (Graphics::get().isReady()) Graphics::get().stop();
  _inside = nullptr;
  EventDispatcher::onDispose();
}

void Window::makeContext() {
  _inside->context = SDL_GL_CreateContext(_inside->window);
  if (!_inside->context) throw missing("OpenGL ES 2 doesn't start");
  SDL_GL_SetSwapInterval(_inside->settings.hasVsync ? 1 : 0);
  Graphics::get().start();
  _mustDraw = true;
}

void Window::loseContext() {
  Graphics::get().stop();
  SDL_GL_DeleteContext(_inside->context);
  makeContext();
}

// Some systems have made a new context by now. Where ours lives on, it goes with all that it holds: nobody
// else would free that.
void Window::followReset() {
  if (SDL_GL_GetCurrentContext() == _inside->context) return loseContext();
  Graphics::get().stop();
  _inside->context = SDL_GL_GetCurrentContext();
  Graphics::get().start();
  _mustDraw = true;
}

void Window::measure() {
  SDL_GL_GetDrawableSize(_inside->window, &_width, &_height);
  SDL_DisplayMode screen{};
  SDL_GetCurrentDisplayMode(std::max(SDL_GetWindowDisplayIndex(_inside->window), 0), &screen);
  _inside->shortestFrame = 800 / static_cast<uint64_t>(std::max(screen.refresh_rate, 60));
  _mustDraw = true;
  _stage->resize(_width, _height);
}

void Window::resize(int width, int height) {
  if (std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen") {
    // A window that nobody sees keeps the size that it was made with.
    SDL_Window* before = _inside->window;
    _inside->open(width, height);
    SDL_GL_MakeCurrent(_inside->window, _inside->context);
    SDL_DestroyWindow(before);
  } else {
    int across = width, down = height;
    SDL_GetWindowSize(_inside->window, &across, &down);
    SDL_SetWindowSize(_inside->window, width * across / std::max(_width, 1),
                      height * down / std::max(_height, 1));
  }
  measure();
}

void Window::setIcon(const Bitmap& icon) {
  if (icon.isEmpty()) return;
  // SDL only reads from it, and keeps a copy.
  SDL_Surface* surface =
      SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(icon.pixels.data()), icon.width, icon.height,
                                         32, icon.width * 4, SDL_PIXELFORMAT_RGBA32);
  if (surface) SDL_SetWindowIcon(_inside->window, surface);
  SDL_FreeSurface(surface);
}

void Window::comeForward() {
  // To restore a window that fills the screen would shrink it.
  if (_inside->isMinimised()) SDL_RestoreWindow(_inside->window);
  SDL_RaiseWindow(_inside->window);
}

void Window::setKeepAwake(bool awake) {
  if (awake) {
    SDL_DisableScreenSaver();
  } else {
    SDL_EnableScreenSaver();
  }
}

void Window::setActive(bool active) {
  if (_isActive == active) return;
  _isActive = active;
  const std::string_view system = SDL_GetPlatform();
  Graphics::get().setAway(!active && (system == "Android" || system == "iOS"));
  _stage->setActive(active);
  _mustDraw = true;
  dispatchEventWith(active ? "activate" : "deactivate");
}

void Window::press(const std::string& key, bool ctrl, bool shift) {
  KeyEvent event(key, ctrl, shift);
  if (_stage->key(event) && key == "Back") askToClose();
}

// True when the event was one of those that tell of the app's life.
bool Window::followLife(uint32_t event) {
  switch (event) {
    case SDL_APP_WILLENTERBACKGROUND:
      setActive(false);
      return true;
    case SDL_APP_DIDENTERBACKGROUND:
      _isAsleep = true;
      dispatchEventWith("suspend");
      return true;
    case SDL_APP_DIDENTERFOREGROUND:
      _isAsleep = false;
      setActive(true);
      return true;
    case SDL_APP_TERMINATING:
      close();
      end();
      return true;
    default:
      return false;
  }
}

void Window::askToClose() {
  ClosingEvent event;
  dispatchEvent(event);
  if (!event.isDefaultPrevented()) close();
}

void Window::end() {
  if (!std::exchange(_hasEnded, true)) dispatchEventWith("exiting");
}

void Window::followWindow(uint8_t what) {
  switch (what) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
      return measure();
    case SDL_WINDOWEVENT_EXPOSED:
      _mustDraw = true;
      return;
    case SDL_WINDOWEVENT_LEAVE:
      return _stage->endHover();
    case SDL_WINDOWEVENT_FOCUS_LOST:
    case SDL_WINDOWEVENT_MINIMIZED:
      return setActive(false);
    case SDL_WINDOWEVENT_FOCUS_GAINED:
    case SDL_WINDOWEVENT_RESTORED:
      return setActive(true);
    default:
      return;
  }
}

bool Window::poll() {
  if (isDisposed()) return false;
  int across = 1, down = 1;
  SDL_GetWindowSize(_inside->window, &across, &down);
  Touches touches{*_stage,
                  {static_cast<double>(_width) / across, static_cast<double>(_height) / down},
                  {static_cast<double>(_width), static_cast<double>(_height)}};

  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    if (touches.take(event)) continue;
    switch (event.type) {
      case SDL_KEYDOWN:
        press(nameOf(event.key.keysym), event.key.keysym.mod & KMOD_CTRL, event.key.keysym.mod & KMOD_SHIFT);
        break;
      case SDL_TEXTINPUT:
        _stage->dispatchEventWith("textInput", false, event.text.text);
        break;
      case SDL_WINDOWEVENT:
        if (event.window.windowID == SDL_GetWindowID(_inside->window)) followWindow(event.window.event);
        break;
      case SDL_RENDER_DEVICE_RESET:
        followReset();
        break;
      case SDL_QUIT:
        askToClose();
        break;
      default:
        followLife(event.type);
        break;
    }
  }
  touches.flush();
  _inside->showPointer(_stage->hasHand());
  if (_isClosing) end();
  return !_isClosing;
}

bool Window::draw() {
  if (isDisposed() || _isAsleep) return false;
  const bool isNew = !_inside->isMinimised() && (_stage->drawFrame(_painter) || _mustDraw);
  if (isNew) {
    if (std::exchange(_mustDraw, false)) {
      Graphics::get().draw(_painter.recording());
    } else {
      Graphics::get().drawChanges(_painter.recording(), _painter.changed());
    }
    SDL_GL_SwapWindow(_inside->window);
  }
  if (_inside->settings.hasVsync) {
    // The screen sets the pace, unless it was left alone or doesn't do so.
    const uint64_t shortest = isNew ? _inside->shortestFrame : 16,
                   passed = SDL_GetTicks64() - _inside->lastFrame;
    if (passed < shortest) SDL_Delay(static_cast<uint32_t>(shortest - passed));
    _inside->lastFrame = SDL_GetTicks64();
  }
  return isNew;
}

Bitmap Window::shot() {
  if (isDisposed()) return {};
  _stage->drawFrame(_painter);
  Graphics::get().draw(_painter.recording());
  Bitmap picture = Graphics::get().read(_width, _height);
  SDL_GL_SwapWindow(_inside->window);
  _mustDraw = false;
  return picture;
}

}  // namespace rt
