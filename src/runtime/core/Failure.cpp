#include "runtime/core/Failure.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <cstdio>
#include <cstdlib>
#include <memory>

#include "runtime/core/Log.h"

namespace {

constexpr int mostCalls = 32;

// Whoever catches an error comes too late to see where it was thrown.
thread_local void* throwers[mostCalls];
thread_local int depth = 0;

}  // namespace

// Every throw of the program passes here on its way to the language's own.
void __cxxabiv1::__cxa_throw(void* error, std::type_info* type, void (*destroy)(void*)) {
  depth = backtrace(throwers, mostCalls);
  static const auto next = reinterpret_cast<decltype(&__cxa_throw)>(dlsym(RTLD_NEXT, "__cxa_throw"));
  next(error, type, destroy);
  std::abort();
}

namespace rt {
namespace {

std::string readable(const char* name) {
  int status = 0;
  const std::unique_ptr<char, void (*)(void*)> text(abi::__cxa_demangle(name, nullptr, nullptr, &status),
                                                    std::free);
  return text ? text.get() : name;
}

// The function, or else the place in its file, which addr2line understands.
std::string callerAt(void* place) {
  Dl_info where{};
  if (!dladdr(place, &where) || !where.dli_fname) return "?";
  if (where.dli_sname) return readable(where.dli_sname);
  const std::string file = where.dli_fname;
  char offset[32];
  std::snprintf(offset, sizeof offset, "+0x%zx",
                static_cast<size_t>(static_cast<char*>(place) - static_cast<char*>(where.dli_fbase)));
  return file.substr(file.rfind('/') + 1) + offset;
}

}  // namespace

std::string typeName(const std::type_info& type) {
  return readable(type.name());
}

void Failure::report(std::string place) {
  Failure failure{std::move(place)};
  if (const std::type_info* type = abi::__cxa_current_exception_type()) failure.type = typeName(*type);
  // The first one is the hook itself.
  for (int i = 1; i < depth; ++i) failure.stack += "\n\tat " + callerAt(throwers[i]);
  try {
    throw;
  } catch (const std::exception& error) {
    failure.error = &error;
  } catch (...) {
  }
  logError("in ", failure.place, ": ", failure.type, ": ", failure.error ? failure.error->what() : "",
           failure.stack);
  if (!listener) return;
  try {
    listener(failure);
  } catch (...) {
    logError("whoever hears of errors has failed too");
  }
}

}  // namespace rt
