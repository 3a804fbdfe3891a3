/*
 * Picks one of three splash files by the shape and size of the stage and hands it out as a
 * texture, shared for as long as somebody holds it. create() puts that texture into an image and
 * has cover() fit it to the stage; watch() names the file to the resting pictures. Without the
 * file the image has no texture, and cover() leaves it alone.
 */
#include "features/title/SplashScreenBackground.h"

#include <algorithm>

#include "app/device/PlatformUtil.h"
#include "assets/FileLoader.h"
#include "assets/RestingPictures.h"
#include "runtime/core/Log.h"

namespace match {

namespace {

const char* splashFile(const rt::Engine& engine) {
  const double width = engine.stage->stageWidth(), height = engine.stage->stageHeight();
  if (width > height) return "spritesheets/splash_wide.jpg";
  const bool isTall = PlatformUtil::isHighResolution(width, height);
  return isTall ? "spritesheets/splash_high.jpg" : "spritesheets/splash.jpg";
}

}  // namespace

void SplashScreenBackground::watch(rt::Texture& texture, const rt::Engine& engine,
                                   RestingPictures& pictures) {
  pictures.watch(texture, SCENE, engine.system.content.pathOf(splashFile(engine)));
}

rt::Ref<rt::Texture> SplashScreenBackground::texture(const rt::Engine& engine) {
  const char* file = splashFile(engine);
  FileLoader::suitScreen(engine.stage->contentScale());
  // All share it while anybody holds it. A window that has grown wants a finer one.
  static rt::Weak<rt::Texture> latest;
  // splashFile() returns literals, so the pointer stays good between calls.
  static const char* latestFile = nullptr;
  static bool isLatestHalved = false;
  const bool isHalved = FileLoader::halvesPictures();
  if (latest && latestFile == file && isLatestHalved == isHalved) return rt::Ref<rt::Texture>(latest.get());
  const auto read = [&content = engine.system.content, file] {
    return FileLoader::read(content.pathOf(file)).picture;
  };
  const rt::Bitmap picture = read();
  // Nothing is remembered here, so the next call tries the file again.
  if (picture.isEmpty()) {
    rt::logWarning("there is no picture ", file);
    return nullptr;
  }
  const rt::Ref<rt::Texture> texture = rt::Texture::fromBitmap(picture);
  // Lost contents are read from the file again instead of being kept in memory; the content that
  // `read` refers to has to outlive the texture.
  texture->onRestore([read](rt::Texture& lost) { lost.upload(read()); });
  latest = texture.get();
  latestFile = file;
  isLatestHalved = isHalved;
  return texture;
}

void SplashScreenBackground::cover(rt::Image& picture, const rt::Stage& stage) {
  const rt::Texture* texture = picture.texture();
  if (!texture) return;
  const double width = texture->width(), height = texture->height();
  // The larger ratio leaves no gap, and what is too much hangs over evenly: 1000 by 1000 on a
  // stage of 1000 by 2000 gets scale 2 and x = -500.
  const double scale = std::max(stage.stageWidth() / width, stage.stageHeight() / height);
  picture.setScale(scale);
  picture.setPosition((stage.stageWidth() - width * scale) / 2, (stage.stageHeight() - height * scale) / 2);
}

rt::Ref<rt::Image> SplashScreenBackground::create(const rt::Engine& engine) {
  rt::Ref<rt::Image> picture = rt::make<rt::Image>(texture(engine));
  picture->setTouchable(false);
  // Nothing shines through it.
  picture->setBlendMode(rt::BlendMode::none);
  cover(*picture, *engine.stage);
  return picture;
}

}  // namespace match
