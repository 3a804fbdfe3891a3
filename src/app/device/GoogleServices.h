/*
 * Offers sign-in, boards and achievements as static functions over one shared object. Orders go
 * through call() to the extension; what the extension reports comes in by onCall() and goes out to
 * listeners through the dispatcher.
 */
#pragma once

#include <functional>
#include <string_view>

#include "app/device/NativeExtension.h"

namespace match {

// Google's boards and achievements on an Android phone. Where there are none every order does nothing, and
// nobody is signed in.
class GoogleServices : public rt::Object, public ExtensionOwner {
 public:
  // One of their screens was closed.
  static constexpr std::string_view EVENT_POPUP_CLOSED = "event_popup_closed";
  // Why a sign-in has failed.
  static constexpr int ERROR_NETWORK_FAILURE = 100, ERROR_APP_MISCONFIGURED = 101, ERROR_CANCELLED = 102;
  using Answer = std::function<void(const rt::Value&)>;

  // Makes the object ahead of time; otherwise the first order or listener does so.
  static void init() { current(); }
  // The listeners go with the object, and the next use starts without them.
  static void end() { _current = nullptr; }

  static void signIn(Answer success = {}, Answer failure = {});
  static void signOut() { call("signOut"); }
  static bool isSignedIn() { return bool(call("isSignedIn")); }
  static void submitScore(std::string_view board, double score) { call("submitScore", {board, score}); }
  static void showLeaderboard(std::string_view board) { call("showLeaderboard", {board}); }
  static void showAchievements() { call("showAchievements"); }
  static void unlockAchievement(std::string_view id) { call("unlockAchievement", {id}); }
  static void incrementAchievement(std::string_view id, int steps) {
    call("incrementAchievement", {id, steps});
  }

  // A listener is named by its type, member and owner. removeEventListener() takes the same three,
  // so there is no handle to keep.
  template <auto Member, class Owner>
  static void addEventListener(std::string_view type, Owner& owner) {
    current()._events->template on<Member>(type, owner);
  }
  template <auto Member, class Owner>
  static void removeEventListener(std::string_view type, Owner& owner) {
    current()._events->template off<Member>(type, owner);
  }

  rt::Value onCall(std::string_view method, const rt::Value::List& arguments) override;

 protected:
  void onCreated() override;

 private:
  static GoogleServices& current();
  static rt::Value call(std::string_view function, const rt::Value::List& arguments = {});

  static inline rt::Ref<GoogleServices> _current;
  // Made together with the object, so it's there before onCreated() sets up the extension that may
  // call onCall().
  const rt::Ref<rt::EventDispatcher> _events = rt::make<rt::EventDispatcher>();
  // Empty until onCreated() has run; call() uses it without a check.
  rt::Ref<NativeExtension> _services;
};

}  // namespace match
