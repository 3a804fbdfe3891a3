/*
 * Turns the "tweenData" of layout nodes into running tweens and can undo them. start() first ends
 * what already moves the chosen objects, then play() makes a tween for each motion that has a
 * time. Before it changes anything, play() notes the values that it will touch and keeps them with
 * the tween in `_playing`. stop() goes through stopAll(), which kills the tween and puts these
 * values back. That list is the only memory of how things were, so a record may not be dropped
 * without restoring while its object lives.
 */
#include "ui/builder/DefaultTweenBuilder.h"

#include <algorithm>
#include <map>

#include "ui/builder/UIBuilder.h"

namespace match {
namespace {

// These stand in "properties" among the target values but steer the tween itself, so play() never
// takes them for properties of the object.
constexpr std::string_view OPTIONS[] = {"transition", "delay", "repeatCount", "reverse", "repeatDelay"};

bool isOption(std::string_view name) {
  return std::find(std::begin(OPTIONS), std::end(OPTIONS), name) != std::end(OPTIONS);
}

// None unless the property can be both read and written as a number; play() skips the others
// silently.
const rt::Class::Property* numberOf(const rt::DisplayObject& object, std::string_view name) {
  const rt::Class::Property* property = object.classInfo().property(name);
  return property && property->number && property->setNumber ? property : nullptr;
}

bool isWithin(rt::DisplayObject& root, const rt::DisplayObject& object) {
  const auto* container = dynamic_cast<rt::Container*>(&root);
  return &root == &object || (container && container->contains(object));
}

}  // namespace

void DefaultTweenBuilder::start(rt::DisplayObject& root, const LayoutNodes& nodes, const Names& names) {
  // Has to come before play() notes any values, or a restart would take a half-way position for
  // the original one.
  stop(root, names);
  std::vector<rt::DisplayObject*> objects;
  for (const std::string& name : names) {
    if (rt::DisplayObject* found = UIBuilder::find(root, name)) objects.push_back(found);
  }
  if (names.empty()) {
    for (const LayoutNodes::Entry& entry : nodes.entries) {
      if (entry.node.has("tweenData")) objects.push_back(entry.object.get());
    }
  }
  // Some may lie outside the root.
  stopAll([&](const rt::DisplayObject& object) {
    return std::find(objects.begin(), objects.end(), &object) != objects.end();
  });
  for (rt::DisplayObject* object : objects) {
    const rt::Value& motions = nodes.nodeOf(*object)["tweenData"];
    // A node may carry one motion as an object or several in a list.
    if (motions.isObject()) play(*object, motions);
    for (const rt::Value& motion : motions.items()) play(*object, motion);
  }
}

void DefaultTweenBuilder::stop(rt::DisplayObject& root, const Names& names) {
  if (names.empty()) return stopAll([&](const rt::DisplayObject& object) { return isWithin(root, object); });
  for (const std::string& name : names) {
    // A path that leads nowhere gives null, which equals no object, so nothing stops for it.
    const rt::DisplayObject* wanted = UIBuilder::find(root, name);
    stopAll([&](const rt::DisplayObject& object) { return &object == wanted; });
  }
}

// From the last to the first, so that the oldest values win.
template <class Test>
void DefaultTweenBuilder::stopAll(const Test& isMeant) {
  // Say x is 10 and two motions each start it elsewhere: the first notes 10 and sets 0, the second
  // notes 0. Undone backwards, x becomes 0 and then 10. Going down also keeps the index right
  // after an erase.
  for (size_t i = _playing.size(); i-- > 0;) {
    rt::DisplayObject* object = _playing[i].object.get();
    // Records of objects that are gone pass this line whatever the test says, so each call clears
    // them out too.
    if (object && !isMeant(*object)) continue;
    Playing ended = std::move(_playing[i]);
    _playing.erase(_playing.begin() + static_cast<std::ptrdiff_t>(i));
    if (!object) continue;
    // Killed before the values go back, so that the tween can't write over them.
    ended.tween.kill();
    for (const auto& [property, value] : ended.before) property->set(*object, value);
  }
}

void DefaultTweenBuilder::play(rt::DisplayObject& object, const rt::Value& motion) {
  if (!motion.has("time")) return;
  Playing playing{&object, {}, {}};
  std::map<std::string, double> ends;
  const auto eachNumber = [&](const char* part, auto&& call) {
    for (const auto& [name, value] : motion[part].members()) {
      const rt::Class::Property* property = isOption(name) ? nullptr : numberOf(object, name);
      if (property) call(name, *property, rt::toNumber(value));
    }
  };
  // All values are noted before the first one changes, and each property once, even if several
  // parts name it.
  for (const char* part : {"properties", "delta", "from", "fromDelta"}) {
    eachNumber(part, [&](const std::string&, const rt::Class::Property& property, double) {
      const auto isThis = [&](const auto& saved) { return saved.first == &property; };
      if (std::none_of(playing.before.begin(), playing.before.end(), isThis))
        playing.before.emplace_back(&property, property.get(object));
    });
  }
  // Whoever starts elsewhere comes back to where it was, unless it is sent to another place.
  eachNumber("from", [&](const std::string& name, const rt::Class::Property& property, double value) {
    // With x at 50, a "from" of 0 puts x at 0 and lets it run back to 50.
    ends.emplace(name, property.number(object));
    property.setNumber(object, value);
  });
  eachNumber("fromDelta", [&](const std::string& name, const rt::Class::Property& property, double value) {
    const double now = property.number(object);
    // With x at 50, a "fromDelta" of -20 starts at 30 and ends at 50. If "from" has named the
    // property already, emplace() keeps that first end.
    ends.emplace(name, now);
    property.setNumber(object, now + value);
  });
  eachNumber("properties",
             [&](const std::string& name, const rt::Class::Property&, double value) { ends[name] = value; });
  eachNumber("delta", [&](const std::string& name, const rt::Class::Property& property, double value) {
    // Counted from the value that is set by now: x at 50 with a "from" of 0 and a "delta" of 30
    // ends at 30, not 80. It also replaces an end from "properties".
    ends[name] = property.number(object) + value;
  });

  const rt::Value& options = motion["properties"];
  // 0 is for ever.
  const int runs = options.has("repeatCount") ? options["repeatCount"].integer() : 1;
  rt::TweenMaker maker = _tweens.tween(object, rt::toNumber(motion["time"]));
  // Runs become repeats after the first: 3 runs are 2 repeats, none given is 0 repeats, and 0 runs
  // give -1, which repeats without end. Being beside others lets several motions of one object go
  // on together.
  maker.besideOthers()
      .ease(options["transition"].text("linear"))
      .delay(options["delay"].number())
      .repeat(runs - 1, options["repeatDelay"].number());
  if (options["reverse"].boolean()) maker.yoyo();
  for (const auto& [name, end] : ends) maker.to(name, end);
  playing.tween = maker;
  _playing.push_back(std::move(playing));
}

}  // namespace match
