#pragma once

#include "features/GameQuestions.h"

namespace match {

class GrulokV2Context;

// Which of the boss's popups is due, and which the player has seen. It opens none itself: whoever has them
// gives it `open` and `giveUp`, and until then nothing is shown.
class GrulokV2View final : public rt::Object {
 public:
  enum class Popup : uint8_t {
    PHASE_ONE_INTRO,
    PHASE_ONE_IN_PROGRESS,
    PHASE_ONE_COMPLETE,
    PHASE_ONE_FAILED,
    PHASE_TWO_INTRO,
    PHASE_TWO_COMPLETE,
    PHASE_TWO_FAILED
  };
  // What the popup flow's entries name as their "type".
  static constexpr std::string_view GRULOK_V2_INTRO = "GrulokV2IntroPopup",
                                    GRULOK_V2_COMPLETE = "GrulokV2Complete",
                                    GRULOK_V2_FAILED = "GrulokV2Failed",
                                    GRULOK_V2_IN_PROGRESS = "GrulokV2InProgress";

  explicit GrulokV2View(GrulokV2Context& context) : _context(context) {}

  std::function<void(Popup)> open;
  // "Give up?", before a level of the duel is lost; what it is given runs when the player says yes. Whoever
  // says no is back where they were, before the board or the offer of more moves.
  std::function<void(GameQuestions::Then)> giveUp;

  // By itself, on the map. False when that one isn't due.
  bool showPopup(std::string_view popupName);
  // The badge: what fits, or the way to the boss's map and back.
  void onBadgePressed();
  // While the map is open and nothing else is, once a second: tells how it went as soon as the group's time
  // is up. True when it did.
  bool showTimeUp();

  // Stars fly to the badge; the popup flow waits for them.
  bool animatingStars = false;
  // How many are to fly there; they do so once.
  int takeStars();
  // The player hasn't been on his map yet.
  bool firstTimeEnterMap() const { return _firstTimeEnterMap; }
  void setFirstTimeEnterMap(bool is);

  // Who has lost a heart since his map was seen last in this run. Whoever asks has seen it.
  enum class Blow : uint8_t { NONE, GRULOK, POMO };
  Blow takeBlow();

  // ## What the context tells
  void onStartEvent();
  void onWinLevel();
  void onBroughtBack();
  void onTryAgain() { _phaseTwoIntroShown = false; }

  rt::Value getData() const;
  void recover(const rt::Value& data);

 private:
  bool showIntro();
  bool showInProgress(bool fromBadge);
  bool showComplete();
  bool showFailed();
  bool show(Popup popup);
  bool showOnce(bool& isShown, Popup popup);
  bool showDaily(bool& isShown, double& date, Popup popup);
  void track(std::string_view step) const;

  GrulokV2Context& _context;
  int _levelsWon = 0, _grulokLivesSeen = 0, _pomoLivesSeen = 0;
  // In this run: a prize that still waits is told of again in the next one.
  bool _phaseOneInProgressShown = false, _phaseOneCompleteShown = false, _phaseTwoCompleteShown = false,
       _phaseOneFailedShown = false;
  // ## Saved
  bool _firstTimeEnterMap = true, _phaseOneIntroShown = false, _phaseTwoIntroShown = false,
       _phaseTwoFailedShown = false;
  double _phaseTwoIntroDateShown = 0, _phaseTwoFailedDateShown = 0;
};

}  // namespace match
