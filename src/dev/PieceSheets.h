#pragma once

#include <string>
#include <vector>

#include "features/Singleton.h"
#include "model/Board.h"
#include "model/BoardConfig.h"
#include "model/MetaGame.h"
#include "view/GameView.h"

namespace match {

// Puts every kind of piece on real boards, each in all its stages, and writes a picture of each board: name
// and goal at the left, then the stages, and what lies under or over the pieces once more with a piece. A new
// kind is on them by itself; the table in the .cpp says which stages it has.
class PieceSheets : public rt::Object {
 public:
  static const std::vector<std::string> SCENES;

  // Once the scenes are there.
  explicit PieceSheets(Singleton& singleton);

  // "pieces_01.png" and so on, and beside each "pieces_01_maker.png": the same board as level makers see it.
  // Throws a std::runtime_error when one can't be written.
  void write(const std::string& folder);

 protected:
  void onDispose() override;

 private:
  // What one stage puts into its cells, and what then happens to it.
  struct Stage {
    GameObjectType kind = GameObjectType::NONE;
    MatchColor color = MatchColor::ANY;
    rt::Value data;
    int hits = 0;
    bool hasPiece = false;
    int width = 1, height = 1;
    int x = 0, y = 0;
  };

  static std::vector<Stage> stagesOf(GameObjectType kind);
  // Row by row from `top` down; the first row below them.
  static int arrange(std::vector<Stage>& stages, int top);
  static void put(LevelDef& level, const Stage& stage);
  void hit(const Stage& stage);
  rt::Ref<LevelDef> show(const std::vector<std::vector<Stage>>& kinds);
  void addLabel(GameObjectType kind, int row);

  Singleton& _singleton;
  rt::Ref<ViewServices> _services;
  RandomUtil _random{1};
  BoardConfig _config = BoardConfig::current();
  MetaGame _game;
  rt::Ref<GameView> _view;
  rt::Ref<Board> _board;
  rt::Ref<rt::Container> _labels = rt::make<rt::Container>();
};

}  // namespace match
