#pragma once

#include <vector>

#include "model/Board.h"
#include "runtime/stage/Container.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "view/ViewServices.h"

namespace match {

// The panel above the board: moves left, what is still to be done, and the score. It also calls out how a
// level ends.
class Hud : public rt::Container {
 public:
  static constexpr double WIDTH = 600, HEIGHT = 132;

  explicit Hud(ViewServices& services);

  void show(Board& board);
  void refresh(const Board& board);
  // The best that the player has made of this level, and their coins.
  void showPlayer(int stars, int coins);
  // Lies over everything, in the same space as the panel.
  rt::Ref<rt::Container> words() const { return _words; }
  // Says something there, for a moment.
  void call(const std::string& words, rt::Point place);

 private:
  struct Goal {
    rt::Ref<rt::Image> icon, mark;
    rt::Ref<rt::TextField> count;
    int left = -1;
  };

  void addScore();
  void addPlayer();
  void countScore(int score);

  ViewServices& _services;
  rt::Engine& _engine = _services.engine;
  rt::Ref<rt::TextField> _moves, _label, _score, _coins;
  std::vector<rt::Ref<rt::Image>> _stars;
  rt::Ref<rt::Container> _goalRow;
  rt::Ref<rt::Container> _words = rt::make<rt::Container>();
  std::vector<Goal> _goals;
  int _left = -1;
  int _shownScore = -1;
};

}  // namespace match
