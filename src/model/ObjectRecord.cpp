/*
 * Turns a stored record into typed fields, translating names into types and colours, and keeps the
 * record itself for fields read later.
 */
#include "model/ObjectRecord.h"

#include "runtime/core/Log.h"

namespace match {

ObjectRecord ObjectRecord::read(const rt::Value& record) {
  ObjectRecord read;
  read.type = gameObjectType(record["type"].text());
  // A newer level's piece: its cell is taken, and nothing is seen there.
  if (read.type == GameObjectType::UNKNOWN) rt::logError("no such piece: \"", record["type"].text(), '"');
  read.xGrid = record["xGrid"].integer();
  read.yGrid = record["yGrid"].integer();
  read.color = matchColor(record["color"].text());
  read.modifierType = gameObjectType(record["modifierType"].text());
  // Only the low eight bits survive: 257 would become 1.
  read.specifiers = static_cast<uint8_t>(record["specifiers"].integer());
  read.fromDisplayCase = static_cast<bool>(record["fromDisplayCase"]);
  // Passed on uninterpreted; its meaning depends on the kind of piece.
  read.data = record["data"];
  read.modifierData = record["modifierData"];
  read.stored = record;
  return read;
}

}  // namespace match
