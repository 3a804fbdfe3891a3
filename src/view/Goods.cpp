/*
 * Finds pictures, sounds and particle settings in the content folder by name. The constructor
 * reads the sheets whose descriptions begin with "game" or "particle"; texture() searches these
 * atlases first and only then looks for a file of that name, which it keeps in _loose. Sounds are
 * loaded into their group when they are first played. Disposing the object disposes the atlases
 * and the loose textures too.
 */
#include "view/Goods.h"

#include "runtime/core/Log.h"

namespace match {
namespace {

// Art that is drawn at two pixels a point, as all is whose name doesn't say otherwise.
constexpr double ART_SCALE = 2;
constexpr std::string_view PAGES = "spritesheets";

// Gives null both for an absent file and for one that doesn't decode, but only the second is
// logged.
rt::Ref<rt::Texture> read(const rt::Folder& content, const std::string& file) {
  const std::optional<std::string> bytes = content.read(file);
  const rt::Bitmap picture = bytes ? rt::Bitmap::decode(*bytes) : rt::Bitmap();
  if (picture.isEmpty()) {
    if (bytes) rt::logError(file, " is no picture");
    return nullptr;
  }
  rt::Ref<rt::Texture> texture = rt::Texture::fromBitmap(picture, ART_SCALE);
  // The pixels are read from the file again when the texture is restored. The folder is held by
  // reference and has to outlive the texture, while the file name is copied.
  texture->onRestore([&content, file](rt::Texture& lost) {
    if (const std::optional<std::string> again = content.read(file)) lost.upload(rt::Bitmap::decode(*again));
  });
  return texture;
}

}  // namespace

Goods::Goods(rt::Engine& engine) : _engine(engine), _particles(engine.system.content.readXml("particles/megapex.xml")) {
  for (const std::string& file : engine.system.content.list(PAGES)) {
    const bool isBoards = file.starts_with("game") || file.starts_with("particle");
    if (!isBoards || !file.ends_with(".xml")) continue;
    const std::string path = std::string(PAGES) + '/' + file;
    const std::optional<rt::XmlElement> description = engine.system.content.readXml(path);
    if (!description) continue;
    // The test for ".xml" above makes it right to cut four characters: "spritesheets/game1.xml"
    // becomes "spritesheets/game1.png".
    rt::Ref<rt::Texture> page = read(engine.system.content, path.substr(0, path.size() - 4) + ".png");
    if (page) _atlases.push_back(rt::make<rt::TextureAtlas>(page, *description));
  }
}

void Goods::onDispose() {
  for (const rt::Ref<rt::TextureAtlas>& atlas : _atlases) atlas->dispose();
  for (const auto& [name, texture] : _loose) {
    if (texture) texture->dispose();
  }
  rt::Object::onDispose();
}

rt::Ref<rt::Texture> Goods::texture(std::string_view name) const {
  for (const rt::Ref<rt::TextureAtlas>& atlas : _atlases) {
    if (rt::Texture* found = atlas->texture(name)) return found;
  }
  auto known = _loose.find(name);
  if (known != _loose.end()) return known->second;
  rt::Ref<rt::Texture> loaded;
  // The .png is tried when there is no .jpg, and also when the .jpg can't be decoded.
  for (const char* ending : {".jpg", ".png"}) {
    const std::string path = std::string(PAGES) + '/' + std::string(name) + ending;
    if (!loaded && _engine.system.content.exists(path)) loaded = read(_engine.system.content, path);
  }
  // Null is kept as well, so a missing name is looked for on disk only once.
  _loose.emplace(name, loaded);
  return loaded;
}

const rt::XmlElement* Goods::particles(std::string_view name) const {
  return _particles ? _particles->child(name) : nullptr;
}

void Goods::load(rt::SoundGroup& group, std::string_view clip) {
  if (group.has(clip)) return;
  const std::string path = _engine.system.content.pathOf("sounds/" + std::string(clip) + ".ogg");
  // A clip that fails to load isn't added, so the next request tries its file again.
  if (rt::Ref<rt::SoundClip> loaded = rt::SoundClip::load(path)) group.add(clip, loaded);
}

void Goods::play(std::string_view clip, double volume) {
  rt::SoundGroup& sounds = _engine.sounds.group("sounds");
  load(sounds, clip);
  sounds.play(clip, {.volume = volume});
}

void Goods::playMusic(std::string_view clip) {
  rt::SoundGroup& music = _engine.sounds.group("music");
  music.setVolume(0.25);
  load(music, clip);
  // This has to come before stopAll(), or asking for the piece that already plays would start it
  // over.
  if (music.isPlaying(clip)) return;
  music.stopAll();
  music.play(clip, {.loop = true, .overlap = false});
}

}  // namespace match
