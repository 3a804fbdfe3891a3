#pragma once

#include "app/MathUtil.h"
#include "config/SessionFlagsVO.h"
#include "model/Board.h"
#include "model/BoardConfig.h"
#include "model/MetaGame.h"
#include "runtime/stage/Container.h"
#include "runtime/stage/Touch.h"
#include "ui/BoardShow.h"
#include "ui/Hud.h"
#include "ui/Shop.h"

namespace match {

// One level after the other, to be played with a finger: swipe a sweet, or tap two neighbours. The shop must
// have loaded the scenes that it names.
class PlayScene : public rt::Container {
 public:
  static const std::vector<std::string> SCENES;

  PlayScene(Shop& shop, int seed);

  void playLevel(int episode, int game);
  Board& board() const { return *_board; }
  BoardShow& show() const { return *_show; }

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  void layOut();
  void onEnterFrame(rt::Event& event);
  void onTouch(rt::Event& event);
  void choose(rt::Point point);
  void drag(rt::Point point);
  void swipe(GameObject& first, GameObject& second);
  void onGlazeBurst();
  void onBeforeFailGame();
  void call(std::string_view key);
  void onShuffling();
  void onCompleteGame();
  void onFailGame();
  void nextLevel(bool won);

  Shop& _shop;
  rt::Engine& _engine = _shop.engine();
  rt::EventDispatcher& _bus = _shop.bus();
  RandomUtil _random;
  BoardConfig _config = BoardConfig::current();
  SessionFlagsVO _flags;
  MetaGame _game;
  rt::Ref<rt::Image> _background;
  rt::Ref<BoardShow> _show;
  rt::Ref<Hud> _hud;
  rt::Ref<Board> _board;
  int _episode = 1;
  int _level = 1;
  // Where the finger went down, while it may still swipe.
  rt::Weak<GameObject> _pressed;
  rt::Weak<GameObject> _chosen;
  rt::Point _start;
};

}  // namespace match
