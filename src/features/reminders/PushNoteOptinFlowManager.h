#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "app/AbstractPersistableObject.h"
#include "features/GameQuestions.h"
#include "runtime/core/Clock.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

class User;

// Knows when it's a good moment to ask whether the game may remind the player: before the device itself asks,
// since that does so only once. "pushNoteOptinFlowConfig" says when. Who has answered the device, or has said
// no three times, isn't asked any more; a new version begins to count anew.
//
// It asks once in a run; only those whose lives keep running out are asked again.
class PushNoteOptinFlowManager final : public AbstractPersistableObject<PushNoteOptinFlowManager> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.PushNoteOptinFlowManager";
  static constexpr int DECLINE_THRESHOLD = 3;
  // The friends are spoken of at random only from here on.
  static constexpr int LEVEL_TEXT_THRESHOLD = 500;

  struct Services {
    rt::EventDispatcher& bus;
    const rt::Clock& clock;
    GameQuestions& questions;
    User& user;
    std::function<void(const std::string& textKey)> ask;
  };
  explicit PushNoteOptinFlowManager(const Services& services) : _services(services) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  static bool popupFlowShow();
  // Asks if there is a reason to; whether it did.
  bool showPopup();

  // ## Reasons to ask, which wait for their turn
  int oolAppearanceCount() const { return _oolAppearanceCount; }
  void setOolAppearanceCount(int count) { keep(_oolAppearanceCount, count); }
  void setConnectedToFacebook(bool is) { keep(_connectedToFacebook, is); }
  void setEventExpired(bool is) { keep(_eventExpired, is); }

  int declineCount() const { return _declineCount; }
  void setDeclineCount(int count) { keep(_declineCount, count); }

  static std::span<const Field<PushNoteOptinFlowManager>> fields();

 protected:
  void onCreated() override;

 private:
  template <class T>
  void keep(T& field, T value) {
    field = value;
    store();
  }
  bool mayAsk() const;
  // The place of the text to ask with; none without a reason.
  int dueText();
  int dueTextByLevelOrTime();
  int randomText() const;

  Services _services;
  int _oolAppearanceCount = 0;
  bool _connectedToFacebook = false, _eventExpired = false;
  int _lastLevelCompleted = 0, _lastLevelShown = 0;
  std::string _lastPromptShown;
  // In seconds since 1970.
  double _lastTimeShown = 0;
  int _declineCount = 0;
  // Of the config's levels, those that have had their question.
  std::vector<int> _levelsShownList;
  bool _isShown = false;
};

}  // namespace match
