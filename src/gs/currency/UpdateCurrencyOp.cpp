#include "gs/ops/SyncOp.h"
#include "runtime/core/Class.h"

namespace gs {

// Writes what the player's state has of currencies, each as a whole; others stay.
class UpdateCurrencyOp : public SyncOp {
 public:
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<UpdateCurrencyOp>("com.orvo.gs.currency.UpdateCurrencyOp", rt::Object::type());
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

  void execute(rt::Value& state, const rt::Value& parameters, SyncOpServices&) override {
    if (!parameters.has("currencies")) return;
    if (!state["currencies"].isObject()) state.set("currencies", rt::Value::object());
    rt::Value currencies = state["currencies"];
    for (const auto& [type, data] : parameters["currencies"].members()) currencies.set(type, data);
  }
};
RT_CLASS(UpdateCurrencyOp)

}  // namespace gs
