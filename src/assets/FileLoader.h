#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "runtime/core/Memory.h"
#include "runtime/render/Bitmap.h"

namespace match {

struct LoadedFile {
  std::string bytes;
  // Of a picture, in place of its bytes.
  rt::Bitmap picture;
  // For the graphics card's own copy of it, where that is in the same memory.
  std::shared_ptr<rt::Room> room;
  // Of one that nobody has unpacked yet, there is no more than this: in pixels, as it was drawn.
  int width = 0, height = 0;
  // Why there is nothing; "" when all went well.
  std::string fault;
};

// Reads files and turns pictures into pixels beside the game's thread, a few at a time.
class FileLoader {
 public:
  // Pictures are drawn for the finest screens. Where nobody could see the difference they come in half the
  // size, which takes a quarter of the memory.
  static void suitScreen(double pixelsAPoint);
  static bool halvesPictures() { return _halvesPictures; }
  // At once, for what can't wait.
  static LoadedFile read(const std::string& path);
  // The same, but of pictures only their size.
  static LoadedFile readSize(const std::string& path);

  // Also where time is moved by hand and nobody would see them: for tests that are about pictures.
  static inline bool unpacksAll = false;

  using Done = std::function<void(LoadedFile&)>;

  explicit FileLoader(int threads);
  // What is under way is dropped.
  ~FileLoader();
  FileLoader(const FileLoader&) = delete;
  FileLoader& operator=(const FileLoader&) = delete;

  static bool isPicture(std::string_view name);

  // True once when pictures that came in half the size are wanted whole after all.
  bool wantsWholePictures();
  // Never calls back at once.
  void load(std::string path, Done done, bool onlySize = false);
  // As `read`, but what is under way already isn't read twice; whoever asked for it gets it too.
  LoadedFile readNow(const std::string& path);
  // Hands over what has come, but no more than fits into a frame: a large picture takes its time on the way
  // to the graphics card. At least one, if there is any.
  void update();
  // Waits for everything that is under way, and for what is asked for meanwhile.
  void finish();

 private:
  struct Job {
    std::string path;
    Done done;
    LoadedFile file;
    bool onlySize = false;
  };

  bool handOver();
  void work();
  // Reads the first that waits, while the gate is open.
  void readFirst(std::unique_lock<std::mutex>& lock);

  static inline std::atomic<bool> _halvesPictures = false;
  // Of theirs, how many lie side by side in one of the screen's.
  static inline std::atomic<double> _pixelsOfPictures = 1;

  std::mutex _gate;
  std::condition_variable _wake, _arrived;
  std::deque<Job> _waiting, _ready;
  std::vector<std::string> _inWork;
  int _underWay = 0;
  bool _hasHalved = false;
  bool _ends = false;
  std::vector<std::thread> _threads;
};

}  // namespace match
