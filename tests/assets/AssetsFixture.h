/*
 * Gives the asset tests a folder of their own to fill, makers for tiny pictures and atlases, and a
 * clock that stands still until it is told to move. A test writes its files, asks the manager for
 * assets and then calls frame(), which moves the clock by a sixtieth of a second and runs the
 * timers.
 */
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "assets/AssetManager.h"
#include "support/Complaints.h"
#include "support/TestFolder.h"
#include "support/WholePictures.h"

namespace match {

inline rt::Folder shippedContent() {
  return rt::Folder(rt::Folder::findContent("", "VELLORAN_CONTENT"));
}

// An asset manager over a folder that the test fills. Time is moved by hand, so one frame loads whatever was
// asked for.
struct AssetsTest : testing::Test {
  AssetsTest() { clock.hold(); }

  void write(const std::string& file, const std::string& bytes) {
    const std::string path = folder / file;
    // An output stream doesn't make folders, so a nested name such as layouts/A.xml needs its
    // parent first.
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    std::ofstream(path, std::ios::binary) << bytes;
  }
  static std::string picture(int width = 4, int height = 4) {
    rt::Bitmap bitmap(width, height);
    std::fill(bitmap.pixels.begin(), bitmap.pixels.end(), 255);
    return bitmap.png();
  }
  static std::string atlas(const std::string& page, const std::string& region) {
    return "<TextureAtlas imagePath=\"" + page + "\"><SubTexture name=\"" + region +
           "\" x=\"0\" y=\"0\" width=\"2\" height=\"2\"/></TextureAtlas>";
  }
  void frame() {
    clock.advance(1.0 / 60);
    timers.update();
  }

  // The order matters: content takes this folder's path, timers take the clock, and assets take
  // content, timers and bus.
  rt::TestFolder folder;
  rt::Folder content{folder.path()};
  rt::Clock clock;
  rt::Timers timers{clock};
  rt::EventDispatcher bus;
  rt::Complaints complaints;
  WholePictures pictures;
  AssetManager assets{content, timers, bus};
};

}  // namespace match
