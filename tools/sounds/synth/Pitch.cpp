/*
 * Turns note names into hertz by counting semitones from A4: "Bb2" is 11 - 1 - 9 + 12 * (2 - 4) =
 * -23, so about 116.5.
 */
#include "sounds/synth/Pitch.h"

#include <cmath>

namespace sounds {

float pitch(const std::string& name) {
  static const int steps[] = {9, 11, 0, 2, 4, 5, 7};  // A to G above C
  if (name.size() < 2 || name[0] < 'A' || name[0] > 'G') return 0;
  int semitone = steps[name[0] - 'A'];
  std::size_t at = 1;
  if (name[at] == '#')
    ++semitone, ++at;
  else if (name[at] == 'b')
    --semitone, ++at;
  if (at + 1 != name.size() || name[at] < '0' || name[at] > '9') return 0;
  return 440 * std::exp2(static_cast<float>(semitone - 9 + 12 * (name[at] - '4')) / 12);
}

}  // namespace sounds
