/*
 * Counts down a big field piece hit by hit, then scatters pieces drawn from its data. Hits before
 * the last give only sound and effect; the last one picks targets, draws a fresh record for each
 * through drawContent(), and then removes the whole field.
 */
#include "logic/ThrownPieces.h"
#include "model/pieces/FieldObject.h"

namespace match {

// Bursts with the eighth hit, and throws up to eight pieces over the board. The level says what they are.
class LavaCakeObject : public FieldObject {
 public:
  LavaCakeObject(AbstractBoard& board, GameObjectType type) : FieldObject(board, type, 8) {}

  void onMade(const ObjectRecord& record) override { setColor(record.color); }
  // Short for one that throws plain pieces.
  void setData(const rt::Value& data) override {
    // The short form "master" becomes a full record here, so drawContent() has one format to read.
    FieldObject::setData(
        data == "master" ? rt::Value::object({{"spawnType", "match_object"}, {"master", true}}) : data);
  }

 protected:
  void onHit() override {
    board().presenter().playSound("sound_pinata_grande_hit");
    board().presenter().playEffect(*this, "confetti");
  }
  void onLastHit() override {
    constexpr int PIECES = 8;
    board().presenter().playSound("sound_pinata_grande_break");
    for (const rt::Ref<GameObject>& target : ThrownPieces::pickTargets(*this, PIECES))
      ThrownPieces::throwOnto(*this, target, drawContent());
    board().presenter().playEffect(*this, "burst");
    removeAll();
  }

 private:
  ObjectRecord drawContent() const {
    const rt::Value& wanted = data();
    // The cake's own colour is passed on only if the data ask for it and it is a definite one;
    // otherwise the draw gets ANY.
    const MatchColor own = wanted["color"] && isExistCertainColor(color()) ? color() : MatchColor::ANY;
    ObjectRecord record = ThrownPieces::draw(board(), wanted["spawnType"].text(), own, wanted["data"]);
    // A peso reads its side from "status" and its payout from "spawn", so both are packed into one
    // object.
    if (record.type == GameObjectType::PESO)
      record.data = rt::Value::object({{"status", wanted["data"]}, {"spawn", wanted["spawn"]}});
    if (record.type == GameObjectType::PLUS_MOVES) record.data = 2;
    return record;
  }
};

BOARD_PIECE(LavaCakeObject)

}  // namespace match
