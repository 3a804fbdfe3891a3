#pragma once

#include "model/BoardConfig.h"
#include "model/InstantPresenter.h"
#include "view/AbstractGameView.h"

namespace match {

// Shows a level as its makers see it, before anything is drawn by chance.
class EditorGameView : public AbstractGameView {
 public:
  EditorGameView(ViewServices& services, rt::Ref<rt::Container> container)
      : AbstractGameView(services, std::move(container)) {}

  // The level with these layers, which may be further than its own.
  void show(const LevelDef& level, const rt::Value& layers);
  AbstractBoard* shownBoard() const override { return _board.get(); }
  // Takes the pieces away, so that what lies below them is seen.
  void hidePieces(bool hidden);

 protected:
  void onDispose() override;

 private:
  RandomUtil _random{1};
  BoardConfig _config = BoardConfig::current();
  rt::Ref<InstantPresenter> _presenter = rt::make<InstantPresenter>();
  rt::Ref<AbstractBoard> _board = rt::make<AbstractBoard>(*_presenter, _random, _config);
  bool _isHidden = false;
};

}  // namespace match
