#include "runtime/core/Memory.h"

#include <cstdlib>

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace rt {

void returnLargeBlocks() {
#ifdef __GLIBC__
  mallopt(M_MMAP_THRESHOLD, 128 << 10);
  // What a frame takes and leaves is kept for the next one: giving it back each time costs more than drawing.
  mallopt(M_TRIM_THRESHOLD, 2 << 20);
#endif
}

void returnFreeMemory() {
#ifdef __GLIBC__
  malloc_trim(0);
#endif
}

}  // namespace rt
