// Runs the picture tool as people do, on small folders of sources.

#include <gtest/gtest.h>
#include <png.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cstdio>
#include <regex>

#include "common/Files.h"

namespace {

namespace fs = std::filesystem;

// What one run of the tool leaves behind: its exit code, and what it said on both output streams.
struct Result {
  int code;
  std::string text;
};

// Gives a test a folder of its own, with art for the sources and built for the results. It is
// cleared before a test as well as after, because a run that was broken off may have left files
// under the same process id, and leftovers would change what the tool finds to do.
class Art : public testing::Test {
 protected:
  void SetUp() override { fs::remove_all(_folder); }
  void TearDown() override { fs::remove_all(_folder); }

  void source(const std::string& file, const std::string& text) const {
    workshop::writeFile(_folder / "art" / file, text);
  }

  // Runs the tool through a shell and waits for its end. 2>&1 sends complaints down the same pipe,
  // as popen would otherwise read standard output only.
  Result build() const {
    const std::string command = std::string(ART_PROGRAM) + " " + (_folder / "art").string() + " " +
                                (_folder / "built").string() + " 2>&1";
    FILE* pipe = popen(command.c_str(), "r");
    std::string text;
    // A line longer than 4095 characters comes in several parts, which simply join up again.
    for (std::array<char, 4096> part; std::fgets(part.data(), part.size(), pipe);) text += part.data();
    // pclose waits for the tool and gives a wait status, from which WEXITSTATUS takes the exit
    // code. It has to come after the reading: a tool that still writes into a closed pipe would be
    // stopped.
    return {WEXITSTATUS(pclose(pipe)), text};
  }

  fs::path built(const std::string& file) const { return _folder / "built" / file; }

  // The process id keeps test programs that run side by side out of each other's folders.
  const fs::path _folder = fs::temp_directory_path() / ("velloran-art-" + std::to_string(getpid()));
};

struct Image {
  int width = 0, height = 0;
  std::vector<std::uint32_t> pixels;
};

// Reads a picture row by row into RGBA pixels, four bytes to one number, so that comparing two
// numbers compares colour and opacity at once. Throws with libpng's message if the file can't be
// read.
Image readPng(const fs::path& file) {
  png_image png = {};
  png.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_file(&png, file.c_str())) throw std::runtime_error(png.message);
  // Reading the header has filled in the file's own format. Setting another one before the finish
  // makes libpng convert, so that four bytes per pixel fit whatever the file holds.
  png.format = PNG_FORMAT_RGBA;
  Image image{int(png.width), int(png.height),
              std::vector<std::uint32_t>(std::size_t(png.width) * png.height)};
  if (!png_image_finish_read(&png, nullptr, image.pixels.data(), 0, nullptr))
    throw std::runtime_error(png.message);
  return image;
}

// A region of an atlas put back into its frame, the way the game shows it.
Image region(const fs::path& page, const std::string& name) {
  const std::string xml = workshop::readFile(fs::path(page).replace_extension(".xml"));
  std::smatch found;
  // Without an entry of this name the image is empty, 0x0, so a check of its size has to come
  // before a look at its pixels.
  if (!std::regex_search(xml, found, std::regex("<SubTexture name=\"" + name + "\"([^/]*)/>"))) return {};
  const std::string attributes = found[1];
  // An attribute that isn't there gets the other value. A region without a frame thus has one as
  // large as itself, beginning at 0,0.
  const auto number = [&](const std::string& attribute, int otherwise) {
    std::smatch value;
    return std::regex_search(attributes, value, std::regex(" " + attribute + "=\"(-?\\d+)\""))
               ? std::stoi(value[1])
               : otherwise;
  };
  const Image whole = readPng(page);
  const int x = number("x", 0), y = number("y", 0), width = number("width", 0), height = number("height", 0);
  Image image{number("frameWidth", width), number("frameHeight", height), {}};
  image.pixels.resize(std::size_t(image.width) * image.height);
  for (int row = 0; row < height; ++row)
    for (int column = 0; column < width; ++column) {
      // frameX and frameY say where the frame begins as seen from the region. With frameX -7,
      // column 0 lands in column 7 of the frame; with frameX 1 it lands at -1, outside, and has to
      // be clear.
      const int toX = column - number("frameX", 0), toY = row - number("frameY", 0);
      const std::uint32_t pixel = whole.pixels[std::size_t(y + row) * whole.width + x + column];
      if (toX >= 0 && toX < image.width && toY >= 0 && toY < image.height)
        image.pixels[std::size_t(toY) * image.width + toX] = pixel;
      else
        EXPECT_EQ(pixel, 0u) << name << " has a border that isn't clear";
    }
  return image;
}

TEST_F(Art, BrokenSourceNamesFileAndLine) {
  struct Case {
    const char* file;
    const char* text;
    int line;
  };
  const Case cases[] = {
      {"game/open.svg", "<svg viewBox='0 0 8 8'>\n<g>\n</svg>", 3},
      {"game/name.svg", "<svg viewBox='0 0 8 8'>\n\n<rect width='{wide}' height='4'/></svg>", 3},
      {"game/part.svg", "<svg viewBox='0 0 8 8'>\n<part name='nowhere'/></svg>", 2},
      {"game/paint.svg", "<svg viewBox='0 0 8 8'>\n<rect width='4' height='4'\n fill='url(#none)'/></svg>",
       2},
      {"game/empty.svg", "<svg viewBox='0 0 8 8'></svg>", 1},
      {"game/list.recipe", "# kinds\nkind_{n} whole n=1..2\nkind_{m} whole n=1..2", 3},
  };
  source("game/whole.svg", "<svg viewBox='0 0 8 8'><rect width='4' height='4'/></svg>");
  for (const Case& each : cases) {
    source(each.file, each.text);
    const Result result = build();
    EXPECT_NE(result.code, 0) << each.file;
    EXPECT_NE(result.text.find(std::string(each.file) + ":" + std::to_string(each.line) + ": "),
              std::string::npos)
        << each.file << " said " << result.text;
    // Otherwise the next build might complain about this file instead of its own.
    fs::remove(_folder / "art" / each.file);
  }
  EXPECT_EQ(build().code, 0) << "a mended folder builds again";
}

TEST_F(Art, SecondRunDoesNothingAndLaterOnesFollowTheSources) {
  source("shared/sizes.table", "size side\nsmall 4\nlarge 8");
  source("game/box.svg", "<svg viewBox='0 0 8 8'><rect width='{size.side}' height='4'/></svg>");
  source("game/boxes.recipe", "box_{size} box size=@sizes");
  source("map/hill.svg", "<svg viewBox='0 0 8 8'><circle cx='4' cy='4' r='3'/></svg>");
  ASSERT_EQ(build().code, 0);
  // The time of the file shows that the second run didn't write it again, whatever the tool says
  // about itself.
  const auto age = fs::last_write_time(built("spritesheets/game.png"));
  const Result second = build();
  EXPECT_EQ(second.code, 0);
  EXPECT_NE(second.text.find("made 0 of 2"), std::string::npos) << second.text;
  EXPECT_EQ(fs::last_write_time(built("spritesheets/game.png")), age);

  source("shared/sizes.table", "size side\nsmall 2\nlarge 8");
  fs::remove_all(_folder / "art" / "map");
  ASSERT_EQ(build().code, 0);
  const Image box = region(built("spritesheets/game.png"), "box_small");
  // A unit of the viewBox is two pixels wide, so 8 units make 16. The small box has shrunk from
  // side 4 to 2 and covers pixels 0 to 3 of the first row; pixel 4 is the first clear one.
  ASSERT_EQ(box.width, 16);
  EXPECT_NE(box.pixels[3], 0u);
  EXPECT_EQ(box.pixels[4], 0u) << "the box is as narrow as its table says now";
  EXPECT_FALSE(fs::exists(built("spritesheets/map.png"))) << "pictures without a source don't stay";
}

// The circles in middle and twin are the same in frames of different size, so each name has to
// lead back to its own frame.
TEST_F(Art, TrimmedRegionsEqualTheWholePicture) {
  // Drawn in an atlas, where they are trimmed, and as files of their own, where they aren't.
  const std::pair<const char*, const char*> pictures[] = {
      {"middle", "<svg viewBox='0 0 30 20'><circle cx='12' cy='9' r='5' fill='#f80' opacity='.5'/></svg>"},
      {"corner", "<svg viewBox='0 0 30 20'><rect x='26' y='15' width='9' height='9' fill='#08f'/></svg>"},
      {"full", "<svg viewBox='0 0 9 9'><rect width='9' height='9' fill='#0f8' opacity='.9'/></svg>"},
      {"shadow", "<svg viewBox='0 0 9 9'><rect width='9' height='9' fill='#000' opacity='.1'/></svg>"},
      {"twin", "<svg viewBox='0 0 40 40'><circle cx='22' cy='19' r='5' fill='#f80' opacity='.5'/></svg>"},
  };
  for (const auto& [name, text] : pictures) {
    source("game/" + std::string(name) + ".svg", text);
    source("loose/whole_" + std::string(name) + ".svg", text);
  }
  ASSERT_EQ(build().code, 0);
  const std::string xml = workshop::readFile(built("spritesheets/game.xml"));
  // 9 units make 18 pixels. The tag that ends right after the height shows a region without a
  // frame; the shadow has one more pixel on each side, 18 + 2 = 20, and its frame begins at 1,1.
  EXPECT_NE(xml.find("width=\"18\" height=\"18\"/>"), std::string::npos) << "a tile joins its neighbours";
  EXPECT_NE(xml.find("width=\"20\" height=\"20\" frameX=\"1\" frameY=\"1\""), std::string::npos)
      << "a shadow has a clear border\n"
      << xml;
  for (const auto& [name, text] : pictures) {
    const Image part = region(built("spritesheets/game.png"), name);
    const Image whole = readPng(built("spritesheets/whole_" + std::string(name) + ".png"));
    EXPECT_EQ(part.width, whole.width) << name;
    EXPECT_EQ(part.height, whole.height) << name;
    EXPECT_TRUE(part.pixels == whole.pixels) << name;
  }
}

}  // namespace
