#include "gs/core/DataUtils.h"
#include "gs/ops/SyncOp.h"
#include "runtime/core/Class.h"

namespace gs {

// Writes the quests into the player's state, as they are then.
class UpdateQuestsOp : public SyncOp {
 public:
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<UpdateQuestsOp>("com.orvo.gs.quests.UpdateQuestsOp", rt::Object::type());
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

  void execute(rt::Value& state, const rt::Value& parameters, SyncOpServices&) override {
    state.set("quests", DataUtils::cloneData(parameters));
  }
};
RT_CLASS(UpdateQuestsOp)

}  // namespace gs
