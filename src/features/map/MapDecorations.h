#pragma once

#include <functional>
#include <vector>

#include "features/map/MapSceneObject.h"
#include "runtime/stage/Container.h"

namespace match {

// Brings the roadside to life: candles flicker, goats graze, water glitters. All of it lies on one layer
// above the land, out of reach of fingers.
//
//   piece.setSceneObjectsInstances(_decorations->createSceneElements(piece.episode(), piece.sceneObjects()));
//
// Whoever gets the objects shows and hides them together with their land, and disposes them with it: they
// leave the layer by themselves.
class MapDecorations : public rt::Object {
 public:
  using Objects = std::vector<rt::Ref<rt::DisplayObject>>;
  // The button of a level, by its episode and its number there; none where the map has none.
  using ButtonOf = std::function<rt::DisplayObject*(int episode, int level)>;

  explicit MapDecorations(ButtonOf buttonOf) : _buttonOf(std::move(buttonOf)) {}

  // Puts the layer on top of the map. To be asked again whenever the map was put together anew.
  void createMapFX(rt::Container& mapContainer) { mapContainer.addChild(_layer); }
  // Nothing where the graphics setting leaves out what moves on the map.
  Objects createSceneElements(int episode, const std::vector<MapSceneObject>& records);
  // One of them. Where its level has no button it is only made, and its place is the caller's to choose. None
  // for what nobody knows.
  rt::Ref<rt::DisplayObject> processSceneObject(const MapSceneObject& record, int episode);

 protected:
  void onDispose() override;

 private:
  const ButtonOf _buttonOf;
  const rt::Ref<rt::Container> _layer = rt::make<rt::Container>();
};

}  // namespace match
