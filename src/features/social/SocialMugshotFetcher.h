#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "assets/AssetManager.h"
#include "features/GameQuestions.h"
#include "features/social/SocialUtil.h"
#include "runtime/system/Http.h"

namespace match {

// Brings the faces of players from their addresses, each once, and keeps them. An address is one of the web,
// or a file of the game's content. Other players' devices may have sent it, so what comes from there may be
// anything.
class SocialMugshotFetcher final : public rt::Object {
 public:
  // A texture, and the address that it was asked for by.
  using Callback = std::function<void(const rt::Value&, std::string_view)>;
  struct Services {
    rt::Timers& timers;
    rt::Http& http;
    rt::Folder& content;
    const AssetManager& assets;
    GameQuestions& questions;
  };

  explicit SocialMugshotFetcher(const Services& services);
  ~SocialMugshotFetcher() override;
  // None without a game.
  static SocialMugshotFetcher* current();

  // At once when it's there already; a plain face for whoever has none.
  void fetchMugshot(std::string_view photoUrl, Callback callback);
  // By a record of the network.
  void fetchMugshotById(const rt::Value& data, Callback callback) {
    fetchMugshot(SocialUtil::photoUrl(data), std::move(callback));
  }

  // Some networks give the same faces other addresses each time they are asked. Whatever else is wanted again
  // comes again.
  void keepOnly(const std::set<std::string>& addresses);

 private:
  void load(const std::string& address);
  void onLoaded(const std::string& address, const std::string& bytes);
  void answer(const std::string& address);
  rt::Value pictureOf(const std::string& address) const;

  const Services _services;
  // None for what is no picture.
  std::map<std::string, rt::Ref<rt::Texture>, std::less<>> _pictures;
  std::map<std::string, std::vector<Callback>, std::less<>> _waiting;
};

}  // namespace match
