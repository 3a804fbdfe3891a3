#pragma once

#include <cstddef>

namespace rt {

// Pictures are large and go again; what they leave belongs to the system, not to the next small thing. Once,
// before the first of them.
void returnLargeBlocks();
// Gives back what has been freed in between as well. Takes a few milliseconds.
void returnFreeMemory();
// The system hands out memory in pieces of 4 kB, and stops us at each that we touch first, which costs more
// than what we do there. A large room gets large pieces, as far as there are any.
void wishLargePieces(void* room, size_t size);

// Memory that was touched already. Where OpenGL is software, a picture takes some in the frame that gets it,
// and the system would hold that frame up. So the thread that has read the picture brings it along.
class Room {
 public:
  // So many bytes; none where nobody has ever wanted one.
  explicit Room(size_t size);
  ~Room();
  Room(const Room&) = delete;
  Room& operator=(const Room&) = delete;

  // While it lives, the first on this thread who needs about as much gets it.
  void offer();

  // For the driver.
  static void* take(size_t size);

 private:
  void* _memory = nullptr;
  size_t _size = 0;
};

}  // namespace rt
