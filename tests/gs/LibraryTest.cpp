/*
 * Tests the library from the container upwards. The container builds services from a configuration
 * and reports what it can't build; operations are made by name from the descriptor; instances
 * start on a later turn, live side by side and are reset. Further down come analytics, system
 * services, platforms and the overlays that change one tree into another. Most failures are
 * compared by their exact message, which errorOf turns into a plain value.
 */
#include <gtest/gtest.h>

#include "gs/Library.h"
#include "gs/core/GSEvent.h"
#include "gs/core/OverlayUtils.h"
#include "gs/di/DefaultInjector.h"
#include "gs/ops/ClassFactory.h"
#include "gs/ops/SyncOp.h"
#include "gs/services/PromotionServices.h"
#include "gs/system/DefaultEnvironment.h"
#include "gs/system/FlashSystemServices.h"
#include "gs/system/PlatformUtils.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;

// Gives the message of what was thrown, or "none", so that success can stand in the same tables as
// errors.
template <class Call>
std::string errorOf(const Call& call) {
  try {
    call();
  } catch (const std::exception& error) {
    return error.what();
  }
  return "none";
}

// KEY is the name under which the container is asked for a service. The configuration leads from
// there to a class name such as "test.Pen".
struct Pen : rt::Object {
  static constexpr std::string_view KEY = "test.IPen";
};
struct Desk : rt::Object {
  static constexpr std::string_view KEY = "test.IDesk";
  explicit Desk(rt::Ref<Pen> pen) : pen(std::move(pen)) {}
  rt::Ref<Pen> pen;
};
struct Broken : rt::Object {
  Broken() { throw std::runtime_error("bent"); }
};
// These run before main, so the classes are known by name before any test asks for them. The types
// after the first are what the constructor takes, and the container supplies them: a Desk needs a
// Pen.
const rt::Class& PEN = service<Pen>("test.Pen");
const rt::Class& DESK = service<Desk, Pen>("test.Desk");
const rt::Class& BROKEN = service<Broken>("test.Broken");

TEST(Container, BuildsWhatIsAskedForAndWhatThatNeeds) {
  // The ways to describe a service: a class name, another key, a "ref" to a key, and a class with
  // options. The star and "singleton": false both ask for a new object each time.
  const rt::Ref<DefaultInjector> services = rt::make<DefaultInjector>(parseJson(R"({
    "test.IPen": "test.Pen", "test.IDesk": "test.Desk", "alias": "test.IPen", "ref": {"ref": "test.IPen"},
    "new": "*test.Pen", "also": {"class": "test.Pen", "singleton": false}})"));
  std::string built;
  services->on(Injector::SERVICE_CREATED, *services,
               [&](rt::Event& event) { built += event.data().text() + " "; });
  const rt::Ref<Desk> desk = services->getService<Desk>();
  // The pen is announced first, because the desk can't be constructed without it.
  EXPECT_EQ(built, "test.IPen test.IDesk ");
  for (const char* same : {"test.IPen", "alias", "ref"})
    EXPECT_EQ(services->getService(same), desk->pen) << same;
  for (const char* fresh : {"new", "also"}) {
    EXPECT_NE(services->getService(fresh), services->getService(fresh)) << fresh;
  }
  // Neither other names for a shared service nor the objects made afresh are announced.
  EXPECT_EQ(built, "test.IPen test.IDesk ");
  // Disposing of the container disposes of the shared services it built, including the pen that
  // was made just for the desk.
  services->dispose();
  EXPECT_TRUE(desk->isDisposed() && desk->pen->isDisposed());
}

// Each message names the key that was asked for, and that of a throwing constructor is passed on
// at the end. The keys a and b point at each other, which must end in an error and not in endless
// recursion.
TEST(Container, NamesWhatItCannotBuild) {
  const rt::Ref<DefaultInjector> services = rt::make<DefaultInjector>(parseJson(R"({
    "a": "b", "b": "a", "lost": "test.Nobody", "bent": "test.Broken",
    "test.IPen": "test.Desk2", "test.IDesk": {"ref": "odd"}, "odd": "test.Desk"})"));
  for (const auto& [key, message] :
       {std::pair{"none", "Undefined service 'none'"},
        std::pair{"a", "Circular dependency detected while building service 'a'"},
        std::pair{"lost", "Service 'lost' class 'test.Nobody' not found (or not public)"},
        std::pair{"bent", "Service 'bent' class 'test.Broken' constructor threw error: bent"}}) {
    EXPECT_EQ(errorOf([&] { services->getService(key); }), message);
  }
  // The key for the pen leads to a backend here. That is noticed when the desk's first argument is
  // filled, so the message speaks of the desk, and arguments count from 1.
  const rt::Ref<DefaultInjector> wrong = rt::make<DefaultInjector>(
      parseJson(R"({"test.IPen": "test.ScriptedBackend", "test.IDesk": "test.Desk"})"));
  EXPECT_EQ(
      errorOf([&] { wrong->getService("test.IDesk"); }),
      "Unable to coerce type Object to constructor argument #1 of type test.IPen while constructing service "
      "'test.IDesk' class 'test.Desk'");
}

struct AddOp : SyncOp {
  void execute(Value& state, const Value& parameters, SyncOpServices&) override {
    state.set("n", state["n"].number() + parameters["n"].number());
  }
};
// Defined as a plain class and not as a service, since a ClassFactory makes it and not the
// container.
const rt::Class& ADD = rt::Class::define<AddOp>("test.ops.AddOp", rt::Object::type());

TEST(Operations, AreMadeByNameAndCheckedAtTheStart) {
  // Builds a factory from a bare descriptor, without starting the library. All of the specs are
  // checked at this point, before anything is instantiated.
  const auto factoryOf = [](const char* descriptor, bool mustHaveImplementations = true) {
    const rt::Ref<Environment> environment = rt::make<DefaultEnvironment>();
    environment->init(parseJson(descriptor));
    return ClassFactory::of<SyncOp>("syncOp", environment, mustHaveImplementations);
  };
  // A class name that begins with a dot is completed with the package: ".AddOp" becomes
  // "test.ops.AddOp".
  const ClassFactory factory =
      factoryOf(R"({"package": "test.ops", "syncOps": {"add": {"class": ".AddOp"}}})");
  // Each call makes an object of its own.
  EXPECT_NE(factory.instantiate("add"), factory.instantiate("add"));
  EXPECT_EQ(errorOf([&] { factory.instantiate("sub"); }), "syncOp named 'sub' not found");
  // With false as last argument a spec needs no class. It then just carries settings, and nothing
  // can be made from it.
  const ClassFactory settings = factoryOf(R"({"syncOps": {"x": {"timeout": 8}}})", false);
  EXPECT_EQ(settings.specFor("x")["timeout"], 8);
  EXPECT_FALSE(settings.canInstantiate("x"));

  // A missing "syncOps" is an error but null is allowed, which is how a descriptor says that it
  // has none. ".AddOp" fails here because no package is given to complete it.
  for (const auto& [descriptor, message] :
       {std::pair{"{}", "Invalid syncOp configuration 'syncOps', expected 'object' got 'void'"},
        std::pair{R"({"syncOps": []})",
                  "Invalid syncOp configuration 'syncOps', expected 'object' got 'Array'"},
        std::pair{R"({"syncOps": {"x": 1}})", "Invalid spec for syncOp named 'x'"},
        std::pair{R"({"syncOps": {"x": {"timeout": 8}}})", "Spec for 'x' missing class attribute"},
        std::pair{R"({"syncOps": {"x": {"class": ".AddOp"}}})", "Unable to locate type .AddOp"},
        std::pair{R"({"syncOps": {"x": {"class": "test.Pen"}}})",
                  "Class test.Pen must implement interface com.orvo.gs.SyncOp"},
        std::pair{R"({"syncOps": null})", "none"}}) {
    EXPECT_EQ(errorOf([&] { factoryOf(descriptor); }), message);
  }
}

TEST(Library, StartsOnALaterTurnAndLeavesNothingBehind) {
  // A bare machine, since Library would have run the start already.
  Machine machine;
  EXPECT_EQ(errorOf([] { GS::api(); }), "GS API must be initialized before use");
  std::string outcome;
  GS::init(Library::descriptor(), [&](bool success) { outcome = success ? "started" : "failed"; });
  // The api can be used right after init, although the outcome is told on the next pass.
  EXPECT_TRUE(GS::api().config().isObject());
  EXPECT_EQ(outcome, "");
  // The name is taken from the moment of init, even while the start is still pending.
  EXPECT_EQ(errorOf([] { GS::init(Library::descriptor(), [](bool) {}); }), "GS API is already initialized");

  // What the app tells is passed on once the library has started.
  const rt::Ref<SystemServices> system = GS::api().service<SystemServices>();
  rt::Object listener;
  int heard = 0;
  for (const char* event : {"exiting", "mapReady"}) system->on(event, listener, [&](rt::Event&) { ++heard; });
  // One event comes from the application and the other from the game, and both arrive through
  // SystemServices.
  const auto tell = [&] {
    machine.application->dispatchEventWith("exiting");
    GS::api().fireGameEvent("mapReady");
  };
  tell();
  EXPECT_EQ(heard, 0);
  machine.pass();
  EXPECT_EQ(outcome, "started");
  tell();
  // Two and not four: what was told before the start is dropped, not kept for later.
  EXPECT_EQ(heard, 2);

  // This timer is due at once but still waiting when the library is reset. If it outlived the
  // reset, heard would jump to 100.
  system->setTimeout(listener, 0, [&] { heard = 100; });
  GS::reset();
  machine.pass();
  EXPECT_EQ(heard, 2);
  EXPECT_FALSE(GS::isInitialized());
}

TEST(Library, RunsSeveralInstancesAndRefusesBadDescriptors) {
  Library library;
  // A third argument names the instance, which then lives beside the unnamed one that Library
  // started.
  GS::init(
      Library::descriptor(), [](bool) {}, "two");
  const rt::Ref<Client> second = GS::getAPI("two");
  EXPECT_NE(second, &GS::api());
  const rt::Ref<Environment> environment = second->service<Environment>();
  // The name keeps what the instances store apart. As a path it becomes a folder, and a slash
  // already at the end isn't doubled.
  EXPECT_EQ(environment->qualify("x"), "x-two");
  EXPECT_EQ(environment->qualifyPath("a"), "a/two");
  EXPECT_EQ(environment->qualifyPath("a/"), "a/two");
  EXPECT_EQ(library.get<Environment>().qualify("x"), "x");
  // Resetting one instance by name leaves the unnamed one running.
  GS::reset("two");
  EXPECT_EQ(GS::getAPI("two"), nullptr);
  EXPECT_TRUE(GS::isInitialized());

  for (const auto& [more, message] :
       {std::pair{R"({"version": 3})", "API descriptor 'version' parameter not specified."},
        std::pair{
            R"({"config0": 1})",
            "Service 'com.orvo.gs.configuration.Configuration' class "
            "'com.orvo.gs.configuration.DefaultConfiguration' constructor threw error: Invalid config0: "
            "Expected Object, got Number"}}) {
    EXPECT_EQ(errorOf([&] {
                GS::init(
                    Library::descriptor(more), [](bool) {}, "3");
              }),
              message);
    // A failed init must not leave a half-made instance under its name.
    EXPECT_EQ(GS::getAPI("3"), nullptr);
  }
}

TEST(Library, WithoutAServerEveryQuestionIsAnsweredOnce) {
  // This "di" replaces the usual one and names no backend, so the library falls back on its own,
  // which has no server to ask.
  Library library(R"({"di": {"com.orvo.gs.state.StateManager": "test.ScriptedState"}})");
  int answers = 0;
  rt::Ref<AsyncOpHandler> cancelled;
  for (int i = 0; i < 2; ++i) {
    // Both rounds ask the same, and the handler kept is that of the second. Cancelling it leaves
    // one answer to come.
    cancelled = GS::api().asyncOp("GetFriends", nullptr, [&](const Value& answer) {
      EXPECT_FALSE(answer["_error"]["message"].text().empty());
      ++answers;
    });
  }
  cancelled->cancel();
  EXPECT_EQ(answers, 0);
  library.pass();
  // A second pass would show an answer that came twice.
  library.pass();
  EXPECT_EQ(answers, 1);
  EXPECT_TRUE(library.get<CCPAService>().showAds());
}

// What promotions tell, whether payments are counted or not.
TEST(Analytics, ReachTheGamesOwn) {
  // Static, because the class defined below stays registered after the test ends and its
  // operations still refer to this text.
  static std::string heard;
  heard.clear();
  struct Own : rt::Object {};
  // The game's own manager is found by its class name. Its sharedInstance returns nothing here,
  // and trackEvent must be called all the same.
  rt::Class::define<Own>("Analytics.AnalyticsManager", rt::Object::type())
      .operation("sharedInstance", [](const Value::List&) { return Value(); })
      .operation("trackEvent", [](const Value::List& arguments) {
        heard += arguments.at(0).text() + rt::writeJson(arguments.at(1));
        return Value();
      });
  Library library;
  library.get<Analytics>().trackEvent("SEEN", Value::object({{"id", 5}}));
  EXPECT_EQ(heard, R"(SEEN{"id":5})");
}

TEST(SystemServices, DrawsWithinBoundsAndKeepsTheLanguage) {
  Library library;
  SystemServices& system = library.get<SystemServices>();
  // Equal bounds are allowed and leave a single choice; a start beyond the end is refused.
  EXPECT_EQ(system.randomInt(5, 5), 5);
  EXPECT_EQ(errorOf([&] { system.randomInt(6, 5); }), "Start must be smaller than end");
  EXPECT_EQ(system.randomString(16).size(), 16u);
  EXPECT_EQ(system.gameLocale(), "en");
  system.setGameLocale("pl");
  GS::reset();
  // The descriptor says "en" again, yet the language the player chose outlives the reset and wins.
  GS::init(Library::descriptor(), [](bool) {});
  EXPECT_EQ(library.get<SystemServices>().gameLocale(), "pl");
}

TEST(PlatformUtils, KnowsPlatformsByTheirMakers) {
  // The order of the checks shows: a maker that mentions both Android and iOS counts as Android,
  // in capitals or not. "Linux" settles nothing, so the second field decides between desktop and
  // web.
  for (const auto& [machine, name] :
       {std::pair{GSCapabilities{"An ANDROID iOS"}, "android"}, std::pair{GSCapabilities{"iOS"}, "ios"},
        std::pair{GSCapabilities{"Linux", "Desktop"}, "desktop"},
        std::pair{GSCapabilities{"Linux", "PlugIn"}, "web"}}) {
    PlatformUtils::gsCapabilities = machine;
    EXPECT_EQ(PlatformUtils::getPlatform(), name);
  }
  // The capabilities are shared by the whole program, so they are put back for the tests that
  // follow.
  PlatformUtils::gsCapabilities.reset();
}

TEST(Overlay, ChangesWhatItNames) {
  const Value tree = parseJson(R"({"a": {"x": 1, "y": 2}, "b": [1, 2, 3], "-c": 1, "d": {"z": 1}})");
  // Plain keys merge, so a.y stays. In a list "0" sets that item, "-" cuts the list to two items
  // and "+" appends: [1,2,3] becomes [9,2,7]. In an object "-" lists the keys to remove, with a
  // backslash before a key that itself begins with a sign. "=d" replaces d as a whole, where
  // merging an empty object would change nothing.
  OverlayUtils::apply(
      tree, parseJson(R"({"a": {"x": 5}, "b": {"0": 9, "-": 2, "+": [7]}, "-": ["\\-c"], "=d": {}})"));
  EXPECT_EQ(tree, parseJson(R"({"a": {"x": 5, "y": 2}, "b": [9, 2, 7], "d": {}})"));
}

// When all of x changes it is replaced with "=x"; when the unchanged b would have to be repeated,
// x is merged instead. Going from four list items to three sets item 2 and cuts the length to 3.
// Equal trees give an empty overlay.
TEST(Overlay, TurnsOneTreeIntoAnotherBriefly) {
  const struct {
    const char *from, *to, *overlay;
  } cases[] = {
      {R"({"a": 1, "b": 2})", R"({"a": 3, "b": 2})", R"({"a": 3})"},
      {R"({"x": {"a": 1}})", R"({"x": {"a": 2}})", R"({"=x": {"a": 2}})"},
      {R"({"x": {"a": 1, "b": "abc"}})", R"({"x": {"a": 2, "b": "abc"}})", R"({"x": {"a": 2}})"},
      {R"({"a": 5, "-b": 1, "=c": 1})", R"({"a": {}, "=c": 2})", R"({"=a": {}, "\\=c": 2, "-": ["\\-b"]})"},
      {R"({"l": ["long", "words", 1, 2]})", R"({"l": ["long", "words", 3]})", R"({"l": {"2": 3, "-": 3}})"},
      {R"({"l": ["long", "words"]})", R"({"l": ["long", "words", {}]})", R"({"l": {"+": [{}]}})"},
      {R"({"l": [1], "n": null})", R"({"l": [1], "n": null})", "{}"},
  };
  for (const auto& each : cases) {
    const Value from = parseJson(each.from), to = parseJson(each.to);
    const Value overlay = OverlayUtils::constructOverlay(from, to);
    EXPECT_EQ(overlay, parseJson(each.overlay)) << rt::writeJson(overlay);
    // Applying changes from in place, so the overlay has to be built before this.
    OverlayUtils::apply(from, overlay);
    EXPECT_EQ(from, to);
  }
  // The result matches the 7 characters of {"a":2} less the 17 of the whole new tree. Below zero,
  // the overlay is the shorter way.
  EXPECT_EQ(OverlayUtils::getOverlayCost(parseJson(R"({"a": 1, "b": "abc"})"),
                                         parseJson(R"({"a": 2, "b": "abc"})")),
            -10);
  // Null is no tree to start from, and this is refused with an error.
  EXPECT_NE(errorOf([] { OverlayUtils::constructOverlay({}, Value::object()); }), "none");
}

}  // namespace
}  // namespace gs
