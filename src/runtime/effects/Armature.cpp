/*
 * Plays the animations of a skeleton and draws the pictures that hang on it. `play` sets the range
 * and the count, `advance` moves the time, sends the cues passed and starts new rounds, and `pose`
 * works out what is shown at that time; `bounds` and `draw` take the pictures from its result.
 * Listeners may call `play` or `stop` in the middle of `advance`, so both raise `_changes`, by
 * which `sendCues` notices it.
 */
#include "runtime/effects/Armature.h"

#include <algorithm>

namespace rt {
namespace {

// Played for what nobody has drawn and nobody stands in for.
constexpr double usualLength = 1;
// No round is shorter, or a long frame would never end, and none is longer, or it couldn't be told from one
// that is a little shorter.
constexpr double shortestRound = 0.001;
constexpr double longestRound = 3600;

}  // namespace

const Class& Armature::type() {
  static const Class& type = Class::define<Armature>("Armature", DisplayObject::type());
  return type;
}
RT_CLASS(Armature)

Armature::Armature(std::shared_ptr<const Skeleton> skeleton, std::shared_ptr<const Pictures> pictures)
    : _skeleton(std::move(skeleton)), _pictures(std::move(pictures)) {
  pose(nullptr, 0);
}

void Armature::standIn(std::string_view name, double seconds, std::vector<Skeleton::Cue> cues) {
  _standIns.push_front({std::string(name), seconds, 1, {}, {}, std::move(cues)});
}

const Skeleton::Animation& Armature::find(std::string_view name) {
  if (has(name)) return *_skeleton->animation(name);
  for (const Skeleton::Animation& each : _standIns) {
    if (each.name == name) return each;
  }
  standIn(name, usualLength);
  return _standIns.front();
}

void Armature::play(std::string_view name, int count, double from, double duration) {
  if (isDisposed()) return;
  const Skeleton::Animation& animation = find(name);
  ++_changes;
  const double length = std::clamp(animation.length, 0.0, longestRound);
  _from = std::clamp(from, 0.0, length);
  // With a length of 2 and `from` 0.5, a duration of 1 ends at 1.5, one of 5 at 2.
  _to = duration < 0 ? length : std::min(_from + duration, length);
  _playsLeft = count < 0 ? animation.count : count;
  // A round of no length would keep the loop in `advance` going for ever.
  if (_playsLeft != 1) _to = std::max(_to, _from + shortestRound);
  _animation = &animation;
  rewind();
  pose(_animation, _from);
  if (duration == 0) _animation = nullptr;
}

void Armature::stop() {
  ++_changes;
  _animation = nullptr;
}

void Armature::advance(double seconds) {
  if (!_animation) return;
  double time = _time + seconds;
  // A range of 0 to 1, left at 0.9 and moved by 0.3, reaches 1.2: cues up to 1 go out, then a new
  // round goes on at 0.2.
  while (time >= _to) {
    if (!sendCues(_to)) return;
    if (_playsLeft == 1) {
      pose(_animation, _to);
      // Comes before the event, so that a listener can start the next animation.
      stop();
      dispatchEventWith("complete");
      return;
    }
    if (_playsLeft > 0) --_playsLeft;
    time -= _to - _from;
    rewind();
  }
  if (!sendCues(time)) return;
  _time = time;
  pose(_animation, time);
}

bool Armature::sendCues(double time) {
  unsigned change = _changes;
  while (_cue < _animation->cues.size() && _animation->cues[_cue].time <= time) {
    dispatchEventWith("soundEvent", false, _animation->cues[_cue++].name);
    // Checked before the loop reads `_animation` again, as a listener may have cleared it.
    if (change != _changes || isDisposed()) return false;
  }
  return true;
}

// A run that begins later leaves out the cues before.
void Armature::rewind() {
  _time = _from;
  _cue = 0;
  while (_cue < _animation->cues.size() && _animation->cues[_cue].time < _from) ++_cue;
}

const Texture* Armature::picture(std::string_view name) const {
  if (!_pictures) return nullptr;
  auto found = _pictures->find(name);
  return found == _pictures->end() ? nullptr : found->second.get();
}

void Armature::pose(const Skeleton::Animation* animation, double time) {
  if (!_skeleton) return;
  _places.clear();
  for (const Skeleton::Bone& bone : _skeleton->bones) _places.push_back(bone.place);
  for (size_t i = 0; animation && i < animation->bones.size(); ++i) {
    const Skeleton::BoneMotion& motion = animation->bones[i];
    Skeleton::Place& place = _places[static_cast<size_t>(motion.bone)];
    // Motions are relative to the resting place: x 10 with a motion of 3 gives 13, and a scale of
    // 2 with one of 1.5 gives 3.
    place.x += motion.x.at(time, 0);
    place.y += motion.y.at(time, 0);
    place.turn += motion.turn.at(time, 0);
    place.scaleX *= motion.scaleX.at(time, 1);
    place.scaleY *= motion.scaleY.at(time, 1);
  }
  _bones.clear();
  for (size_t i = 0; i < _places.size(); ++i) {
    int parent = _skeleton->bones[i].parent;
    Matrix own = _places[i].matrix();
    // A parent must stand before its children in the skeleton, since its matrix is read here.
    _bones.push_back(parent < 0 ? own : _bones[static_cast<size_t>(parent)] * own);
  }

  _shown.clear();
  for (const Skeleton::Slot& slot : _skeleton->slots) {
    Matrix own = slot.place.matrix();
    _shown.push_back({picture(slot.picture),
                      slot.bone < 0 ? own : _bones[static_cast<size_t>(slot.bone)] * own, slot.alpha});
  }
  for (size_t i = 0; animation && i < animation->slots.size(); ++i) {
    const Skeleton::SlotMotion& motion = animation->slots[i];
    Picture& shown = _shown[static_cast<size_t>(motion.slot)];
    shown.alpha = motion.alpha.at(time, shown.alpha);
    for (const auto& change : motion.pictures) {
      // Of the changes not later than `time`, the last in the list wins; before the first, the
      // slot's own picture stays.
      if (change.time <= time) shown.texture = picture(change.picture);
    }
  }
}

Rect Armature::bounds(const DisplayObject* space) const {
  Matrix here = matrixTo(space);
  Rect all;
  for (const Picture& shown : _shown) {
    if (!shown.texture || shown.alpha <= 0) continue;
    double width = shown.texture->width(), height = shown.texture->height();
    all = all.joined((here * shown.matrix).bounds({-width / 2, -height / 2, width, height}));
  }
  if (all.isEmpty()) {
    // With nothing to show, the bounds shrink to the figure's own origin.
    Point place = here.apply({});
    all = {place.x, place.y, 0, 0};
  }
  return clipped(all, space);
}

void Armature::draw(Painter& painter) {
  for (size_t i = 0; i < _shown.size(); ++i) {
    const Picture& shown = _shown[i];
    if (!shown.texture || shown.texture->isDisposed() || shown.alpha <= 0) continue;
    const Rect& pixels = shown.texture->trimmed();
    // Trimmed edges still count for the centre: a width of 100 with pixels from 20 to 80 goes from
    // -30 to 30.
    double left = pixels.x - shown.texture->width() / 2, top = pixels.y - shown.texture->height() / 2;
    const Point* onPage = shown.texture->corners();
    Vertex corners[4];
    for (int corner = 0; corner < 4; ++corner) {
      corners[corner] = {static_cast<float>(left + (corner % 2 ? pixels.width : 0)),
                         static_cast<float>(top + (corner / 2 ? pixels.height : 0)),
                         static_cast<float>(onPage[corner].x), static_cast<float>(onPage[corner].y)};
    }
    // `pose` fills `_shown` slot by slot, so the index fits both lists.
    painter.push(shown.matrix, shown.alpha, _skeleton->slots[i].blend);
    painter.quad(shown.texture, corners);
    painter.pop();
  }
}

}  // namespace rt
