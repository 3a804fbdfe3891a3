#pragma once

#include <deque>
#include <map>

#include "runtime/effects/Skeleton.h"
#include "runtime/motion/FrameClock.h"
#include "runtime/stage/DisplayObject.h"

namespace rt {

// A figure on the stage. It moves only while it is on a frame clock. It sends "soundEvent" with a cue's name
// when the animation reaches that cue, and "complete" after the last play.
//
// Rules of the game wait for these. So an animation that nobody has drawn still takes its time and ends: a
// second, or what `standIn` says.
class Armature : public DisplayObject, public Animated {
 public:
  using Pictures = std::map<std::string, Ref<Texture>, std::less<>>;

  // Either may be missing: it then shows nothing.
  Armature(std::shared_ptr<const Skeleton> skeleton, std::shared_ptr<const Pictures> pictures);
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  // `count` -1 plays as often as the animation itself says, 0 for ever. It plays `duration` seconds from
  // `from` on, below 0 up to its end; 0 holds the pose that it has at `from`.
  void play(std::string_view animation, int count = -1, double from = 0, double duration = -1);
  void stop();
  bool isPlaying() const { return _animation != nullptr; }
  bool has(std::string_view animation) const { return _skeleton && _skeleton->animation(animation); }
  // What an animation that is missing in the data does in its place.
  void standIn(std::string_view animation, double seconds, std::vector<Skeleton::Cue> cues = {});

  void advance(double seconds) override;

  using DisplayObject::bounds;
  Rect bounds(const DisplayObject* space) const override;
  void draw(Painter& painter) override;

 private:
  struct Picture {
    const Texture* texture = nullptr;
    Matrix matrix;
    double alpha = 1;
  };

  const Skeleton::Animation& find(std::string_view name);
  void pose(const Skeleton::Animation* animation, double time);
  const Texture* picture(std::string_view name) const;
  // False when a listener has changed what plays.
  bool sendCues(double time);
  void rewind();

  std::shared_ptr<const Skeleton> _skeleton;
  std::shared_ptr<const Pictures> _pictures;
  std::deque<Skeleton::Animation> _standIns;  // which stay where they are
  std::vector<Skeleton::Place> _places;       // by bone, as is the next
  std::vector<Matrix> _bones;
  std::vector<Picture> _shown;  // by slot

  const Skeleton::Animation* _animation = nullptr;
  double _from = 0, _to = 0, _time = 0;
  size_t _cue = 0;        // the next one to send
  int _playsLeft = 0;     // below 0 for ever
  unsigned _changes = 0;  // of what plays
};

}  // namespace rt
