#include "assets/FileLoader.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <utility>

#include "runtime/core/Text.h"
#include "runtime/render/PictureHead.h"

namespace match {
namespace {

using RealTime = std::chrono::steady_clock;
constexpr auto shareOfFrame = std::chrono::milliseconds(4);

}  // namespace

void FileLoader::suitScreen(double pixelsAPoint) {
  constexpr double COARSE = 1.1;
  _halvesPictures = pixelsAPoint <= COARSE;
}

namespace {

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
  file.width = file.picture.width, file.height = file.picture.height;
  file.picture.multiply();
  if (_halvesPictures) file.picture = file.picture.halved();
  return file;
}

FileLoader::FileLoader(int threads) {
  for (int i = 0; i < threads; ++i) _threads.emplace_back([this] { work(); });
}

FileLoader::~FileLoader() {
  {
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
    job = std::move(_ready.front());
    _ready.pop_front();
  }
  job.done(job.file);
  return true;
}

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
  lock.lock();
  _inWork.erase(std::find(_inWork.begin(), _inWork.end(), job.path));
  _ready.push_back(std::move(job));
  --_underWay;
  _arrived.notify_one();
}

}  // namespace match
