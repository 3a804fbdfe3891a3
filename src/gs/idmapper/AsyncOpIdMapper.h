/*
 * Declares the IdMapper that stands on three shared services, which it is given when made and
 * keeps by reference. Its public calls take a success and a failure callback; the same pair goes
 * into `helper`, which returns an AsyncOpHelper for it.
 */
#pragma once

#include "gs/idmapper/IdMapper.h"
#include "gs/ops/StateManager.h"

namespace gs {

class AsyncOpIdMapper : public IdMapper {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Taken by value and moved, so a caller that gives up its handle pays for no extra reference.
  AsyncOpIdMapper(rt::Ref<AsyncOpManager> manager, rt::Ref<StateManager> state,
                  rt::Ref<SystemServices> system)
      : _manager(std::move(manager)), _state(std::move(state)), _system(std::move(system)) {}

  void getIdentity(Success success, Failure failure) override;
  void getIdentities(const std::vector<std::string>& ids, Success success, Failure failure) override;
  void addMapping(std::string_view id, Success success, Failure failure) override;
  void deleteMapping(std::string_view id, Success success, Failure failure) override;

 private:
  rt::Ref<AsyncOpHelper> helper(Success success, Failure failure) const;
  // For connected players only.
  void ask(std::string_view operation, const rt::Value& parameters, Success success, Failure failure,
           AsyncOpHelper::Handler handler = {});

  rt::Ref<AsyncOpManager> _manager;
  rt::Ref<StateManager> _state;
  rt::Ref<SystemServices> _system;
};

}  // namespace gs
