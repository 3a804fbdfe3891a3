/*
 * Turns layout entries into plain MapSceneObject records, taking the position from the entry and
 * the rest from its JSON data. The two readers differ in the keys they expect, and fields they
 * don't set keep the defaults of the struct.
 */
#include "features/map/MapSceneObject.h"

#include "app/StringUtil.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// A missing key gives 0, the same as the default in the struct.
double numberIn(const rt::Value& data, std::string_view key) {
  return data[key] ? rt::toNumber(data[key]) : 0;
}

}  // namespace

MapSceneObject MapSceneObject::read(const SubObject& entry) {
  const rt::Value data = rt::parseJson(entry.data);
  const auto number = [&](std::string_view key) { return numberIn(data, key); };
  const auto whole = [&](std::string_view key) { return rt::toInt(number(key)); };
  // "sceneObject_candle" gives "candle"; a name without an underscore gives an empty asset, and
  // parts after the second are dropped.
  const std::vector<std::string_view> name = StringUtil::split(entry.name, '_');
  return {.asset = std::string(name.size() > 1 ? name[1] : ""),
          .x = entry.x,
          .y = entry.y,
          .level = whole("level"),
          .flipped = static_cast<bool>(data["flipped"]),
          .rotation = number("rotation"),
          .scale1 = number("scale1"),
          .scale2 = number("scale2"),
          .textureName = data["textureName"].text(),
          .xVar = whole("xVariance"),
          .yVar = whole("yVariance"),
          .max = whole("max"),
          .size = number("size"),
          .layoutName = data["layoutName"].text(),
          .layer = data["layer"].text(),
          .animName = data["animName"].text(),
          .skeleton = data["skeleton"].text(),
          .armature = data["armature"].text(),
          .delay = number("delay")};
}

// The keys "flip", "scale" and "anim" land in flipped, size and animName. The level stays 0, and
// the asset is "figure" whatever the entry's name.
MapSceneObject MapSceneObject::readFigure(const SubObject& entry) {
  const rt::Value data = rt::parseJson(entry.data);
  return {.asset = "figure",
          .x = entry.x,
          .y = entry.y,
          .flipped = static_cast<bool>(data["flip"]),
          .size = numberIn(data, "scale"),
          .animName = data["anim"].text(),
          .skeleton = data["skeleton"].text(),
          .armature = data["armature"].text(),
          .delay = numberIn(data, "delay")};
}

}  // namespace match
