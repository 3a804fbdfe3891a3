#pragma once

#include "features/map/MapAnimation.h"

namespace match {

// A decoration with one ready-made motion: a firework, a swing. The layout draws it within "_base"; its
// groups are called like the parts that the motion moves. One layout may hold several looks, of which only
// `layer` is shown; "none" shows all.
class MapAnimObject : public MapAnimation {
 public:
  // The layout goes by its constant, as maps have it; what there is no layout for stays empty.
  MapAnimObject(std::string layoutName, std::string layer, std::string animName);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;

 private:
  const rt::Container* showLayer();

  const std::string _constant, _layer, _animName;
  rt::Ref<rt::Container> _base;
};

}  // namespace match
