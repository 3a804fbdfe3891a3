#include "Atlas.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <optional>
#include <stdexcept>
#include <tuple>

namespace art {

namespace {

// What every phone of the last ten years can hold.
constexpr int largest = 2048;
// Around each picture, so that a smoothly scaled one never picks up its neighbour, at a quarter of its size
// neither.
constexpr int margin = 4;
// So much of the margin belongs to the picture where it has a clear border.
constexpr int border = 1;

// The free room of a page, kept as all largest free boxes, which may overlap.
class Room {
 public:
  Room(int width, int height) : _free{{0, 0, width, height}} {}

  std::optional<Box> take(int width, int height) {
    const Box* best = nullptr;
    int bestRest = 0;
    for (const Box& box : _free) {
      if (box.width < width || box.height < height) continue;
      const int rest = std::min(box.width - width, box.height - height);
      if (!best || rest < bestRest || (rest == bestRest && box.y < best->y)) best = &box, bestRest = rest;
    }
    if (!best) return std::nullopt;
    const Box taken{best->x, best->y, width, height};
    split(taken);
    return taken;
  }

 private:
  void split(const Box& taken) {
    std::vector<Box> rest;
    for (const Box& box : _free) {
      const int right = box.x + box.width, bottom = box.y + box.height;
      const int takenRight = taken.x + taken.width, takenBottom = taken.y + taken.height;
      if (taken.x >= right || takenRight <= box.x || taken.y >= bottom || takenBottom <= box.y) {
        rest.push_back(box);
        continue;
      }
      if (taken.x > box.x) rest.push_back({box.x, box.y, taken.x - box.x, box.height});
      if (takenRight < right) rest.push_back({takenRight, box.y, right - takenRight, box.height});
      if (taken.y > box.y) rest.push_back({box.x, box.y, box.width, taken.y - box.y});
      if (takenBottom < bottom) rest.push_back({box.x, takenBottom, box.width, bottom - takenBottom});
    }
    _free.clear();
    for (std::size_t i = 0; i < rest.size(); ++i) {
      const auto holds = [&](const Box& outer) {
        return outer.x <= rest[i].x && outer.y <= rest[i].y &&
               outer.x + outer.width >= rest[i].x + rest[i].width &&
               outer.y + outer.height >= rest[i].y + rest[i].height;
      };
      bool inside = false;
      for (std::size_t j = 0; j < rest.size() && !inside; ++j)
        inside = i != j && holds(rest[j]) &&
                 (j < i || rest[j].width != rest[i].width || rest[j].height != rest[i].height);
      if (!inside) _free.push_back(rest[i]);
    }
  }

  std::vector<Box> _free;
};

// The sides on which a picture goes on beyond its frame, as tiles, pipes and rims do: more than a faint
// shadow reaches that edge. Its neighbour joins there. On all other sides it gets a clear border, and with it
// a soft edge however it's turned.
struct Sides {
  bool left, top, right, bottom;
  auto operator<=>(const Sides&) const = default;
};

Sides joints(const Picture& picture) {
  constexpr std::uint32_t faint = 48;  // what is left of a shadow
  const Box& kept = picture.kept;
  const auto isSolid = [&](int first, int step, int length) {
    for (int i = 0; i < length; ++i)
      if (picture.pixels[std::size_t(first) + std::size_t(i) * std::size_t(step)] >> 24 > faint) return true;
    return false;
  };
  const int width = kept.width, height = kept.height;
  return {kept.x == 0 && isSolid(0, width, height), kept.y == 0 && isSolid(0, 1, width),
          kept.x + width == picture.frameWidth && isSolid(width - 1, width, height),
          kept.y + height == picture.frameHeight && isSolid((height - 1) * width, 1, width)};
}

// A side that goes on does so into the margin: tiles that stand side by side show no seam, at half their size
// neither.
void put(Page& page, const Picture& picture, const Box& at) {
  const Box& kept = picture.kept;
  const Sides goesOn = joints(picture);
  const int left = goesOn.left ? margin : 0, right = goesOn.right ? margin : 0;
  const int top = goesOn.top ? margin : 0, bottom = goesOn.bottom ? margin : 0;
  for (int y = -top; y < kept.height + bottom; ++y)
    for (int x = -left; x < kept.width + right; ++x) {
      const int fromX = std::clamp(x, 0, kept.width - 1), fromY = std::clamp(y, 0, kept.height - 1);
      page.pixels[std::size_t(at.y + y) * page.width + at.x + x] =
          picture.pixels[std::size_t(fromY) * kept.width + fromX];
    }
}

// Lays the same pictures on the smallest page that holds them. The first page of a scene is often half empty,
// and all of it would lie in the game's memory.
void tighten(Page& page) {
  std::map<std::pair<int, int>, Box> places;
  for (const auto& [picture, box] : page.regions) places[{box.x, box.y}] = box;
  std::vector<Box> boxes;
  int widest = 0, highest = 0, filled = 0;
  for (const auto& [corner, box] : places) {
    boxes.push_back({box.x, box.y, box.width + 2 * margin, box.height + 2 * margin});
    widest = std::max(widest, boxes.back().width), highest = std::max(highest, boxes.back().height);
    filled += boxes.back().width * boxes.back().height;
  }
  if (filled > page.width * page.height * .9) return;
  std::stable_sort(boxes.begin(), boxes.end(),
                   [](const Box& a, const Box& b) { return a.height > b.height; });

  constexpr int step = 32;
  const int before = page.width * page.height;
  for (int width = widest; width <= largest; width += step)
    for (int height = std::max(highest, filled / width);
         height <= largest && width * height < std::min(before, page.width * page.height); height += step) {
      Room room(width, height);
      std::map<std::pair<int, int>, Box> tried;
      for (const Box& box : boxes) {
        const std::optional<Box> place = room.take(box.width, box.height);
        if (!place) break;
        tried[{box.x, box.y}] = {place->x + margin, place->y + margin, box.width - 2 * margin,
                                 box.height - 2 * margin};
      }
      if (tried.size() < boxes.size()) continue;
      places = std::move(tried);
      page.width = width, page.height = height;
      break;
    }
  if (page.width * page.height == before) return;
  for (auto& [picture, box] : page.regions) box = places.at({box.x, box.y});
}

}  // namespace

std::string Page::xml(const std::string& image) const {
  std::string text = "<TextureAtlas imagePath=\"" + image + "\">\n";
  const auto add = [&](const char* name, int value) {
    text += ' ' + std::string(name) + "=\"" + std::to_string(value) + '"';
  };
  for (const auto& [picture, box] : regions) {
    std::string name = picture->name;
    std::transform(name.begin(), name.end(), name.begin(),
                   [](unsigned char letter) { return std::tolower(letter); });
    text += "  <SubTexture name=\"" + name + '"';
    const Sides goesOn = joints(*picture);
    const int left = goesOn.left ? 0 : border, top = goesOn.top ? 0 : border;
    const int width = left + box.width + (goesOn.right ? 0 : border),
              height = top + box.height + (goesOn.bottom ? 0 : border);
    add("x", box.x - left), add("y", box.y - top), add("width", width), add("height", height);
    const int x = picture->kept.x - left, y = picture->kept.y - top;
    if (x != 0 || y != 0 || width != picture->frameWidth || height != picture->frameHeight) {
      add("frameX", -x), add("frameY", -y);
      add("frameWidth", picture->frameWidth), add("frameHeight", picture->frameHeight);
    }
    if (!goesOn.left && !goesOn.top && !goesOn.right && !goesOn.bottom) text += " clearRim=\"true\"";
    text += "/>\n";
  }
  return text + "</TextureAtlas>\n";
}

std::vector<Page> layOut(const std::vector<const Picture*>& pictures) {
  // Tall ones first, but only within a stretch of the list, so that what belongs together stays together.
  std::vector<std::size_t> order(pictures.size());
  for (std::size_t i = 0; i < order.size(); ++i) order[i] = i;
  constexpr std::size_t stretch = 150;
  for (std::size_t from = 0; from < order.size(); from += stretch)
    std::stable_sort(
        order.begin() + std::ptrdiff_t(from),
        order.begin() + std::ptrdiff_t(std::min(from + stretch, order.size())),
        [&](std::size_t a, std::size_t b) { return pictures[a]->kept.height > pictures[b]->kept.height; });

  std::vector<Page> pages;
  std::vector<Room> rooms;
  std::map<std::tuple<int, Sides, std::vector<std::uint32_t>>, std::pair<std::size_t, Box>> twins;
  for (const std::size_t index : order) {
    const Picture& picture = *pictures[index];
    const auto twin = twins.find({picture.kept.width, joints(picture), picture.pixels});
    if (twin != twins.end()) {
      pages[twin->second.first].regions.emplace_back(&picture, twin->second.second);
      continue;
    }
    const int width = picture.kept.width + 2 * margin, height = picture.kept.height + 2 * margin;
    std::optional<Box> place;
    std::size_t page = 0;
    for (; page < rooms.size() && !place; ++page) place = rooms[page].take(width, height);
    if (place) {
      --page;
    } else {
      // A picture larger than a page gets one of its own size.
      rooms.emplace_back(std::max(largest, width), std::max(largest, height));
      pages.emplace_back();
      place = rooms.back().take(width, height);
    }
    pages[page].width = std::max(pages[page].width, place->x + width);
    pages[page].height = std::max(pages[page].height, place->y + height);
    const Box box{place->x + margin, place->y + margin, picture.kept.width, picture.kept.height};
    pages[page].regions.emplace_back(&picture, box);
    twins.emplace(std::tuple(picture.kept.width, joints(picture), picture.pixels), std::pair(page, box));
  }

  for (Page& page : pages) {
    tighten(page);
    page.pixels.resize(std::size_t(page.width) * page.height);
    for (const auto& [picture, box] : page.regions) put(page, *picture, box);
    std::sort(page.regions.begin(), page.regions.end(),
              [](const auto& a, const auto& b) { return a.first->name < b.first->name; });
  }
  return pages;
}

}  // namespace art
