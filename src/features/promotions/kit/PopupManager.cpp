/*
 * Runs the making of one popup or carousel as a race between its FINISHED event, its ERROR event
 * and a timer. Both public methods go through start(), which checks the callbacks and hands over
 * to a Rendering. The Rendering has no other owner: its listeners and its timer hold references to
 * it until the first outcome reaches end(), and later outcomes are ignored.
 */
#include "features/promotions/kit/PopupManager.h"

#include <stdexcept>

#include "runtime/core/Log.h"
#include "ui/UiKit.h"

namespace match::popup {
namespace {

// Waits for the outcome of one description, and goes with it.
template <class Made>
class Rendering : public rt::Object {
 public:
  using Success = std::function<void(const rt::Ref<Made>&)>;
  Rendering(const rt::Value& description, Success success, PopupManager::Failure failure)
      : _made(rt::make<Made>(description, UiKit::instance().engine)),
        _success(std::move(success)),
        _failure(std::move(failure)) {}

  void begin(int timeout) {
    // The lambdas copy this reference, which keeps the object alive after start() has let go of
    // its own.
    const rt::Ref<Rendering> self(this);
    _made->on(PopupEvent::FINISHED, *this, [self](rt::Event&) { self->end(true); });
    _made->on(PopupEvent::ERROR, *this, [self](rt::Event&) { self->end(false); });
    // The timer counts in seconds: the default 2000 becomes 2.0.
    UiKit::instance().engine.timers.after(timeout / 1000.0, *this, [self] { self->end(false); });
    try {
      // The listeners stand before this call, so an outcome that comes within it is heard too.
      _made->init();
    } catch (const std::exception& error) {
      rt::logWarning("a described popup can't be built: ", error.what());
      end(false);
    }
  }

 private:
  void end(bool isFinished) {
    // If init() reports an outcome and then throws, the second call stops here.
    if (std::exchange(_hasEnded, true)) return;
    // dispose() may drop the listeners that hold this object, yet the callbacks are still read
    // below.
    const rt::Ref<Rendering> keep(this);
    const rt::Ref<Made> made = std::exchange(_made, nullptr);
    dispose();
    if (isFinished) return _success(made);
    // Not within its own call.
    UiKit::instance().engine.timers.after(0, *made, [made] { made->dispose(); });
    _failure();
  }

  rt::Ref<Made> _made;
  const Success _success;
  const PopupManager::Failure _failure;
  bool _hasEnded = false;
};

template <class Made>
void start(const char* name, const rt::Value& description, const typename Rendering<Made>::Success& success,
           const PopupManager::Failure& failure, int timeout) {
  if (!success || !failure)
    throw std::invalid_argument(rt::join("Both callbacks must be specified for PopupManager.", name, "()"));
  rt::make<Rendering<Made>>(description, success, failure)->begin(timeout);
}

}  // namespace

void PopupManager::render(const rt::Value& description,
                          const std::function<void(const rt::Ref<Popup>&)>& success, const Failure& failure,
                          int timeout) {
  start<Popup>("render", description, success, failure, timeout);
}

void PopupManager::renderCarousel(const rt::Value& description,
                                  const std::function<void(const rt::Ref<Carousel>&)>& success,
                                  const Failure& failure, int timeout) {
  start<Carousel>("renderCarousel", description, success, failure, timeout);
}

}  // namespace match::popup
