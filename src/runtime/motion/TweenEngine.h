#pragma once

#include <cmath>
#include <limits>
#include <memory>

#include "runtime/core/Class.h"
#include "runtime/motion/Path.h"
#include "runtime/motion/Timeline.h"

// The inner side of Tweens and Timeline; nobody else includes it.
namespace rt {

// Times are sums of fractions: what is due "now" may look a hair early.
inline constexpr double hair = 1e-9;

// One thing under way: a tween, a delayed call, a playing timeline; or a step, whose timeline tells it the
// time. They are used again and keep their room for tracks, so that a busy game allocates nothing.
struct Motion {
  using Call = std::function<void()>;

  struct Accessors {
    TweenMaker::Getter get;
    TweenMaker::Setter set;
  };
  enum class Role : uint8_t { straight, pathX, pathY, last };
  struct Track {
    uintptr_t key;  // which property
    double (*get)(const Object&);
    void (*set)(Object&, double);
    std::unique_ptr<Accessors> own;
    double start = 0, end = 0;
    Role role = Role::straight;
    bool taken = false;  // by another tween

    double read(const Object& target) const { return own ? own->get() : get(target); }
    void write(Object& target, double value) const {
      if (own)
        own->set(value);
      else
        set(target, value);
    }
  };
  // What few have.
  struct Extras {
    Call start, update;
    EaseFunction ease;
    std::string name;
    std::vector<Point> points;
    bool bent = false;
    Path path;
  };
  struct End : Tie {
    explicit End(Motion& motion) : motion(motion) {}
    void ownerEnded() override;
    Motion& motion;
  };

  // The part of the way that is done now.
  double ratio() const;
  bool isMoving() const { return begun && !over && !dead; }
  double length() const;
  Extras& extra();
  void clear();

  TweenEngine* engine = nullptr;
  uint64_t serial = 0;
  int make = 0;

  double elapsed = 0;  // since it was made
  double delay = 0, seconds = 0, wait = 0;
  int runs = 1;      // 0 for ever
  double total = 0;  // when it is over
  double late = 0;   // how long it is over

  Ease ease = Ease::linear;
  bool dead = false;
  bool step = false;  // of a timeline
  bool paused = false;
  bool backward = false;
  bool yoyo = false;
  bool keeps = false;  // stays after its end
  bool besideOthers = false;
  bool again = false;     // a call that comes again and again
  bool begun = false;     // to move
  bool recorded = false;  // has read its start values for good
  bool due = false;       // in this update
  bool settled = false;   // has its last values
  bool over = false;

  Object* target = nullptr;
  Motion* next = nullptr;  // with a target in the same slot
  End targetEnd{*this}, ownerEnd{*this};
  std::vector<Track> tracks;
  std::unique_ptr<Extras> extras;
  Call done;
  Ref<Timeline> timeline;
};

// Runs what two makes of Tweens have under way.
class TweenEngine {
 public:
  explicit TweenEngine(Ease usualEase) : _usualEase(usualEase), _slots(64) {}
  ~TweenEngine();

  Motion& create(int make);
  void aim(Motion& motion, Object& target);
  // Ready: from now on it counts.
  void start(Motion& motion);
  void update(double seconds);
  void advance(int make, double seconds);

  // Reads the start values and takes properties over.
  void begin(Motion& motion);
  void apply(Motion& motion);
  void kill(Motion& motion);
  // For a step that its timeline needs no more.
  void retire(Motion& motion);
  // Frees what has ended.
  void sweep();
  // Calls with time to hand on.
  void call(const Motion::Call& call, double late);

  void pause(int make) { ++_pauses[make]; }
  void resume(int make) { _pauses[make] = std::max(_pauses[make] - 1, 0); }
  bool isPaused(int make) const { return _pauses[make] > 0; }
  void killAll(int make);
  void killTweensOf(const Object& target);
  void killOwnedBy(const Object& owner);
  void killNamed(std::string_view name);
  bool isTweening(const Object& target) const;

 private:
  struct Turn;

  bool goesOn(const Motion& motion) const {
    return !motion.dead && !motion.over && !motion.paused && _pauses[motion.make] == 0 &&
           motion.make != _standing;
  }
  void passTime(size_t from, size_t to, double seconds, bool later);
  void move(size_t from, size_t to);
  void complete();
  void finish(Motion& motion);
  void takeOver(Motion& motion);

  Motion*& slot(const Object* target) { return _slots[slotIndex(target)]; }
  size_t slotIndex(const Object* target) const;
  void link(Motion& motion);
  void unlink(Motion& motion);

  friend struct Motion::End;

  Ease _usualEase;
  std::vector<std::unique_ptr<Motion>> _all;
  std::vector<Motion*> _free, _retired;
  std::vector<Motion*> _running;  // in the order in which they were made
  std::vector<Motion*> _beginning;
  std::vector<Motion*> _due;
  size_t _completed = 0;
  std::vector<Motion*> _slots;  // by target
  size_t _linked = 0;
  int _pauses[2] = {0, 0};
  int _standing = -1;  // the make for which no time passes in this update
  uint64_t _serial = 0;
  bool _busy = false;
  bool _deaths = false;
  double _passed = 0;
  double _late = 0;
};

}  // namespace rt
