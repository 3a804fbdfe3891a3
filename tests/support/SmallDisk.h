#pragma once

#include <sys/resource.h>

#include <csignal>

namespace rt {

// No file can grow beyond so many bytes while it lives, as on a disk that is all but full.
class SmallDisk {
 public:
  explicit SmallDisk(rlim_t bytes) : _handler(std::signal(SIGXFSZ, SIG_IGN)) {
    getrlimit(RLIMIT_FSIZE, &_usual);
    rlimit small{bytes, _usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
  }
  ~SmallDisk() {
    setrlimit(RLIMIT_FSIZE, &_usual);
    std::signal(SIGXFSZ, _handler);
  }

 private:
  rlimit _usual{};
  void (*_handler)(int);
};

}  // namespace rt
