#pragma once

#include <string>

#include "app/device/Helpshift.h"

namespace match {

class Singleton;

// The one way to those who help players, whoever asks for it: the support kit's window, with what they need
// to know about the player, or a page in the browser.
struct SupportRequest {
  // Starts the kit, or what stands in for it, and answers `requestSupport` where there is any way to help.
  // Nobody sends messages to a child's phone, and one that can't get any can't be answered.
  static void join(Singleton& singleton);
  static void request();
  // When the kit's window can't be opened: the page, which is told what it is about, or a word that it isn't
  // possible now.
  static void fallBack(const rt::Value& about = {});

 private:
  static support::FAQWindow window();
  static bool openPage(const rt::Value& about);
};

}  // namespace match
