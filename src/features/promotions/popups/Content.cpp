/*
 * Turns a downloaded file into one texture and the regions of it that are its frames; a plain
 * picture is a single frame. The downloaded bytes stay, so the texture can be decoded again after
 * it's lost or has rested.
 */
#include "features/promotions/popups/Content.h"

#include <cstdio>
#include <stdexcept>

#include "runtime/render/PictureHead.h"

namespace match::promotions {

rt::Ref<Content> Content::read(std::string_view url, std::string_view bytes) {
  int count = 1, columns = 1;
  if (isMovie(url)) {
    const size_t line = bytes.find('\n');
    const std::string head(bytes.substr(0, line));
    if (line == std::string_view::npos || std::sscanf(head.c_str(), "frames %d %d", &count, &columns) != 2 ||
        count < 1 || count > MOST_FRAMES || columns < 1 || columns > count)
      throw std::invalid_argument("is no movie");
    bytes.remove_prefix(line + 1);
  }
  // The size is read from the head first, so a picture that is too large is refused before it's
  // decoded.
  const rt::PictureHead size = rt::PictureHead::read(bytes);
  if (size.fault) throw std::invalid_argument(size.fault);
  if (std::max(size.width, size.height) > LONGEST_SIDE) throw std::invalid_argument("has too many pixels");
  std::string fault;
  const rt::Bitmap picture = rt::Bitmap::decode(bytes, &fault);
  if (picture.isEmpty()) throw std::invalid_argument(fault);
  const auto content = rt::make<Content>();
  content->_sheet = rt::Texture::fromBitmap(picture);
  // Rounded up, as the last row may be short: 10 frames, 4 in a row, need 13 / 4 = 3 rows, and the
  // tenth has i = 9, so column 1 of row 2, both from 0.
  const int rows = (count + columns - 1) / columns;
  const double width = content->_sheet->width() / columns, height = content->_sheet->height() / rows;
  for (int i = 0; i < count; ++i)
    content->_frames.push_back(
        rt::Texture::region(*content->_sheet, {i % columns * width, i / columns * height, width, height}));
  content->_bytes = std::make_shared<const std::string>(bytes);
  // The graphics card may lose it.
  content->_sheet->onRestore(
      [copy = content->_bytes](rt::Texture& lost) { lost.upload(rt::Bitmap::decode(*copy)); });
  return content;
}

void Content::rest() {
  if (!_sheet->isResting() && !_sheet->isSeenSince(rt::Texture::lastFrame()))
    _sheet->rest([copy = _bytes] { return rt::Bitmap::decode(*copy); });
}

void Content::onDispose() {
  _frames.clear();
  if (_sheet) _sheet->dispose();
}

}  // namespace match::promotions
