#include "features/title/SplashScreenBackground.h"

#include <algorithm>

#include "app/device/PlatformUtil.h"
#include "assets/FileLoader.h"
#include "runtime/core/Log.h"

namespace match {

rt::Ref<rt::Texture> SplashScreenBackground::texture(const rt::Engine& engine) {
  const bool isTall = PlatformUtil::isHighResolution(engine.stage->stageWidth(), engine.stage->stageHeight());
  const char* file = isTall ? "spritesheets/splash_high.jpg" : "spritesheets/splash.jpg";
  // The title follows the very first picture while that is still there.
  static rt::Weak<rt::Texture> latest;
  static const char* latestFile = nullptr;
  if (latest && latestFile == file) return rt::Ref<rt::Texture>(latest.get());
  FileLoader::suitScreen(engine.stage->contentScale());
  const auto read = [&content = engine.system.content, file] {
    return FileLoader::read(content.pathOf(file)).picture;
  };
  const rt::Bitmap picture = read();
  if (picture.isEmpty()) {
    rt::logWarning("there is no picture ", file);
    return nullptr;
  }
  const rt::Ref<rt::Texture> texture = rt::Texture::fromBitmap(picture);
  texture->onRestore([read](rt::Texture& lost) { lost.upload(read()); });
  latest = texture.get();
  latestFile = file;
  return texture;
}

void SplashScreenBackground::cover(rt::Image& picture, const rt::Stage& stage) {
  const rt::Texture* texture = picture.texture();
  if (!texture) return;
  const double width = texture->width(), height = texture->height();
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
