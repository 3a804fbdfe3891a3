#pragma once

#include <cstdint>
#include <vector>

#include "Picture.h"

typedef struct _cairo cairo_t;

namespace art {

// Several pictures painted together, for people to judge.
class Canvas {
 public:
  Canvas(int width, int height);
  ~Canvas();
  Canvas(const Canvas&) = delete;
  Canvas& operator=(const Canvas&) = delete;

  // For lines and letters of one's own.
  cairo_t* pen() const { return _pen; }

  // The upper left corner of its frame lies at the pen's origin.
  void paint(const Picture& picture);
  // With its pivot, in pixels of the picture, at x, y.
  struct Place {
    double x = 0, y = 0;
    double pivotX = 0, pivotY = 0;
    double scaleX = 1, scaleY = 1;
    double angle = 0;
    double alpha = 1;
  };
  void paint(const Picture& picture, const Place& place);

  std::string png() const;

 private:
  const int _width, _height;
  cairo_t* _pen;
};

}  // namespace art
