#pragma once

#include <functional>
#include <string>

#include "runtime/stage/Stage.h"

namespace match::kvo {

// Tells what lies on the stage.
struct DisplayListUtils {
  using Visitor = std::function<void(rt::DisplayObject& object, int index, int depth)>;

  // The root and everything below it, parents first.
  static void visit(rt::DisplayObject& root, const Visitor& visitor);
  // "(10.46  20) (10.46  20) 100x 50 Image (hero)": where its origin lies on the stage and in its parent, how
  // large it is there, and what is done to it; then its class, and its text or its name.
  static std::string describe(const rt::DisplayObject& object);
  // Into the log, a line each.
  static void dumpTree(rt::DisplayObject& root);
  // The same for everything that lies at a point of the stage.
  static void pinpoint(rt::Stage& stage, rt::Point point);
};

}  // namespace match::kvo
