#pragma once

#include "model/BoardPresenter.h"
#include "model/RuleEndings.h"
#include "runtime/motion/Timeline.h"
#include "view/AbstractGameView.h"
#include "view/BoardPace.h"

namespace match {

class CompanionEffect;
class EndGameBonusEffect;
struct PathPoint;

// The board in play, and how its rules are seen: it turns each of their requests into something on the
// animation queue, and tells the board when all of it has been shown.
class GameView : public AbstractGameView, public BoardPresenter {
 public:
  GameView(ViewServices& services, rt::Ref<rt::Container> container);

  // Above the pieces, deaf to touches.
  void addEffect(rt::Ref<rt::DisplayObject> effect);
  rt::Container& effects() const { return *_effects; }
  // Below those, and cut off at the board's rim: whatever breaks leaves the panel free.
  void addBlast(rt::Ref<rt::DisplayObject> blast);
  rt::Container& blasts() const { return *_blasts; }
  // The rest of the bonus passes in a moment.
  void hurry() { _pace.hurry(); }

  AbstractBoard* shownBoard() const override;
  void clear() override;
  void initClipRect() override;
  void buildMask() override;

  bool isComplete() const override { return !_isAwaited; }
  void queueEmpty() override;
  void addPosition(GameObject& piece, int x, int y) override;
  void fall(GameObject& piece, const DropPath& path, int distance) override;
  void explode(GameObject& piece) override;
  void play(GameObject& piece, AnimationType type, GameObject* other, Call done, double seconds) override;
  void wait(double seconds, GameObject& piece, Call done) override;
  void breakModifier(GameObject& piece, GameObjectType type, bool isLast) override;
  void refuse(GameObject* first, GameObject* second) override;
  bool colorSplashersComplete() const override;
  void settle() override;
  void delayedCall(double seconds, rt::Object& owner, Call call) override;
  void flyStar(GameObject& piece, Call landed) override;
  void hop(std::string_view who, GameObject& piece, Call landed) override;
  void playSound(std::string_view key) override;
  void playVoice(std::string_view key) override;
  void shine(GameObject& piece, double delay) override;
  void wiggle(GameObject& piece) override;
  void playEffect(GameObject& piece, std::string_view effect) override;
  void slideOut(GameObject& piece, int x, int y) override;
  void hint(GameObject& first, GameObject& second) override;
  void showMatchScore(const MatchCombo& match, int points) override;
  void showObjectScore(GameObject& piece, std::string_view text, int fontSize) override;
  void added(GameObject& piece) override;
  void removed(GameObject& piece) override;
  void changed(GameObject& piece) override;
  void boardBuilt() override;
  void boardReset() override;
  void levelLoaded() override;

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  // ---- The turn
  void await();
  MoveManner passPortal(GameSprite& sprite, const PathPoint& inlet, const PathPoint& outlet,
                        const MoveManner& manner);
  void showBetween(GameSprite& sprite, double top, double bottom);
  GameSprite& addCopy(const GameObject& piece);
  void onSeen(int number);
  void tellEndings();
  void onPreComplete();
  void onComplete();

  void onEnterFrame(rt::Event& event);

  // ---- Beside it
  void nudge(const GameObject& piece, double x, double y);
  void endHint();
  rt::Point starsHome() const;
  void floatUp(rt::Point centre, MatchColor color, const std::string& text, int fontSize, double delay);
  void onTexturesRestored();

  rt::Ref<rt::Container> _effects, _blasts;
  rt::Ref<EndGameBonusEffect> _stars;
  rt::Ref<CompanionEffect> _companion;
  BoardPace _pace;
  // Look-alikes of pieces that are seen in two places at once, and what cuts them off at a portal's edge.
  // They last until the queue has run empty.
  std::vector<rt::Ref<GameObject>> _copies;
  std::vector<rt::Ref<rt::Container>> _windows;
  std::vector<rt::Ref<rt::Timeline>> _hint;
  std::vector<rt::Tween> _delayedCalls;

  // Pieces without hits left, in the order of their requests, and rules that are to go on.
  std::vector<rt::Ref<GameObject>> _broken;
  RuleEndings _endings;
  // The board has asked for something, and is still to hear that it has been shown.
  bool _isAwaited = false;
  // No rule goes on while a request is being made, nor within another rule.
  bool _isTelling = false;
  // A cell has become a hole: floor and mask are to follow.
  bool _hasNewHole = false;
};

}  // namespace match
