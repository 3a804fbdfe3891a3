// What the server offers, when it's shown, and what the server hears of it.

#include <gtest/gtest.h>

#include "features/promotions/DefaultCustomerRelationshipManager.h"
#include "features/promotions/popups/CachingPopupFactory.h"
#include "gs/GS.h"
#include "gs/di/Service.h"
#include "gs/system/Runtime.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "support/Device.h"
#include "support/TestFolder.h"

namespace match::promotions {
namespace {

using rt::parseJson;
using rt::Value;

// Remembers what was asked for; the test answers.
struct Net : gs::HttpManager {
  // Nothing is answered by itself. A request stays open until a test calls its onSuccess(), which
  // lets answers come late or out of order.
  void load(rt::Ref<gs::HttpRequest> request) override { asked.push_back(request); }
  std::vector<rt::Ref<gs::HttpRequest>> asked;
};
// Nothing reads this constant. Making it, before any test runs, gives the class the name by which
// the "di" table of the fixture picks it.
const rt::Class& NET = gs::service<Net>("test.Net");

// Answers from within the call if a test has set an answer, and otherwise keeps the callback for
// later.
struct Operations : gs::AsyncOpManager {
  rt::Ref<gs::AsyncOpHandler> asyncOp(std::string_view, const Value& params, Callback callback) override {
    asked = params;
    if (answer.isNone())
      late = callback;
    else
      callback(answer);
    // The caller gets an empty handler, whether it was answered or not.
    return {};
  }
  Value asked, answer;
  // Waits until a test answers.
  Callback late;
};
const rt::Class& OPERATIONS = gs::service<Operations>("test.Operations");

struct Facts : gs::Analytics {
  // One line for each event. The three texts follow each other with nothing between them, and a
  // missing one adds nothing, so an event without any ends in a space.
  void trackEvent(std::string_view name, const Value& values) override {
    told += rt::join(name, ' ', values["button_id"].text(), values["comp_id"].text(),
                     values["response"].text(), '\n');
  }
  void trackMTX(const gs::MTXTrackingData&) override {}
  std::string told;
};
const rt::Class& FACTS = gs::service<Facts>("test.Facts");

// Shows its changes as text.
struct Sheet : Popup {
  // A popup without a picture. It notes which assets are taken away, "-", and which are swapped
  // in, "+", in the order that it's told.
  explicit Sheet(const Value& event) : description(event["popup"]) {}
  bool isLoaded() const override { return true; }
  bool hasDisplayObject() const override { return true; }
  rt::Ref<rt::EventDispatcher> displayObject() const override { return stage; }
  const Value& data() const override { return description; }
  void removeAsset(std::string_view id) override { seen += rt::join('-', id, ' '); }
  void swapAsset(std::string_view id) override { seen += rt::join('+', id, ' '); }
  Value getText(std::string_view) const override { return typed; }
  // Stands in for a press: the event carries the id of the button and goes out before this
  // returns.
  void click(const char* id) {
    dispatchEventWith(PopupEvent::BUTTON_CLICK, false, Value::object({{"id", id}}));
  }

  Value description, typed = "";
  std::string seen;
  // No real stage is needed. A test sends "addedToStage" to this object, and that counts as the
  // popup being seen.
  rt::Ref<rt::EventDispatcher> stage = rt::make<rt::EventDispatcher>();
};

struct Sheets : PopupFactory {
  // Always exactly one file, which filesValid() relies on when it reads the first. An event
  // without an address gives the empty text, and that is valid too.
  Files getFilesForEvent(const Value& event) const override { return {event["popup"]["url"].text()}; }
  void updateFileCache(const Files&) override {}
  // The address "gone" is the only one that fails, which makes an event that can't be shown.
  bool filesValid(const Files& files) const override { return files[0] != "gone"; }
  bool filesLoaded(const Files&) const override { return true; }
  rt::Ref<Popup> build(const Value& event) override { return rt::make<Sheet>(event); }
};
const rt::Class& SHEETS = gs::service<Sheets>("test.Sheets");

// Builds the services anew for each test, around a clock that stands still and a server that
// answers only when told to.
struct Promotions : testing::Test {
  Promotions() {
    // From here time moves only through pass(), so times left can be compared exactly.
    clock.hold();
    // Other tests' services have asked for a phone already.
    OrvoMobile::end();
    NativePlatform::current = {&system, &timers};
    // The module has to be listed before OrvoMobile::init() below, so that the tests get this
    // Phone and can call the game through Phone::current.
    system.modules.add("com.orvo.mobile", "com.orvo.mobile.OrvoMobile",
                       [] { return std::make_unique<Phone>(); });
    OrvoMobile::init();
    gs::Runtime::current = rt::make<gs::Runtime>(timers, system, *application);
    gs::GS::init(parseJson(R"({
      "version": 1, "platform": "device", "gameId": "v", "appVersion": "1.0", "osVersion": "x", "locale": "en",
      "timezone": "CET", "store": "shop", "deviceIdentifier": "d1", "syncOps": null, "asyncOps": null,
      "state0": {"level": 12}, "crm": {"url": "https://offers"},
      "di": {"com.orvo.gs.http.HttpManager": "test.Net", "com.orvo.gs.async.AsyncOpManager": "test.Operations",
             "com.orvo.gs.analytics.Analytics": "test.Facts", "com.orvo.gs.popup.PopupFactory": "test.Sheets",
             "com.orvo.gs.crm.CustomerRelationshipManager": "com.orvo.gs.crm.DefaultCustomerRelationshipManager"}})"),
                 [](bool) {});
    // Asking for the service here, and letting a twentieth of a second pass in five steps, gets
    // its first request to Net before a test begins. offer() needs that request to answer.
    gs::GS::api().service<gs::CustomerRelationshipManager>();
    for (int i = 0; i < 5; ++i) pass(0.01);
  }
  // The services go first, as they may still use the runtime. The platform points at the timers
  // and the system of this fixture, so it has to be emptied before they are destroyed.
  ~Promotions() override {
    gs::GS::reset();
    gs::Runtime::current = nullptr;
    OrvoMobile::end();
    NativePlatform::current = {};
  }
  // The clock moves first, so that timers and system see the new time. However long the time, it's
  // one leap with a single update.
  void pass(double seconds) {
    clock.advance(seconds);
    timers.update();
    system.update();
  }
  Net& net() { return dynamic_cast<Net&>(*gs::GS::api().service<gs::HttpManager>()); }
  Operations& operations() { return dynamic_cast<Operations&>(*gs::GS::api().service<gs::AsyncOpManager>()); }
  // Takes the text away, so each call gives only what was reported since the one before.
  std::string told() {
    return std::exchange(dynamic_cast<Facts&>(*gs::GS::api().service<gs::Analytics>()).told, {});
  }
  gs::CustomerRelationshipManager& offers() {
    return *gs::GS::api().service<gs::CustomerRelationshipManager>();
  }
  // Answers the latest request and forgets all of them, so a later count of requests starts at
  // zero. Each user has seen the event "old" three times already. The assertion leaves only this
  // function, not the test that called it.
  void offer(const char* events, const char* triggers) {
    ASSERT_FALSE(net().asked.empty());
    net().asked.back()->onSuccess({200, rt::join(R"({"user": {"total": {"old": 3}}, "events": )", events,
                                                 R"(, "triggers": )", triggers, "}")});
    net().asked.clear();
  }
  // Null if the trigger has nothing to offer.
  rt::Ref<CustomerRelationshipEvent> check(const char* trigger) {
    return offers().checkForEvent(trigger).instance<CustomerRelationshipEvent>();
  }
  // "-" for nothing.
  std::string chosen(const char* trigger, int times = 1) {
    // Each round is a real request to the trigger, so it moves sequences on and counts towards
    // delays.
    std::string all;
    for (int i = 0; i < times; ++i) {
      const auto event = check(trigger);
      all += event ? event->eventId() : "-";
    }
    return all;
  }
  // The event must have a popup already, since the pointer isn't checked.
  static Sheet& sheet(const CustomerRelationshipEvent& event) { return dynamic_cast<Sheet&>(*event.popup()); }

  // The order matters: the timers hold the clock and the system needs the path of the folder.
  rt::TestFolder folder;
  rt::Clock clock;
  rt::Timers timers{clock};
  rt::System system{"test", {folder.path(), folder.path()}};
  rt::Ref<rt::EventDispatcher> application = rt::make<rt::EventDispatcher>();
};

TEST_F(Promotions, AreShownCountedAndReported) {
  ASSERT_EQ(net().asked.size(), 1u);
  EXPECT_TRUE(net().asked[0]->url.starts_with("https://offers/crm/v2/v/v")) << net().asked[0]->url;
  // The link is filled from the inside out: "of" gives "level", so the outer part becomes
  // state.level, which is 12. A name that doesn't exist becomes "null".
  offer(
      R"({"a": {"type": "sale", "runTime": 3600000, "completes": 1, "limits": {"total": 2},
                  "clientLimitations": ["state.level > 10"], "overrides": {"map": [["data.price", 1]]},
                  "data": {"price": 5, "of": "level", "link": "https://x/?who={{eventId}}&l={{state.{{event.data.of}}}}&n={{gone.x}}"}}})",
      R"({"map": {"type": "rand", "events": [{"id": "a", "weight": 1}]}, "win": {"type": "seq", "events": ["a"]}})");
  const auto event = check("map");
  // hasNext() also moves on to the next event, so the second call says that there was only one.
  ASSERT_TRUE(event && event->hasNext() && !event->hasNext());
  // "runTime" is in milliseconds and the time left in seconds: 3600000 make 3600.
  EXPECT_EQ(event->timeLeft(), 3600);
  // The override has replaced the 5 in the data.
  EXPECT_EQ(event->data()["price"], 1);
  EXPECT_EQ(event->data()["link"], "https://x/?who=a&l=12&n=null");
  // Being added twice counts as seen once, which the single CRM_PROMO_SEEN below shows. From then
  // on the link also has a click_id.
  sheet(*event).stage->dispatchEventWith("addedToStage");
  sheet(*event).stage->dispatchEventWith("addedToStage");
  EXPECT_NE(event->data()["link"].text().find("&n=null&click_id="), std::string::npos);
  // The second press isn't reported; there is one CRM_PROMO_CLICKED for both.
  for (int i = 0; i < 2; ++i) sheet(*event).click("buy");
  event->complete();
  EXPECT_EQ(told(), "CRM_PROMO_SEEN \nCRM_PROMO_CLICKED buy\nCRM_PROMO_COMPLETED comp_sale\n");
  // One request for the showing and one for the completion, in this order. offer() had cleared the
  // list before.
  ASSERT_EQ(net().asked.size(), 2u);
  EXPECT_EQ(parseJson(net().asked[0]->body.text())["hasTimer"], true);
  EXPECT_TRUE(net().asked[1]->url.ends_with("/completed"));
  // Another trigger leads to the same event. One showing is within the limit of two, so it's the
  // one completion that ends it.
  EXPECT_EQ(chosen("win"), "-") << "once is enough";

  // A link may ask for others.
  net().asked.clear();
  Phone::current->callGame("onOpenURL", {"velloran://CRM/RESET/tester=1/"});
  ASSERT_EQ(net().asked.size(), 1u);
  EXPECT_NE(net().asked[0]->url.find("tester=1"), std::string::npos) << net().asked[0]->url;
  Phone::current->callGame("onOpenURL", {"velloran://CRM?eventId=a"});
  EXPECT_EQ(told(), "CRM_PROMO_REENGAGE \n");
}

TEST_F(Promotions, ComeInTheirOrderAndWithinTheirBounds) {
  // Each event has one reason to be passed over, or none: a start far in the future, a popup whose
  // file can't be had, a delay, a limit that is used up, or a link to another trigger.
  offer(
      R"({"a": {}, "b": {"cooldown": 60000}, "c": {}, "late": {"startTime": 9e15}, "lost": {"popup": {"url": "gone"}},
            "third": {"delay": {"slow": 2}}, "old": {"limits": {"total": 3}}, "loop": {"linkedTrigger": "loops"},
            "linked": {"linkedTrigger": "slow"}})",
      R"({"turn": {"type": "seq", "events": ["late", "a", "b", "c"]}, "all": {"type": "wat", "events": ["lost", "a", "c"]},
            "slow": {"type": "seq", "events": ["third"]}, "loops": {"type": "seq", "events": ["loop"]},
            "none": {"type": "rand", "events": [{"id": "old", "weight": 1}, {"id": "a", "weight": 0}]},
            "odd": {"type": "x"}, "via": {"type": "seq", "events": ["linked"]}})");
  // "late" hasn't started and is skipped. The fourth request begins again at "a".
  EXPECT_EQ(chosen("turn", 4), "abca");
  // With the type "wat" the events come as a chain, one after the other. "lost" drops out because
  // its file isn't valid.
  const auto chain = check("all");
  std::string shown;
  while (chain->hasNext()) shown += chain->eventId();
  EXPECT_EQ(shown, "ac");
  // "via" leads to "linked", which depends on "slow", and that has only "third", which is held
  // back until the trigger has been asked for twice.
  EXPECT_FALSE(offers().isEventAvailable("via"));
  EXPECT_FALSE(offers().isEventAvailable("slow"));
  // Two requests are refused and the third succeeds. The questions to isEventAvailable() above
  // weren't counted, or it would have come sooner.
  EXPECT_EQ(chosen("slow", 3), "--third");
  EXPECT_TRUE(offers().isEventAvailable("via"));
  // "old" has had its three showings and "a" has no weight, so "none" is left with nothing. The
  // event of "loops" links back to its own trigger and has to be refused instead of followed for
  // ever.
  for (const char* trigger : {"none", "odd", "loops", "nobody"}) EXPECT_EQ(chosen(trigger), "-") << trigger;
}

TEST_F(Promotions, ComeAgainAfterHalfAnHourAway) {
  offer(R"({"a": {"limits": {"session": 1}}})", R"({"map": {"type": "seq", "events": ["a"]}})");
  const auto event = check("map");
  ASSERT_TRUE(event && event->hasNext());
  // This showing uses up the one that a session allows.
  sheet(*event).stage->dispatchEventWith("addedToStage");
  // Half an hour is 1800 seconds. 1700 away keep the old session and 1900 begin a new one, in
  // which the event may come again.
  for (const auto& [seconds, found] : {std::pair(1700, "-"), {1900, "a"}}) {
    application->dispatchEventWith("deactivate");
    pass(seconds);
    application->dispatchEventWith("activate");
    EXPECT_EQ(chosen("map"), found) << seconds;
  }
}

// Each of the 40 triggers lists its event twice, and that event links to the next trigger.
// Following every way anew would take 2 to the power of 40 steps, about a trillion, so the test
// ends in time only if each answer is remembered.
TEST_F(Promotions, AreAskedOnceHoweverManyLeadToThem) {
  std::string events, triggers;
  for (int i = 0; i < 40; ++i) {
    const std::string trigger = rt::join("\"t", i, "\": "),
                      entry = rt::join(R"({"id": "e)", i, R"(", "weight": 1})");
    // Every entry ends in a comma, and the ones for "last" and "t40" below close the lists.
    events += rt::join("\"e", i, R"(": {"linkedTrigger": "t)", i + 1, "\"}, ");
    triggers += trigger + R"({"type": "rand", "events": [)" + entry + ", " + entry + "]}, ";
  }
  offer(("{" + events + R"("last": {}})").c_str(),
        ("{" + triggers + R"("t40": {"type": "seq", "events": ["last"]}})").c_str());
  EXPECT_EQ(chosen("t0"), "e0");
}

// As many as a server likes to list, of the largest size.
TEST_F(Promotions, HaveTheirPicturesHoweverManyThereAre) {
  // The real factory, made by hand, since the fixture's services use Sheets. Its requests still go
  // to Net.
  const auto pictures = rt::make<CachingPopupFactory>(gs::GS::api().service<gs::SystemServices>(),
                                                      gs::GS::api().service<gs::CacheManager>(),
                                                      gs::GS::api().service<gs::HttpManager>());
  // At four bytes a point, one such picture takes 8 MB once it's unpacked, and all thirty take 240
  // MB.
  const std::string picture = rt::Bitmap(2048, 1024).png();
  PopupFactory::Files files;
  for (int i = 0; i < 30; ++i) files.push_back(rt::join("https://pictures/", i, ".png"));
  pictures->updateFileCache(files);
  // The list is taken out before anything is answered, as an answer may lead to new requests and
  // the list would grow under the loop. The service's own first request is in it too, hence the
  // check of the address.
  for (const auto& request : std::exchange(net().asked, {}))
    if (request->url.starts_with("https://pictures/")) request->onSuccess({200, picture});
  EXPECT_TRUE(pictures->filesLoaded(files));
}

TEST_F(Promotions, TakeACodeAsOftenAsItIsTried) {
  offer(R"({"code": {"type": "deep_link", "data": {"type": "promo_code"}}})",
        R"({"menu": {"type": "seq", "events": ["code"]}})");
  const auto event = check("menu");
  Sheet& popup = sheet(*event);
  std::string redeemed, heard;
  // Whoever hears of a code can refuse it by setting "isUsed" in the data of the event. This one
  // takes "B" once and refuses it afterwards.
  event->on(CustomerRelationshipEvent::CODE_REDEEMED, *event, [&](rt::Event& got) {
    if (redeemed == "B") return rt::Value(got.data()).set("isUsed", true);
    redeemed += got.data()["code"].text();
  });
  popup.on(PopupEvent::BUTTON_CLICK, popup, [&](rt::Event& got) { heard += got.data()["id"].text() + ' '; });
  // The answer is set before the click, so the whole exchange happens within click() and "seen" is
  // complete when this returns.
  const auto attempt = [&](const char* code, const char* answer) {
    popup.seen.clear();
    popup.typed = code;
    operations().answer = parseJson(answer);
    popup.click("ok");
    return popup.seen;
  };
  EXPECT_EQ(attempt("", "{}"), "-ok +loading +err_action_btn -message +err_invalid ");
  // An "_error" in the answer is shown as trouble with the connection, not as a wrong code.
  EXPECT_EQ(attempt("A", R"({"_error": {"message": "no net"}})"),
            "-ok +loading +err_action_btn -message +err_connection ");
  // It claims success, but with an amount of 2.5 and no code. It's treated as invalid, and nobody
  // hears of a code.
  EXPECT_EQ(
      attempt("A", R"({"r": {"success_state": "success", "items": [{"amount": 2.5, "subtype": "x"}]}})"),
      "-ok +loading +err_action_btn -message +err_invalid ");
  EXPECT_EQ(redeemed, "");
  const char* accepted =
      R"({"r": {"success_state": "success", "code": "B", "items": [{"amount": 2, "subtype": "x"}]}})";
  EXPECT_EQ(attempt("B", accepted), "-ok +loading -message +success ");
  // The code that was typed is what the server gets.
  EXPECT_EQ(operations().asked["code"], "B");
  EXPECT_EQ(redeemed, "B") << "before the popup is closed";
  // The server accepts it again, but the listener says that it's used, so the player sees an error
  // instead of success.
  EXPECT_EQ(attempt("B", accepted), "-ok +loading +err_action_btn -message +err_used ");
  // Drops what the attempts left, so that only the closing is checked: it passes on "ok" before
  // "close".
  heard.clear();
  popup.click("close");
  EXPECT_EQ(heard, "ok close ");
  // The items of the accepted answer are now in the data of the event.
  EXPECT_EQ(event->data()["items"].size(), 1u);
}

// The server has used it up.
TEST_F(Promotions, HearOfACodeAfterTheirPopupWasClosed) {
  offer(R"({"code": {"type": "deep_link", "data": {"type": "promo_code"}}})",
        R"({"menu": {"type": "seq", "events": ["code"]}})");
  std::string redeemed;
  {
    const auto event = check("menu");
    // The application owns the listener, since it has to be there after the event and the popup
    // are let go at the end of this block.
    event->on(CustomerRelationshipEvent::CODE_REDEEMED, *application,
              [&](rt::Event& got) { redeemed += got.data()["code"].text(); });
    sheet(*event).typed = "B";
    // No answer is set, so the operation keeps its callback and the popup is closed while the
    // request is still open.
    for (const char* button : {"ok", "close"}) sheet(*event).click(button);
    event->popup()->dispose();
  }
  // Taking the callback out also lets go of whatever it holds, once it has run.
  std::exchange(operations().late, {})(parseJson(
      R"({"r": {"success_state": "success", "code": "B", "items": [{"amount": 2, "subtype": "x"}]}})"));
  EXPECT_EQ(redeemed, "B");
}

TEST_F(Promotions, OfANewerAnswerStay) {
  // Kept by hand, as offer() answers only the latest request and then clears the list.
  const auto first = net().asked.back();
  pass(1);
  // A new language asks for the offers again while the first request is still open.
  gs::GS::api().setGameLocale("fr");
  ASSERT_EQ(net().asked.size(), 2u);
  pass(1);
  offer(R"({"new": {}})", R"({"t": {"type": "seq", "events": ["new"]}})");
  // An old answer must not replace the newer one, whether it can be read, with no triggers in it,
  // or not.
  for (const char* late : {R"({"user": {}, "triggers": {}})", "<html>"}) first->onSuccess({200, late});
  EXPECT_EQ(chosen("t"), "new");
  // Only two seconds have passed since the start, so coming back to the game sends no new request.
  application->dispatchEventWith("activate");
  EXPECT_TRUE(net().asked.empty()) << "once a minute is enough";
}

}  // namespace
}  // namespace match::promotions
