#pragma once

#include "runtime/motion/Tweens.h"

namespace rt {

// Tweens and calls that play as one piece: one after the other, or side by side. Each repeat begins again
// from the values that the first run found. It ends with its owner; while it plays nobody else need hold it.
//
//   Ref<Timeline> wave = plain.timeline(*this);
//   wave->tween(*arm, 0.2).by("rotation", 0.3);
//   wave->wait(1);
//   wave->tween(*arm, 0.2).to("rotation", arm->rotation());
//   wave->repeat(-1).play();
//
// What is added while it plays counts from its next start.
class Timeline : public Object {
 public:
  using Call = std::function<void()>;

  // Each of these begins when all that was added before is over.
  TweenMaker tween(Object& target, double seconds);
  Timeline& wait(double seconds);
  Timeline& call(Call call);
  // Shows or hides the target when that time has passed.
  Timeline& show(Object& target, double seconds);
  Timeline& hide(Object& target, double seconds);
  // These begin at a time of their own, beside the others.
  TweenMaker tweenAt(double start, Object& target, double seconds);
  Timeline& callAt(double time, Call call);

  // Again so many times, -1 for ever.
  Timeline& repeat(int times);
  Timeline& then(Call call);
  // Of one run.
  double duration() const;

  // From the start, unless it plays already.
  void play();
  void pause();
  void resume();
  // Leaves everything as it stands.
  void stop();
  // Gives everything the values of the end and stops there, an endless one too.
  void jumpToEnd(bool withCalls = false);
  bool isPlaying() const { return _entry != nullptr; }

 protected:
  void onDispose() override;

 private:
  friend class TweenEngine;
  friend class TweenMaker;
  friend class Tweens;
  template <class T, class... Args>
  friend auto make(Args&&... args);

  struct Item {
    double start;
    Motion* step;  // or a call
    std::shared_ptr<Call> call;
    bool over = false;
  };
  struct OwnerEnd : Tie {
    explicit OwnerEnd(Timeline& timeline) : timeline(timeline) {}
    void ownerEnded() override { timeline.dispose(); }
    Timeline& timeline;
  };

  Timeline(std::shared_ptr<TweenEngine> engine, int make, Object& owner);
  ~Timeline() override;
  void insert(Item item);
  void advance(double elapsed);
  // Plays the present run up to a time that lies `late` seconds back. False when a call has ended or
  // restarted it.
  bool runTo(double time, double late);
  void rewind();
  void finished();
  void left();

  std::shared_ptr<TweenEngine> _engine;
  int _make;
  OwnerEnd _owner;
  std::vector<Item> _items;  // by start
  double _end = 0;
  int _runs = 1;  // 0 for ever
  std::shared_ptr<Call> _then;

  Motion* _entry = nullptr;  // while it plays
  double _length = 0;
  double _round = 0;
  unsigned _plays = 0;  // grows with each start and end
  bool _quiet = false;
};

}  // namespace rt
