/*
 * Checks the scheme and the form of an address and then hands it to an opener, by default the
 * desktop's own command. An address that fails either check is logged and never reaches the
 * opener.
 */
#include "runtime/system/Links.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <thread>

#include "runtime/core/Log.h"

extern char** environ;

namespace rt {
namespace {

std::string schemeOf(std::string_view address) {
  // Without a colon the whole text counts as the scheme, which the size check in open turns down.
  std::string scheme(address.substr(0, address.find(':')));
  for (char& letter : scheme) {
    if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter + 32);
  }
  return scheme;
}

bool openWithSystem(const std::string& address) {
  // Local copies, because the argument array wants pointers to writable text.
  std::string program = "xdg-open", argument = address;
  char* command[] = {program.data(), argument.data(), nullptr};
  pid_t child = 0;
  if (posix_spawnp(&child, command[0], nullptr, nullptr, command, environ) != 0) return false;
  // Some desktops keep the command running as long as the browser.
  std::thread([child] { waitpid(child, nullptr, 0); }).detach();
  return true;
}

}  // namespace

Links::Links() : _opener(openWithSystem) {}

bool Links::open(std::string_view address, const std::vector<std::string>& ownSchemes) {
  std::string scheme = schemeOf(address);
  bool isAllowed = scheme == "http" || scheme == "https" ||
                   std::any_of(ownSchemes.begin(), ownSchemes.end(), [&](const std::string& own) {
                     return !own.empty() && schemeOf(own) == scheme;
                   });
  bool isPlain =
      address.size() > scheme.size() &&
      std::none_of(address.begin(), address.end(), [](unsigned char letter) { return letter <= ' '; });
  if (!isAllowed || !isPlain) {
    logWarning("An address was not opened, for its scheme or its form: ", scheme.substr(0, 40));
    return false;
  }
  return _opener(std::string(address));
}

}  // namespace rt
