#pragma once

#include "model/BoardPresenter.h"
#include "view/AbstractGameView.h"

namespace match {

// The board in play, and how its rules are seen: it turns each of their requests into something on the
// animation queue, and tells the board when all of it has been shown.
class GameView : public AbstractGameView, public BoardPresenter {
 public:
  GameView(ViewServices& services, rt::Ref<rt::Container> container);

  // Above the pieces, deaf to touches.
  void addEffect(rt::Ref<rt::DisplayObject> effect);
  rt::Container& effects() const { return *_effects; }

  AbstractBoard* shownBoard() const override;
  void clear() override;
  void initClipRect() override;
  void buildMask() override;

  void setBoard(Board* board) override;
  bool isComplete() const override;
  void queueEmpty() override;
  void addPosition(GameObject& piece, int x, int y) override;
  void fall(GameObject& piece, const DropPath& path, int distance) override;
  void explode(GameObject& piece) override;
  void play(GameObject& piece, AnimationType type, GameObject* other, Call done) override;
  void refuse(GameObject* first, GameObject* second) override;
  bool colorSplashersComplete() const override;
  void delayedCall(double seconds, rt::Object& owner, Call call) override;
  void flyStar(GameObject& piece, Call landed) override;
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

 protected:
  void onDispose() override;

 private:
  rt::Ref<rt::Container> _effects;
};

}  // namespace match
