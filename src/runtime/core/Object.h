#pragma once

#include <cstdint>
#include <type_traits>
#include <utility>

namespace rt {

class Class;
class Object;

// Something that an object has started and that must end with it: a subscription, a timer, a tween.
class Tie {
 public:
  Tie() = default;
  Tie(const Tie&) = delete;
  Tie& operator=(const Tie&) = delete;
  virtual ~Tie() { untie(); }

  Object* owner() const { return _owner; }
  void tieTo(Object& owner);
  void untie();

 protected:
  // The owner was released or disposed; this tie is already off it and may delete itself.
  virtual void ownerEnded() = 0;

 private:
  friend class Object;
  Object* _owner = nullptr;
  Tie* _previous = nullptr;
  Tie* _next = nullptr;
};

// Base of everything that lives longer than a call. It is counted (one thread, no atomics) and disposed once.
// `release()` ends what it started and leaves it ready to be set up again, `dispose()` does so for good.
// Letting go of the last Ref disposes. An object on the stack or inside another one works too.
class Object {
 public:
  Object() = default;
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;
  virtual ~Object();

  void release();
  void dispose();
  // True from the moment that disposal has begun.
  bool isDisposed() const { return _disposed; }

  // The table of names for layouts, tweens and saved data; see Class.h.
  static const Class& type();
  virtual const Class& classInfo() const { return type(); }

  // While one exists, what nobody holds any more stays in memory, disposed, until the last of them is gone.
  // It is for whoever makes calls without knowing whose they are: such a call may end the very object that it
  // belongs to.
  class Linger {
   public:
    Linger() { ++_depth; }
    Linger(const Linger&) = delete;
    Linger& operator=(const Linger&) = delete;
    ~Linger();

   private:
    friend class Object;
    static inline int _depth = 0;
  };

 protected:
  // Set-up that subclasses override belongs here: it runs when the whole object exists (see `make`).
  virtual void onCreated() {}
  // Overriders call their base last. Both run before the object's subscriptions, timers and tweens end.
  virtual void onRelease() {}
  virtual void onDispose() {}

 private:
  friend class Tie;
  template <class T>
  friend class Ref;
  template <class T>
  friend class Weak;
  template <class T, class... Args>
  friend auto make(Args&&... args);

  struct Anchor {
    Object* target;
    uint32_t count;
  };

  void retain() { ++_count; }
  void letGo() {
    if (--_count == 0) end();
  }
  void end();
  void endTies();
  void cutAnchor();
  Anchor* anchor();
  static void dropAnchor(Anchor* anchor);

  uint32_t _count = 1;
  bool _disposed = false;
  bool _lingers = false;
  Tie* _ties = nullptr;
  Anchor* _anchor = nullptr;
};

// A counted link that keeps its target alive.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : _target(target) { retain(); }
  Ref(const Ref& other) : _target(other._target) { retain(); }
  Ref(Ref&& other) noexcept : _target(std::exchange(other._target, nullptr)) {}
  template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
  Ref(const Ref<U>& other) : _target(other.get()) {
    retain();
  }
  template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
  Ref(Ref<U>&& other) noexcept : _target(other.detach()) {}
  ~Ref() { drop(); }

  Ref& operator=(Ref other) noexcept {
    std::swap(_target, other._target);
    return *this;
  }

  // Takes over the count that a new object starts with.
  static Ref adopt(T* target) {
    Ref ref;
    ref._target = target;
    return ref;
  }
  T* detach() { return std::exchange(_target, nullptr); }

  T* get() const { return _target; }
  T* operator->() const { return _target; }
  T& operator*() const { return *_target; }
  explicit operator bool() const { return _target != nullptr; }
  template <class U>
  bool operator==(const Ref<U>& other) const {
    return _target == other.get();
  }
  bool operator==(const T* other) const { return _target == other; }
  bool operator==(std::nullptr_t) const { return _target == nullptr; }

 private:
  void retain() {
    if (_target) static_cast<Object*>(const_cast<std::remove_const_t<T>*>(_target))->retain();
  }
  void drop() {
    if (_target)
      static_cast<Object*>(const_cast<std::remove_const_t<T>*>(std::exchange(_target, nullptr)))->letGo();
  }

  T* _target = nullptr;
};

// A link back: keeps nothing alive and reads as none once its target is disposed.
template <class T>
class Weak {
 public:
  Weak() = default;
  Weak(std::nullptr_t) {}
  Weak(T* target) { point(target); }
  Weak(const Ref<T>& target) { point(target.get()); }
  Weak(const Weak& other) : _anchor(other._anchor) {
    if (_anchor) ++_anchor->count;
  }
  Weak(Weak&& other) noexcept : _anchor(std::exchange(other._anchor, nullptr)) {}
  ~Weak() {
    if (_anchor) Object::dropAnchor(_anchor);
  }
  Weak& operator=(Weak other) noexcept {
    std::swap(_anchor, other._anchor);
    return *this;
  }

  T* get() const { return _anchor && _anchor->target ? static_cast<T*>(_anchor->target) : nullptr; }
  T* operator->() const { return get(); }
  T& operator*() const { return *get(); }
  explicit operator bool() const { return get() != nullptr; }
  bool operator==(const T* other) const { return get() == other; }

 private:
  void point(T* target) {
    if (!target) return;
    Object* object = target;
    if (object->isDisposed()) return;
    _anchor = object->anchor();
    ++_anchor->count;
  }

  Object::Anchor* _anchor = nullptr;
};

// Makes an object, then runs its set-up. The only way to create what lives on the heap.
template <class T, class... Args>
auto make(Args&&... args) {
  Ref<T> made = Ref<T>::adopt(new T(std::forward<Args>(args)...));
  static_cast<Object*>(made.get())->onCreated();
  return made;
}

}  // namespace rt
