#pragma once

#include "features/forgotten/EOCLeaderboardInstance.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// A row of the ranking: who it is, and either how many levels they have won or what their place would bring.
class LeaderBoardTabElement final : public BaseUiElement {
 public:
  LeaderBoardTabElement(const EOCLeaderboardInstance& board, rt::Value user);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void showRank() { show(false); }
  void showRewards() { show(true); }
  bool isOwn() const { return _isOwn; }
  // Of an entry, so short that it fits.
  static std::string nameOf(const rt::Value& user);

 protected:
  void onCreated() override;

 private:
  void show(bool rewards);
  void showPlace();
  void fillRewards(const rt::Value& rewards);
  void dressPomo();

  const rt::Value _user, _promised;
  const bool _isOwn;
  rt::Ref<rt::Container> _rankContainer, _rewards, _costume;
  rt::Ref<rt::DisplayObject> _highlight;
  rt::Ref<rt::Image> _userIcon;
  rt::Ref<rt::TextField> _userName, _ownName, _userScore, _rank;
};

}  // namespace match
