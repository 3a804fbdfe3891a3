#pragma once

#include <exception>
#include <functional>
#include <string>
#include <typeinfo>

namespace rt {

// Something that was thrown and that nobody had expected. Whoever catches it so that the others can go on
// reports it.
struct Failure {
  // Where it was caught, such as "a timer".
  std::string place;
  // As long as it is being caught; none for what isn't an error, such as a thrown number.
  const std::exception* error = nullptr;
  std::string type;
  // Who had called whom when it was thrown, the innermost first, each behind "\n\tat ". The same fault gives
  // the same text.
  std::string stack;

  // What is being caught, to the log and to the listener: only within a `catch`.
  static void report(std::string place);
  // Makes a call whose error must cost nobody else anything.
  template <class Call>
  static void guard(const char* place, const Call& call) {
    try {
      call();
    } catch (...) {
      report(place);
    }
  }
  // One for the whole program, such as the reporter of crashes.
  static inline std::function<void(const Failure&)> listener;
};

// "match::Till"
std::string typeName(const std::type_info& type);

}  // namespace rt
