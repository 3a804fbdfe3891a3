#pragma once

#include "runtime/core/Object.h"

namespace rt {

// Letters to write with. All lengths are shares of the text's size, so that a text keeps its proportions at
// every size and is as long on every machine.
class Font : public Object {
 public:
  // Whether there is something to see, blanks aside.
  virtual bool has(char32_t letter) const = 0;
  // From one letter's pen to the next one's.
  virtual double advance(char32_t letter) const = 0;
  // What is added between two letters, mostly below 0.
  virtual double kerning(char32_t left, char32_t right) const = 0;
  // From one line to the next, and from the top of a line, just above the capitals, to the ground on which
  // they stand.
  virtual double lineHeight() const = 0;
  virtual double baseline() const = 0;
  // How much thicker bold letters are; 0 when there are none.
  virtual double boldness() const { return 0; }
};

}  // namespace rt
