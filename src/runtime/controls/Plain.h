#pragma once

#include <cstdint>

// How controls look that nobody has dressed: those of the developers' tools.
namespace rt::plain {

inline constexpr double fontSize = 26;
// A finger needs this much.
inline constexpr double height = 60;
inline constexpr double padding = 16;
inline constexpr double corner = 14;
inline constexpr uint32_t ink = 0x84253F, paper = 0xFFF4DF, rim = 0xB5642A, go = 0x46B03A, bright = 0xFFFFFF,
                          faint = 0xC9A98F, chosen = 0xFFD98A;

}  // namespace rt::plain
