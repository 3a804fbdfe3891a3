/*
 * Jobs pass from the waiting queue through a worker thread, which reads and unpacks the file
 * without holding the gate, into the ready queue; `update` and `finish` then call back on the
 * thread that calls them. `_gate` guards both queues, `_inWork`, `_underWay` and `_ends`.
 * `_hasHalved` lies outside it, so `load` and `wantsWholePictures` belong on one thread. The
 * screen's settings are looked at when a picture is unpacked, not when it is queued, so
 * `suitScreen` comes before the loads that should follow it.
 */
#include "assets/FileLoader.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <utility>

#include "runtime/core/Parallel.h"
#include "runtime/core/Text.h"
#include "runtime/render/PictureHead.h"

namespace match {
namespace {

using RealTime = std::chrono::steady_clock;
constexpr auto shareOfFrame = std::chrono::milliseconds(4);

// Pages are in full detail where a picture is shown at its own size, and the card wants smaller copies of
// them once it's shown at half of that. They come with the page if it's one of which that is known: made in
// the frame that needs them, they'd hold it up. The more pixels of a page share one of the screen, the more
// pages there are.
constexpr struct {
  std::string_view start;
  double pixels;
} shownSmall[] = {{"common.", 0},     {"game-", 0},         {"map_elements.", 0},
                  {"particle", 0},    {"title_screen.", 0}, {"game_banner", 0},
                  {"common-1.", 1.3}, {"map_scene", 1.3},   {"", 1.9}};

bool isShownSmall(std::string_view path, double pixels) {
  if (path.find("/fonts/") != std::string_view::npos) return true;
  const std::string_view name = path.substr(path.find_last_of('/') + 1);
  // One fitting row is enough, and the last one fits every name. At 1.33 pixels "map_scene" gets
  // its copies, while a page that only the last row fits doesn't.
  return std::any_of(std::begin(shownSmall), std::end(shownSmall),
                     [&](const auto& page) { return name.starts_with(page.start) && pixels >= page.pixels; });
}

LoadedFile bytesOf(const std::string& path) {
  LoadedFile file;
  std::ifstream stream(path, std::ios::binary);
  std::error_code error;
  const auto size = std::filesystem::file_size(path, error);
  if (!error) file.bytes.resize(size);
  if (error || !stream.read(file.bytes.data(), static_cast<std::streamsize>(size))) {
    file.fault = "can't be read";
  }
  return file;
}

// As software that plays the card lays it out.
size_t sizeOnCard(const rt::Bitmap& picture) {
  const auto sizeOf = [](const rt::Bitmap& copy) {
    // Rounded up to multiples of 16 and 4: a picture of 100 by 50 counts as 112 by 52, which makes
    // 112 * 52 * 4 + 64 = 23360 bytes.
    const int width = (copy.width + 15) / 16 * 16, height = (copy.height + 3) / 4 * 4;
    return static_cast<size_t>(width) * static_cast<size_t>(height) * 4 + 64;
  };
  size_t size = sizeOf(picture);
  for (const rt::Bitmap& copy : picture.smaller) size += sizeOf(copy);
  return size;
}

}  // namespace

LoadedFile FileLoader::readSize(const std::string& path) {
  LoadedFile file = bytesOf(path);
  if (!file.fault.empty() || !isPicture(path)) return file;
  const rt::PictureHead head = rt::PictureHead::read(file.bytes);
  if (head.fault) file.fault = head.fault;
  file.bytes = {};
  file.width = static_cast<int>(head.width), file.height = static_cast<int>(head.height);
  return file;
}

LoadedFile FileLoader::read(const std::string& path) {
  LoadedFile file = bytesOf(path);
  if (!file.fault.empty() || !isPicture(path)) return file;
  file.picture = rt::Bitmap::decode(file.bytes, &file.fault);
  file.bytes = {};
  // Taken before the halving, which would change them.
  file.width = file.picture.width, file.height = file.picture.height;
  file.picture.multiply();
  if (_halvesPictures) file.picture = file.picture.halved();
  if (isShownSmall(path, _pixelsOfPictures)) file.picture.makeSmaller();
  return file;
}

void FileLoader::suitScreen(double pixelsAPoint) {
  constexpr double COARSE = 1.1, DRAWN = 2;
  _halvesPictures = pixelsAPoint <= COARSE;
  // A screen with 1.5 pixels a point gives 2 / 1.5 = 1.33. One with 1 halves the pictures and
  // gives 1 / 1 = 1, as half of the detail is gone by then.
  _pixelsOfPictures = (_halvesPictures ? DRAWN / 2 : DRAWN) / pixelsAPoint;
}

FileLoader::FileLoader(int threads) {
  for (int i = 0; i < threads; ++i) _threads.emplace_back([this] { work(); });
}

FileLoader::~FileLoader() {
  {
    // Without the gate, a thread that has just found nothing to do could miss the wake-up, and
    // `join` would wait for ever. A file that is being read is still read to its end, but no
    // callback follows.
    std::lock_guard lock(_gate);
    _ends = true;
  }
  _wake.notify_all();
  for (std::thread& thread : _threads) thread.join();
}

bool FileLoader::isPicture(std::string_view name) {
  const size_t dot = name.rfind('.');
  if (dot == std::string_view::npos) return false;
  const std::string extension = rt::lowerCase(name.substr(dot + 1));
  constexpr std::string_view pictures[] = {"png", "jpg", "jpeg", "webp", "gif"};
  return std::find(std::begin(pictures), std::end(pictures), extension) != std::end(pictures);
}

bool FileLoader::wantsWholePictures() {
  // The flag is taken only once halving is off, so asking earlier doesn't lose it.
  return !_halvesPictures && std::exchange(_hasHalved, false);
}

void FileLoader::load(std::string path, Done done, bool onlySize) {
  _hasHalved |= _halvesPictures;
  {
    std::lock_guard lock(_gate);
    _waiting.push_back({std::move(path), std::move(done), {}, onlySize});
    ++_underWay;
  }
  _wake.notify_one();
}

void FileLoader::update() {
  const auto start = RealTime::now();
  while (handOver() && RealTime::now() - start < shareOfFrame) {
  }
}

void FileLoader::finish() {
  while (true) {
    {
      std::unique_lock lock(_gate);
      _arrived.wait(lock, [this] { return !_ready.empty() || _underWay == 0; });
    }
    if (!handOver()) return;
  }
}

bool FileLoader::handOver() {
  Job job;
  {
    std::lock_guard lock(_gate);
    if (_ready.empty()) return false;
    // Moved out, and the gate opened, before the callback runs: that may call `load`, which locks
    // the same gate.
    job = std::move(_ready.front());
    _ready.pop_front();
  }
  if (job.file.room) job.file.room->offer();
  job.done(job.file);
  return true;
}

// A waiting job is moved to the front and read on this thread, one in work is waited for, and a
// ready one is copied, since it stays queued for its own callback. Only when none of these gives
// the file is it read separately.
LoadedFile FileLoader::readNow(const std::string& path) {
  const auto isIt = [&](const Job& job) { return job.path == path && !job.onlySize; };
  std::unique_lock lock(_gate);
  const auto waiting = std::find_if(_waiting.begin(), _waiting.end(), isIt);
  if (waiting != _waiting.end()) {
    std::rotate(_waiting.begin(), waiting, waiting + 1);
    readFirst(lock);
  }
  _arrived.wait(lock, [&] { return std::find(_inWork.begin(), _inWork.end(), path) == _inWork.end(); });
  const auto ready = std::find_if(_ready.begin(), _ready.end(), isIt);
  if (ready != _ready.end()) return ready->file;
  lock.unlock();
  return read(path);
}

void FileLoader::work() {
  rt::stepBack();
  std::unique_lock lock(_gate);
  while (true) {
    _wake.wait(lock, [this] { return _ends || !_waiting.empty(); });
    if (_ends) return;
    readFirst(lock);
  }
}

void FileLoader::readFirst(std::unique_lock<std::mutex>& lock) {
  Job job = std::move(_waiting.front());
  _waiting.pop_front();
  _inWork.push_back(job.path);
  lock.unlock();
  job.file = job.onlySize ? readSize(job.path) : read(job.path);
  if (!job.file.picture.isEmpty()) job.file.room = std::make_shared<rt::Room>(sizeOnCard(job.file.picture));
  lock.lock();
  _inWork.erase(std::find(_inWork.begin(), _inWork.end(), job.path));
  _ready.push_back(std::move(job));
  // Under the same lock as the push. Otherwise `finish` could see nothing ready and nothing under
  // way, and return too soon.
  --_underWay;
  _arrived.notify_one();
}

}  // namespace match
