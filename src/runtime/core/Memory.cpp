#include "runtime/core/Memory.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdint>
#include <cstdlib>
#include <utility>

#ifdef __GLIBC__
#include <malloc.h>
#endif
#ifdef __linux__
#include <sys/mman.h>
#endif

namespace rt {
namespace {

constexpr size_t PIECE = 4096, LARGE_PIECE = 2 << 20;
// What is smaller isn't worth it.
constexpr size_t LARGE = 128 << 10;

std::atomic<bool> isRoomWanted = false;
thread_local Room* offered = nullptr;

}  // namespace

void returnLargeBlocks() {
#ifdef __GLIBC__
  mallopt(M_MMAP_THRESHOLD, LARGE);
  // What a frame takes and leaves is kept for the next one: giving it back each time costs more than drawing.
  mallopt(M_TRIM_THRESHOLD, 2 << 20);
#endif
}

void returnFreeMemory() {
#ifdef __GLIBC__
  malloc_trim(0);
#endif
}

void wishLargePieces([[maybe_unused]] void* room, [[maybe_unused]] size_t size) {
#ifdef MADV_HUGEPAGE
  if (size < LARGE) return;
  const size_t before = -reinterpret_cast<uintptr_t>(room) % PIECE;
  madvise(static_cast<char*>(room) + before, (size - before) / PIECE * PIECE, MADV_HUGEPAGE);
#endif
}

#if defined(__GLIBC__) && !defined(__SANITIZE_ADDRESS__)
namespace {

// Lies so that the system can give large pieces.
void* newRoom(size_t alignment, size_t size) {
  // The last one may be nearly full.
  if (const size_t rest = size % LARGE_PIECE; rest > LARGE_PIECE / 16 * 15) size += LARGE_PIECE - rest;
  void* const room = memalign(size < LARGE_PIECE ? alignment : std::max(alignment, LARGE_PIECE), size);
  if (room) wishLargePieces(room, size);
  return room;
}

}  // namespace

Room::Room(size_t size) : _size(size) {
  if (!isRoomWanted || size < LARGE) return;
  _memory = newRoom(PIECE, size);
  for (size_t i = 0; _memory && i < size; i += PIECE) static_cast<volatile char*>(_memory)[i] = 0;
}

void* Room::take(size_t size) {
  if (size >= LARGE) isRoomWanted = true;
  if (!offered || size > offered->_size || size < offered->_size / 2) return nullptr;
  return std::exchange(std::exchange(offered, nullptr)->_memory, nullptr);
}
#else
Room::Room(size_t) {}

void* Room::take(size_t) {
  return nullptr;
}
#endif

Room::~Room() {
  // A real card has memory of its own. Whoever asks once more gets rooms again.
  if (offered == this) offered = nullptr, isRoomWanted = false;
  std::free(_memory);
}

void Room::offer() {
  if (_memory) offered = this;
}

}  // namespace rt

#if defined(__GLIBC__) && !defined(__SANITIZE_ADDRESS__)
// By this call software takes the memory of a picture when it plays the graphics card. The library's own one
// does the same, but has no rooms.
extern "C" int posix_memalign(void** place, size_t alignment, size_t size) noexcept {
  const bool isPower = alignment != 0 && (alignment & (alignment - 1)) == 0;
  if (!isPower || alignment % sizeof(void*) != 0) return EINVAL;
  void* room = alignment <= rt::PIECE ? rt::Room::take(size) : nullptr;
  if (!room) room = size < rt::LARGE ? memalign(alignment, size) : rt::newRoom(alignment, size);
  if (!room) return ENOMEM;
  *place = room;
  return 0;
}
#endif
