// What the server is asked about friends, messages and counters, as the device answers it for developers who
// have no server: with the question.

#include "gs/ops/AsyncOp.h"
#include "runtime/core/Class.h"

namespace match {
namespace {

constexpr std::string_view NAMES[] = {"GetFriendsFullDataOp",   "GetFriendsLevelDataOp",
                                      "GetFriendsMapDataOp",    "RetrieveInboxMessagesOp",
                                      "SendRequestToFriendsOp", "UniversalCounterOp"};

template <size_t Place>
class Echo : public gs::AsyncOp {
 public:
  rt::Value execute(const rt::Value& parameters) override {
    return rt::Value::object({{"answer", parameters}});
  }
};

template <size_t... Places>
bool makeKnown(std::index_sequence<Places...>) {
  (rt::Class::define<Echo<Places>>("com.vessoria.match.gs.asyncop." + std::string(NAMES[Places]),
                                   rt::Object::type())
       .interface(gs::AsyncOp::INTERFACE),
   ...);
  return true;
}
[[maybe_unused]] const bool ARE_KNOWN = makeKnown(std::make_index_sequence<std::size(NAMES)>());

}  // namespace
}  // namespace match
