#include "gs/idmapper/AsyncOpIdMapper.h"

#include "gs/di/Service.h"

namespace gs {
namespace {

using namespace idmapper;

class IdMapperOpHelper final : public AsyncOpHelper {
 public:
  using AsyncOpHelper::AsyncOpHelper;

 protected:
  Error mapErrorCode(const AsyncOpError& error) const override {
    switch (error.code) {
      case 1:
        return std::make_shared<GameIdMismatchError>("%s", error.msg);
      case 2:
        return std::make_shared<IdentifierDoesNotExistError>("%s", error.msg);
      case 3:
        return std::make_shared<NetworkPropertyNotFoundError>("%s", error.msg);
      case 4:
        return std::make_shared<NetworkNotFoundError>("%s", error.msg);
      case 5:
        return std::make_shared<UserNotSociallyConnectedError>();
      default:
        return AsyncOpHelper::mapErrorCode(error);
    }
  }
};

}  // namespace

const rt::Class& AsyncOpIdMapper::type() {
  static const rt::Class& type = service<AsyncOpIdMapper, AsyncOpManager, StateManager, SystemServices>(
      "com.orvo.gs.idmapper.AsyncOpIdMapper");
  return type;
}
RT_CLASS(AsyncOpIdMapper)

rt::Ref<AsyncOpHelper> AsyncOpIdMapper::helper(Success success, Failure failure) const {
  return rt::make<IdMapperOpHelper>(_manager, std::move(success), std::move(failure), _system);
}

void AsyncOpIdMapper::ask(std::string_view operation, const rt::Value& parameters, Success success,
                          Failure failure, AsyncOpHelper::Handler handler) {
  const auto answer = helper(std::move(success), std::move(failure));
  if (!_state->isSocialConnected())
    return answer->callFailure(std::make_shared<UserNotSociallyConnectedError>());
  answer->asyncOp(operation, parameters, std::move(handler));
}

void AsyncOpIdMapper::getIdentity(Success success, Failure failure) {
  const rt::Value own = rt::Value::list({_state->socialId().value_or("")});
  ask("idmapper.get", rt::Value::object({{"ids", own}}), std::move(success), std::move(failure),
      [state = _state](const rt::Value& found) { return found[state->socialId().value_or("")]; });
}

void AsyncOpIdMapper::getIdentities(const std::vector<std::string>& ids, Success success, Failure failure) {
  helper(std::move(success), std::move(failure))
      ->asyncOp("idmapper.get", rt::Value::object({{"ids", rt::Value::List(ids.begin(), ids.end())}}));
}

void AsyncOpIdMapper::addMapping(std::string_view id, Success success, Failure failure) {
  ask("idmapper.add", rt::Value::object({{"to", id}}), std::move(success), std::move(failure));
}

void AsyncOpIdMapper::deleteMapping(std::string_view id, Success success, Failure failure) {
  ask("idmapper.del", rt::Value::object({{"to", id}}), std::move(success), std::move(failure));
}

}  // namespace gs
