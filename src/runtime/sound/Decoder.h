#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace rt {

// A whole short sound in memory.
struct Samples {
  int rate = 0;
  int channels = 0;
  std::vector<int16_t> data;
};

// Reads a sound from its file, or from memory, piece by piece. One that loops never ends: its first sample
// follows on its last without a gap.
class Decoder {
 public:
  explicit Decoder(const std::string& path);
  explicit Decoder(std::shared_ptr<const Samples> samples);
  ~Decoder();
  Decoder(const Decoder&) = delete;
  Decoder& operator=(const Decoder&) = delete;

  // All 0 when the file can't be played.
  int rate() const { return _rate; }
  int channels() const { return _channels; }
  double seconds() const { return _rate ? static_cast<double>(_frames) / _rate : 0; }

  void seek(double seconds);
  void setLoop(bool loop) { _loops = loop; }
  // Gives fewer frames than asked for only at the end.
  size_t read(int16_t* out, size_t frames);

 private:
  size_t readOn(int16_t* out, size_t frames);
  void rewind(int64_t frame);

  std::shared_ptr<const Samples> _samples;
  void* _file = nullptr;
  int _rate = 0;
  int _channels = 0;
  int64_t _frames = 0;
  int64_t _next = 0;
  bool _loops = false;
  std::vector<float> _scratch;
};

}  // namespace rt
