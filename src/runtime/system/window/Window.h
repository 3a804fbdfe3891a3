#pragma once

#include <memory>
#include <stdexcept>
#include <string>

#include "runtime/core/EventDispatcher.h"
#include "runtime/render/Painter.h"
#include "runtime/stage/Stage.h"

namespace rt {

struct NoDisplay : std::runtime_error {
  using runtime_error::runtime_error;
};

// The player wants to leave, as "closing" tells; a listener may refuse.
class ClosingEvent : public Event {
 public:
  ClosingEvent() : Event("closing") {}
  void preventDefault() { _prevented = true; }
  bool isDefaultPrevented() const { return _prevented; }

 private:
  bool _prevented = false;
};

// The app's window or, on a phone, its screen: it hands touches and keys to the stage and shows what the
// stage draws. With SDL_VIDEODRIVER=offscreen there is no window to see, but everything is drawn as usual.
// There can be one only.
//
// Sends "activate" and "deactivate" when the app comes to the front and leaves it, "suspend" before the
// system puts it to sleep, "closing" when the app is asked to end (see ClosingEvent), "exiting" as the last
// thing before the end. No listener may start anything long there.
class Window : public EventDispatcher {
 public:
  struct Settings {
    std::string title = "Velloran";
    int width = 640, height = 960;  // ignored where the screen decides
    // Off, `draw` returns at once; on, it takes as long as the screen shows a frame.
    bool hasVsync = true;
  };

  // Throws NoDisplay, or a std::runtime_error that says what else is missing.
  Window(Stage& stage, const Settings& settings);
  ~Window() override;

  // Takes in what happened since the last call. False once the app should end.
  bool poll();
  // Shows the stage; what looks as before isn't drawn again. False when there was nothing to draw.
  bool draw();
  // Draws the stage and hands out the picture, in pixels.
  Bitmap shot();

  // A key by its name (see KeyEvent), with what follows: "Back" ends the app unless somebody refuses.
  void press(const std::string& key, bool ctrl = false, bool shift = false);
  // Ends the app: `poll` says so, after "exiting".
  void close() { _isClosing = true; }
  // The same, as the close button does it: unless somebody refuses.
  void askToClose();
  bool isActive() const { return _isActive; }
  // As if the player had left the app or come back.
  void setActive(bool active);
  void setKeepAwake(bool awake);
  // What desktops show beside the title and among all windows.
  void setIcon(const Bitmap& icon);
  // Before all others, also when it was minimised.
  void comeForward();
  int pixelWidth() const { return _width; }
  int pixelHeight() const { return _height; }
  // A new size in pixels, as if somebody had dragged the corner or turned the phone.
  void resize(int width, int height);
  // Drops everything on the graphics card and starts anew, as some phones do when the app comes back.
  void loseContext();

 protected:
  void onDispose() override;

 private:
  struct Inside;

  void makeContext();
  void followReset();
  void measure();
  bool followLife(uint32_t event);
  void followWindow(uint8_t what);
  void end();

  Ref<Stage> _stage;
  std::unique_ptr<Inside> _inside;
  Painter _painter;
  int _width = 0, _height = 0;
  bool _isActive = true, _isAsleep = false, _isClosing = false, _hasEnded = false, _mustDraw = true;
};

}  // namespace rt
