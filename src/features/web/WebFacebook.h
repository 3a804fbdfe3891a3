#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "features/social/ISocialLibrary.h"
#include "runtime/core/Clock.h"
#include "runtime/page/Page.h"

namespace match {

// The friends' network as a page in a browser has it, where its kit is called `FB`. The page needs nothing of
// the game's: what stands between the kit and the game, the game writes into it.
class WebFacebook : public rt::Object {
 public:
  using Answer = ISocialLibrary::Answer;
  using Texts = ISocialLibrary::Texts;

  WebFacebook(rt::Page& page, const rt::Clock& clock, SocialSession& session);

  void init();
  void login();
  void logout();
  void requestNewPermissions(const Texts& permissions, Answer answer);
  // Opens a dialog of the network.
  void ui(const rt::Value& params, Answer answer);
  void api(std::string_view path, Answer answer, const rt::Value& params = nullptr,
           std::string_view method = {});

  const std::string& bridgeId() const { return _bridgeId; }

 private:
  std::string stamp(char between);
  std::string pageScript() const;
  void callJSFB(std::string_view method, const rt::Value& arguments, Answer answer);
  void jsCallback(const std::string& id, const rt::Value& response);

  rt::Page& _page;
  const rt::Clock& _clock;
  SocialSession& _session;
  std::string _bridgeId;
  std::map<std::string, Answer, std::less<>> _waiting;
};

}  // namespace match
