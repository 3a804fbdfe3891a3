#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Geometry.h"
#include "runtime/core/Value.h"
#include "runtime/motion/Ease.h"
#include "runtime/render/Painter.h"

namespace rt {

// A figure of jointed parts and what it can do, as its file tells it (see README.md). Armatures share it and
// change nothing in it.
struct Skeleton {
  // A value that moves from key to key. Before the first and after the last it stays.
  struct Track {
    struct Key {
      double time, value;
      EaseFunction ease;  // on the way to this key; none is even
      bool jumps;
    };
    std::vector<Key> keys;

    double at(double time, double otherwise) const;
  };

  // How a bone stands in its parent, or a picture on its bone.
  struct Place {
    double x = 0, y = 0, turn = 0, scaleX = 1, scaleY = 1;
    Matrix matrix() const;
  };
  struct Bone {
    std::string name;
    int parent = -1;  // always before this one
    Place place;
  };
  struct Slot {
    std::string name;
    int bone = -1;
    std::string picture;
    Place place;
    double alpha = 1;
    BlendMode blend = BlendMode::inherit;
  };

  // What an animation adds to a bone: moves and turns are added to its place, scales multiplied.
  struct BoneMotion {
    int bone;
    Track x, y, turn, scaleX, scaleY;
  };
  struct SlotMotion {
    int slot;
    Track alpha;
    struct Change {
      double time;
      std::string picture;
    };
    std::vector<Change> pictures;
  };
  struct Cue {
    double time;
    std::string name;
  };
  struct Animation {
    std::string name;
    double length = 0;
    int count = 1;  // 0 for ever
    std::vector<BoneMotion> bones;
    std::vector<SlotMotion> slots;
    std::vector<Cue> cues;  // by time
  };

  std::vector<Bone> bones;
  std::vector<Slot> slots;  // from back to front
  std::vector<Animation> animations;

  const Animation* animation(std::string_view name) const;
  // Takes whatever makes sense and leaves out the rest.
  static std::shared_ptr<const Skeleton> from(const Value& data);
};

}  // namespace rt
