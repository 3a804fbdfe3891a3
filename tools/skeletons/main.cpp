// Turns the figures of content/skeletons into the two files that the game reads of each: how it moves, and
// where its parts lie on their sheet.

#include <cstdio>

#include "common/Bench.h"
#include "configs/text/ConfigText.h"
#include "runtime/core/Json.h"

namespace fs = workshop::fs;

namespace {

// One figure with the text that it was read from, to say where something is wrong.
class Figure {
 public:
  explicit Figure(const fs::path& file)
      : _file(file), _text(workshop::readFile(file)), _data(configs::readConfig(file, _text)) {}

  rt::Value pictures() const { return _data["pictures"]; }
  rt::Value armatures() const {
    rt::Value result = rt::Value::object();
    for (const auto& [name, armature] : _data["armatures"].members()) result.set(name, finished(armature));
    return result;
  }

 private:
  // The line number is that of the first place in the text where the name stands in quotes. The
  // name goes last in the message, so `what` has to end with a space.
  [[noreturn]] void fail(const std::string& name, const std::string& what) const {
    throw workshop::Fault(_file, workshop::lineAt(_text, _text.find('"' + name + '"')), what + name);
  }

  // What stands in `own` goes before what stands in `other`, member by member.
  static rt::Value merged(const rt::Value& other, const rt::Value& own) {
    // Only two objects are joined; a list, number or text in `own` replaces the other whole. {"a":
    // 1, "b": {"x": 1, "y": 2}} under the own {"b": {"y": 3}} gives {"a": 1, "b": {"x": 1, "y":
    // 3}}.
    if (!other.isObject() || !own.isObject()) return own;
    rt::Value result = rt::Value::object();
    for (const auto& [key, value] : other.members()) result.set(key, value);
    for (const auto& [key, value] : own.members()) result.set(key, merged(other[key], value));
    return result;
  }

  // Animations are finished one after another, and "like" is looked up among the finished ones. So
  // likeness goes on down a chain: if run is like walk and sprint is like run, sprint also has
  // what run took from walk.
  rt::Value finished(const rt::Value& armature) const {
    rt::Value animations = rt::Value::object();
    for (const auto& [name, animation] : armature["animations"].members()) {
      const std::string& like = animation["like"].text();
      // Only those above it, so that nothing is like itself.
      if (!like.empty() && !animations.has(like)) fail(like, "above it there is no animation ");
      animations.set(name, merged(animations[like], animation));
    }
    // The finished animations are laid over the raw ones, and everything else of the armature
    // stays. The check comes after this, so that it also sees bones, slots and pictures that an
    // animation took from another.
    rt::Value result = merged(armature, rt::Value::object({{"animations", animations}}));
    check(result);
    return result;
  }

  void check(const rt::Value& armature) const {
    const rt::Value& bones = armature["bones"];
    for (const auto& [name, bone] : bones.members())
      if (bone.has("on") && !bones.has(bone["on"].text())) fail(bone["on"].text(), "there is no bone ");
    rt::Value slots = rt::Value::object();
    for (const rt::Value& slot : armature["slots"].items()) {
      const std::string& picture = slot["picture"].text();
      if (!pictures().has(picture)) fail(picture, "there is no picture ");
      if (!bones.has(slot["on"].text())) fail(slot["on"].text(), "there is no bone ");
      // A slot without a name goes by its picture, and animations must then use that word for it.
      slots.set(slot["name"].text(picture), true);
    }
    for (const auto& [name, animation] : armature["animations"].members()) {
      for (const auto& [bone, motion] : animation["bones"].members())
        if (!bones.has(bone)) fail(bone, "there is no bone ");
      for (const auto& [slot, changes] : animation["slots"].members()) {
        if (!slots.has(slot)) fail(slot, "there is no slot ");
        // In each change of picture, the entry at index 1 is the picture's name.
        for (const rt::Value& change : changes["picture"].items())
          if (!pictures().has(change[1].text())) fail(change[1].text(), "there is no picture ");
      }
    }
  }

  // Members are set up in this order, and _data is read from _text, so _text must stay above it.
  const fs::path _file;
  const std::string _text;
  const rt::Value _data;
};

}  // namespace

int main(int count, char** arguments) try {
  if (count != 3) {
    std::fprintf(stderr, "usage: skeletons content/skeletons build/content\n");
    return 2;
  }
  workshop::Bench bench("skeletons", arguments[2]);
  for (const fs::path& file : workshop::filesBelow(arguments[1], ".jsonc")) {
    const std::string name = file.stem().string();
    // The job holds its own copies of file and name, which end with this round of the loop; the
    // bench lives until main returns. The figure is read inside the job, so its faults arise there
    // and not in this loop.
    bench.add({name, {file}, "", [file, name, &bench](workshop::Outcome& outcome) {
                 const Figure figure(file);
                 const fs::path folder = bench.output() / "skeletons";
                 outcome.write(folder / (name + "_ske.json"), rt::writeJson(figure.armatures()) + "\n");
                 outcome.write(folder / (name + "_tex.json"), rt::writeJson(figure.pictures()) + "\n");
               }});
  }
  return bench.run();
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
