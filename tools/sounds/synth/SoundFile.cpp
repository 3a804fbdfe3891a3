/*
 * Encodes a sound to Ogg Vorbis without touching the disk: libsndfile reads and writes through
 * callbacks that work on a byte string and a position in it. toOgg() opens this memory as a file,
 * sets the quality, writes interleaved frames and closes it before it takes the bytes. Failures to
 * open or to write in full are thrown as runtime errors.
 */
#include "sounds/synth/SoundFile.h"

#include <sndfile.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace sounds {

namespace {

struct Memory {
  std::string bytes;
  std::size_t at = 0;
};

SF_VIRTUAL_IO memoryFile() {
  SF_VIRTUAL_IO io{};
  io.get_filelen = [](void* user) {
    return static_cast<sf_count_t>(static_cast<Memory*>(user)->bytes.size());
  };
  io.tell = [](void* user) { return static_cast<sf_count_t>(static_cast<Memory*>(user)->at); };
  io.seek = [](sf_count_t offset, int from, void* user) {
    auto* memory = static_cast<Memory*>(user);
    const auto base = from == SEEK_SET ? 0 : from == SEEK_CUR ? memory->at : memory->bytes.size();
    memory->at = static_cast<std::size_t>(static_cast<sf_count_t>(base) + offset);
    return static_cast<sf_count_t>(memory->at);
  };
  io.read = [](void* to, sf_count_t count, void* user) {
    auto* memory = static_cast<Memory*>(user);
    // A position past the end leaves 0 bytes instead of wrapping around to a huge number.
    const std::size_t left = memory->bytes.size() - std::min(memory->at, memory->bytes.size());
    const std::size_t taken = std::min(left, static_cast<std::size_t>(count));
    std::memcpy(to, memory->bytes.data() + memory->at, taken);
    memory->at += taken;
    return static_cast<sf_count_t>(taken);
  };
  io.write = [](const void* from, sf_count_t count, void* user) {
    auto* memory = static_cast<Memory*>(user);
    const auto size = static_cast<std::size_t>(count);
    // Grows only by what reaches past the end; after a seek back, bytes already there are
    // overwritten.
    if (memory->bytes.size() < memory->at + size) memory->bytes.resize(memory->at + size);
    std::memcpy(memory->bytes.data() + memory->at, from, size);
    memory->at += size;
    return count;
  };
  return io;
}

}  // namespace

std::string toOgg(const Stereo& sound, double quality) {
  SF_INFO info{};
  info.samplerate = sampleRate;
  info.channels = sound.left == sound.right ? 1 : 2;
  info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
  Memory memory;
  SF_VIRTUAL_IO io = memoryFile();
  SNDFILE* file = sf_open_virtual(&io, SFM_WRITE, &info, &memory);
  if (!file) throw std::runtime_error(std::string("sound file: ") + sf_strerror(nullptr));
  // Must come before the first write, when the encoder is set up with it.
  sf_command(file, SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);

  // In small bites: the encoder keeps a whole write on its stack.
  constexpr std::size_t bite = 1024;
  std::vector<float> frames;
  bool whole = true;
  for (std::size_t at = 0; at < sound.size(); at += bite) {
    frames.clear();
    for (std::size_t i = at; i < std::min(at + bite, sound.size()); ++i) {
      frames.push_back(sound.left[i]);
      if (info.channels == 2) frames.push_back(sound.right[i]);
    }
    const auto count = static_cast<sf_count_t>(frames.size());
    // Counts single samples, not frames: a full stereo bite is 2048. After one short write the
    // rest is skipped.
    whole = whole && sf_write_float(file, frames.data(), count) == count;
  }
  // Closing writes out what the encoder still holds, so the bytes are complete only from here on.
  sf_close(file);
  if (!whole) throw std::runtime_error("sound file: not all of it could be written");
  return std::move(memory.bytes);
}

}  // namespace sounds
