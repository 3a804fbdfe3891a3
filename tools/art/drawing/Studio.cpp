/*
 * Draws pictures by way of a folder of kept ones, and writes finished pictures as the pages of an
 * atlas. A kept file is named after a digest of all that decides its pixels, so a changed source
 * leads to a new file and nothing has to be compared. Each request is noted, and tidying up
 * removes the files that were not requested; it must therefore wait until all drawing is done.
 */
#include "Studio.h"

#include <algorithm>

#include "common/png/Png.h"
#include "runtime/core/Parallel.h"

namespace art {

namespace {

namespace fs = workshop::fs;

// Raise when the same source gives other pixels than before; pictures kept from earlier runs are then
// redrawn.
constexpr int drawingVersion = 1;

// "game" goes on with "game-1"; a name that ends in a page number counts on.
std::string pageName(const std::string& scene, std::size_t page) {
  if (page == 0) return scene;
  // "game-0" goes on with "game-1", not "game-0-1".
  const bool isCounted = scene.size() > 2 && scene.compare(scene.size() - 2, 2, "-0") == 0;
  return (isCounted ? scene.substr(0, scene.size() - 2) : scene) + '-' + std::to_string(page);
}

}  // namespace

Picture Studio::draw(const fs::path& source, const std::map<std::string, std::string>& values,
                     double pixelsPerUnit) {
  // The finished SVG is part of the digest, so it is put together even when the picture is already
  // kept; only the rendering is saved.
  const std::string svg = art::draw(_library, source, values);
  const fs::path kept =
      _kept / workshop::Digest().add(drawingVersion).add(std::to_string(pixelsPerUnit)).add(svg).hex();
  {
    // The lock covers the set alone, so that threads can draw side by side.
    std::lock_guard lock(_mutex);
    _asked.insert(kept);
  }
  if (fs::exists(kept)) return unpack(workshop::readFile(kept));
  Picture picture = render(svg, pixelsPerUnit);
  workshop::writeFile(kept, pack(picture));
  return picture;
}

void Studio::tidy() {
  for (const fs::path& file : workshop::filesBelow(_kept))
    if (!_asked.count(file)) fs::remove(file);
}

void writeAtlas(const std::string& name, const std::vector<const Picture*>& pictures, const fs::path& folder,
                workshop::Outcome& outcome) {
  const std::vector<Page> pages = layOut(pictures);
  rt::parallel(pages.size(), [&](std::size_t index) {
    const Page& page = pages[index];
    const std::string file = pageName(name, index);
    // One pixel that isn't fully opaque makes the whole page a PNG, since JPEG has no alpha.
    const bool isOpaque = std::all_of(page.pixels.begin(), page.pixels.end(),
                                      [](std::uint32_t pixel) { return alphaOf(pixel) == 255; });
    const std::string image = file + (isOpaque ? ".jpg" : ".png");
    outcome.write(folder / image,
                  (isOpaque ? toJpeg : workshop::toPng)(page.width, page.height, page.pixels.data()));
    // The ending differs from page to page, so the description has to be told the image's full
    // name.
    outcome.write(folder / (file + ".xml"), page.xml(image));
  });
}

}  // namespace art
