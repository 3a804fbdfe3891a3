/*
 * Reads a figure from its data and answers what a track or place amounts to at a given time. Names
 * in the data become indices, with -1 for not found, so the order in `from` matters: slots look up
 * bones, and animations look up both. Motions of unknown bones or slots are left out, while a slot
 * without a known bone stays with -1. `readTrack` sorts the keys, which `Track::at` relies on for
 * its search.
 */
#include "runtime/effects/Skeleton.h"

#include <algorithm>
#include <numbers>

namespace rt {
namespace {

// The first of that name counts.
template <class T>
int indexOf(const std::vector<T>& list, std::string_view name) {
  auto found = std::find_if(list.begin(), list.end(), [&](const T& each) { return each.name == name; });
  return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

Skeleton::Place readPlace(const Value& data) {
  // "scale" stands in for whichever axis isn't given: scale 2 with scaleX 3 makes 3 by 2.
  double scale = data["scale"].number(1);
  return {data["x"].number(), data["y"].number(), data["turn"].number() * degree,
          data["scaleX"].number(scale), data["scaleY"].number(scale)};
}

// [[time, value], [time, value, "ease"], …], or one value for all the time.
Skeleton::Track readTrack(const Value& data, double unit = 1) {
  Skeleton::Track track;
  // A single key is enough for a constant, as a track holds its value before the first key and
  // after the last.
  if (data.isNumber()) track.keys.push_back({0, data.number() * unit, {}, false});
  for (const Value& key : data.items()) {
    const std::string& ease = key[2].text();
    track.keys.push_back({key[0].number(), key[1].number() * unit, findEase(ease), ease == "jump"});
  }
  // Stable, so keys of the same time stay in the file's order and the last of them holds from that
  // moment on.
  std::stable_sort(track.keys.begin(), track.keys.end(),
                   [](const auto& a, const auto& b) { return a.time < b.time; });
  return track;
}

// Parents come first, wherever the file has them. A bone whose parent is missing, or hangs on it, is left
// out.
std::vector<Skeleton::Bone> readBones(const Value& data) {
  std::vector<Skeleton::Bone> bones;
  // Goes over the data until a pass adds nothing. If hand, arm and body come in that order, each
  // on the next, the first pass adds body, the second arm, the third hand, and the fourth ends it.
  // Bones that hang on each other in a ring are never added, so they can't keep the loop alive.
  for (size_t before = 0;; before = bones.size()) {
    for (const auto& [name, bone] : data.members()) {
      if (indexOf(bones, name) >= 0) continue;
      const std::string& parent = bone["on"].text();
      int index = indexOf(bones, parent);
      if (parent.empty() || index >= 0) bones.push_back({name, index, readPlace(bone)});
    }
    if (bones.size() == before) return bones;
  }
}

BlendMode readBlend(const std::string& name) {
  if (name == "add") return BlendMode::add;
  if (name == "screen") return BlendMode::screen;
  if (name == "multiply") return BlendMode::multiply;
  // Also for names it doesn't know.
  return BlendMode::inherit;
}

Skeleton::Slot readSlot(const Value& data, const std::vector<Skeleton::Bone>& bones) {
  std::string picture = data["picture"].text();
  // A slot without a name is called after its picture.
  return {data["name"].text(picture), indexOf(bones, data["on"].text()), picture, readPlace(data),
          data["alpha"].number(1),    readBlend(data["blend"].text())};
}

Skeleton::Animation readAnimation(const std::string& name, const Value& data, const Skeleton& skeleton) {
  Skeleton::Animation animation{name, data["length"].number(), data["count"].integer(1)};
  for (const auto& [bone, moves] : data["bones"].members()) {
    int index = indexOf(skeleton.bones, bone);
    if (index < 0) continue;
    // Serves both axes, unless one has a track of its own. A track without keys later yields the
    // caller's `otherwise`.
    Skeleton::Track both = readTrack(moves["scale"]);
    animation.bones.push_back({index, readTrack(moves["x"]), readTrack(moves["y"]),
                               readTrack(moves["turn"], degree),
                               moves.has("scaleX") ? readTrack(moves["scaleX"]) : both,
                               moves.has("scaleY") ? readTrack(moves["scaleY"]) : both});
  }
  for (const auto& [slot, changes] : data["slots"].members()) {
    int index = indexOf(skeleton.slots, slot);
    if (index < 0) continue;
    Skeleton::SlotMotion motion{index, readTrack(changes["alpha"]), {}};
    for (const Value& change : changes["picture"].items()) {
      motion.pictures.push_back({change[0].number(), change[1].text()});
    }
    animation.slots.push_back(std::move(motion));
  }
  for (const Value& cue : data["cues"].items()) animation.cues.push_back({cue[0].number(), cue[1].text()});
  // Cues of the same time keep the file's order.
  std::stable_sort(animation.cues.begin(), animation.cues.end(),
                   [](const auto& a, const auto& b) { return a.time < b.time; });
  return animation;
}

}  // namespace

double Skeleton::Track::at(double time, double otherwise) const {
  if (keys.empty()) return otherwise;
  // The first key later than `time`; a key exactly at `time` has thus been reached.
  auto next = std::upper_bound(keys.begin(), keys.end(), time,
                               [](double at, const Key& key) { return at < key.time; });
  if (next == keys.begin()) return next->value;
  const Key& from = *(next - 1);
  // A jumping key has no way towards it: the old value holds until its time comes.
  if (next == keys.end() || next->jumps) return from.value;
  // The span can't be zero, as `from` is at or before `time` and `next` is after it. With 10 at 0
  // and 20 at 2 seconds, 0.5 gives a share of 0.25 and a value of 12.5.
  double span = next->time - from.time, share = (time - from.time) / span;
  // The ease gets the time passed, start 0, change 1 and the whole span, and so returns a share as
  // well.
  if (next->ease) share = next->ease(time - from.time, 0, 1, span);
  return from.value + (next->value - from.value) * share;
}

Matrix Skeleton::Place::matrix() const {
  double cosine = std::cos(turn), sine = std::sin(turn);
  // Scales first, then turns, then moves. With a quarter turn and scaleX 2, the point (1, 0) lands
  // 2 from the place along y.
  return {cosine * scaleX, sine * scaleX, -sine * scaleY, cosine * scaleY, x, y};
}

// The pointer leads into this skeleton's own list and mustn't outlive it; null for an unknown
// name.
const Skeleton::Animation* Skeleton::animation(std::string_view name) const {
  int index = indexOf(animations, name);
  return index < 0 ? nullptr : &animations[static_cast<size_t>(index)];
}

std::shared_ptr<const Skeleton> Skeleton::from(const Value& data) {
  auto skeleton = std::make_shared<Skeleton>();
  skeleton->bones = readBones(data["bones"]);
  for (const Value& slot : data["slots"].items()) skeleton->slots.push_back(readSlot(slot, skeleton->bones));
  for (const auto& [name, animation] : data["animations"].members()) {
    skeleton->animations.push_back(readAnimation(name, animation, *skeleton));
  }
  return skeleton;
}

}  // namespace rt
