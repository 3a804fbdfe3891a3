#pragma once

namespace rt {

// Pictures are large and go again; what they leave belongs to the system, not to the next small thing. Once,
// before the first of them.
void returnLargeBlocks();
// Gives back what has been freed in between as well. Takes a few milliseconds.
void returnFreeMemory();

}  // namespace rt
