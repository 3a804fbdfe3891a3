/*
 * Keeps the running library instances in a map by identifier, each with its injector and the
 * client built from it. init makes the service map for a descriptor, builds the services at once
 * and puts the bootstrap off to a later turn. The outcome either starts the Lifecycle services or
 * goes through reset, and then reaches the caller's callback. reset saves first, then takes
 * instances out of the map, and disposes them last.
 */
#include "gs/GS.h"

#include <map>

#include "gs/ServiceMap.h"
#include "gs/core/DataUtils.h"
#include "gs/core/Debug.h"
#include "gs/di/Bootstrap.h"
#include "gs/di/DefaultInjector.h"
#include "gs/system/Environment.h"
#include "gs/system/Runtime.h"
#include "gs/system/SystemServices.h"
#include "runtime/core/Failure.h"

namespace gs {
namespace {

// The injector is kept because reset disposes the services through it; api and getAPI hand out the
// client.
struct Instance {
  rt::Ref<DefaultInjector> injector;
  rt::Ref<Client> client;
};
// The game's own has no name.
using Instances = std::map<std::string, Instance>;

// Never destroyed: at the program's end nothing is left for services to save with.
Instances& instances() {
  static Instances& all = *new Instances;
  return all;
}

// One that fails must not keep the game from starting.
void start(Lifecycle& service) {
  rt::Failure::guard("the start of a service", [&] { service.onStartup(); });
}

void startServices(Injector& injector) {
  injector.iterateServices<Lifecycle>(start);
  // Services made after the start get their onStartup here. The event's data is the key to fetch
  // them by, and one that is no Lifecycle gives a null cast and is passed over.
  injector.on(Injector::SERVICE_CREATED, injector, [&injector](rt::Event& event) {
    const rt::Ref<rt::Object> created = injector.getService(event.data().text());
    if (auto* late = dynamic_cast<Lifecycle*>(created.get())) start(*late);
  });
}

// Everything that the instance needs, up to the step that decides whether it may run.
rt::Ref<Client> build(DefaultInjector& injector, const rt::Value& descriptor, Bootstrap::Callback started) {
  injector.initService(Runtime::KEY, Runtime::current);
  injector.initService(Debug::KEY, &Current::debug());
  // The environment takes the descriptor before the other services are built, since constructors
  // such as that of ExternalAnalytics read startupInfo at once.
  injector.getService<Environment>()->init(descriptor);
  Current::logManager = injector.getService<LogManager>();
  injector.loadPrioritySingletons();
  const rt::Ref<Bootstrap> bootstrap = injector.getService<Bootstrap>();
  bootstrap->setCallback(std::move(started));
  // Even with a delay of 0 this belongs to a later turn, when init has stored the instance, so
  // that a failed start finds its entry in the map.
  injector.getService<SystemServices>()->setTimeout(
      injector, 0, [&injector, bootstrap] { bootstrap->bootstrap(injector); });
  return injector.getService<Client>();
}

}  // namespace

void GS::init(const rt::Value& descriptor, Started callback, const std::string& identifier) {
  if (instances().contains(identifier)) throw APIError("GS API is already initialized");
  if (descriptor.isNone()) throw std::invalid_argument("apiDescriptor may not be null");
  if (!callback) throw std::invalid_argument("init callback may not be null");
  if (!Runtime::current) throw APIError("There is no runtime to start on");
  rt::Value own = DataUtils::cloneData(descriptor);
  if (!identifier.empty()) own.set("identifier", identifier);

  const rt::Ref<DefaultInjector> injector = rt::make<DefaultInjector>(serviceMapFor(own));
  // The bootstrap service holds this callback, so the reference is weak and doesn't keep the
  // injector alive. Once the injector is gone no service is started, but the caller still hears
  // the result.
  const auto started = [identifier, callback = std::move(callback),
                        weak = rt::Weak<Injector>(injector)](bool success) {
    if (success && weak) startServices(*weak);
    // This comes before the callback, so that the callback may call init again under the same
    // identifier.
    if (!success) reset(identifier);
    callback(success);
  };
  try {
    // The right side is evaluated first, so the entry appears once build has succeeded; until then
    // api and getAPI don't find this instance.
    instances()[identifier] = {injector, build(*injector, own, started)};
  } catch (...) {
    instances().erase(identifier);
    injector->dispose();
    throw;
  }
}

Client& GS::api() {
  const auto primary = instances().find("");
  if (primary == instances().end()) throw APIError("GS API must be initialized before use");
  return *primary->second.client;
}

bool GS::isInitialized() {
  return instances().contains("");
}

rt::Ref<Client> GS::getAPI(const std::string& identifier) {
  const auto found = instances().find(identifier);
  return found == instances().end() ? nullptr : found->second.client;
}

void GS::reset(const std::string& identifier) {
  // What has ended can't be asked any more what to keep.
  for (const auto& [name, instance] : instances()) {
    if (!identifier.empty() && name != identifier) continue;
    rt::Failure::guard("saving", [&] { instance.client->persistence().saveNow(); });
  }
  // Instances leave the map before they are disposed, so a service that asks for the client
  // meanwhile finds none instead of one that is half ended.
  Instances ended;
  if (identifier.empty()) {
    ended.swap(instances());
    Current::logManager = nullptr;
  } else if (auto one = instances().extract(identifier)) {
    ended.insert(std::move(one));
  }
  for (const auto& [name, instance] : ended) instance.injector->dispose();
  if (identifier.empty()) Current::debug().clear();
}

rt::Value GS::debug(std::string_view flag, const rt::Value& value) {
  return Current::debug().setDebug(flag, value);
}

}  // namespace gs
