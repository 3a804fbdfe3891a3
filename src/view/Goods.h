#pragma once

#include <string_view>
#include <vector>

#include "runtime/core/Xml.h"
#include "runtime/engine/Engine.h"
#include "runtime/render/TextureAtlas.h"

namespace match {

// The pictures, sounds and particle settings of the first scene, by name. What is missing is silent or invisible.
class Goods : public rt::Object {
 public:
  explicit Goods(rt::Engine& engine);

  rt::Ref<rt::Texture> texture(std::string_view name) const;
  const rt::XmlElement* particles(std::string_view name) const;
  void play(std::string_view clip, double volume = 1);
  void playMusic(std::string_view clip);

 protected:
  void onDispose() override;

 private:
  void load(rt::SoundGroup& group, std::string_view clip);

  rt::Engine& _engine;
  std::vector<rt::Ref<rt::TextureAtlas>> _atlases;
  mutable std::map<std::string, rt::Ref<rt::Texture>, std::less<>> _loose;
  std::optional<rt::XmlElement> _particles;
};

}  // namespace match
