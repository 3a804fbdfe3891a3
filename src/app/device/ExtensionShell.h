/*
 * Gives an extension one shared object, made at the first use, which holds the bridge to the
 * native side named by ID and CONTEXT. Each shell passes itself as the template argument, so each
 * has its own _current, and listeners are handed straight to its bridge.
 */
#pragma once

#include "app/device/NativeLibrary.h"

namespace match {

// An extension that needs no orders: once it's there, its native side does its work alone. It begins when
// somebody first asks for it.
template <class Shell>
class ExtensionShell : public rt::Object, public ExtensionOwner {
 public:
  static void init() { current(); }
  // A later call, even removeEventListener(), makes a new object and bridge without the earlier
  // listeners.
  static void end() { _current = nullptr; }
  static const ANEInfo* getANEInfo() { return current()._bridge->getANEInfo(); }

  template <auto Member, class Owner>
  static void addEventListener(std::string_view type, Owner& owner) {
    current()._bridge->template on<Member>(type, owner);
  }
  template <auto Member, class Owner>
  static void removeEventListener(std::string_view type, Owner& owner) {
    current()._bridge->template off<Member>(type, owner);
  }

 protected:
  // Shell's constants can be read here because the body of a template's member is compiled only
  // once Shell is complete; in a declaration of this class they couldn't be.
  void onCreated() override { _bridge = rt::make<NativeLibrary>(*this, Shell::ID, Shell::CONTEXT); }

 private:
  static ExtensionShell& current() {
    if (!_current) _current = rt::make<Shell>();
    return *_current;
  }

  static inline rt::Ref<ExtensionShell> _current;
  rt::Ref<NativeLibrary> _bridge;
};

struct QNFirebase final : ExtensionShell<QNFirebase> {
  static constexpr std::string_view ID = "com.quintara.qnfirebase", CONTEXT = "QNFirebase";
};

struct AndroidResources final : ExtensionShell<AndroidResources> {
  static constexpr std::string_view ID = "com.quintara.androidresources", CONTEXT = "AndroidResources";
};

struct AndroidSupport final : ExtensionShell<AndroidSupport> {
  static constexpr std::string_view ID = "com.quintara.androidsupport", CONTEXT = "AndroidSupport";
};

}  // namespace match
