#pragma once

#include <functional>
#include <vector>

#include "editor/ToolPickers.h"
#include "runtime/stage/DisplayObject.h"

namespace match {

// Shows tools by their pictures, to choose one of them.
struct ToolPalette {
  // Beside whatever has asked for it. It has gone when the tool that was tapped is told.
  static void open(const std::vector<ToolPickers::Item>& tools, rt::DisplayObject& origin,
                   std::function<void(const std::string& tool)> picked);
};

}  // namespace match
