/*
 * Rebuilds the editor's board from a level and a separate set of layers, then shows its tiles with
 * the pieces on them or taken away.
 */
#include "editor/EditorGameView.h"

#include "model/BoardFactory.h"
#include "model/GameObject.h"

namespace match {

void EditorGameView::show(const LevelDef& level, const rt::Value& layers) {
  // The layers go into a copy, so the caller's level keeps its own.
  const rt::Ref<LevelDef> shown = level.clone();
  shown->layers = layers;
  clear();
  if (!_board->loadLevel(*shown)) return;
  BoardFactory().create(*_board, *shown);
  init();
  buildTiles();
  // The pieces are new, so the last choice is applied again.
  hidePieces(_isHidden);
  container().setVisible(true);
}

// Some of them are shown on other layers than their own.
void EditorGameView::hidePieces(bool hidden) {
  _isHidden = hidden;
  for (const rt::Ref<GameObject>& piece : _board->objects()) {
    if (auto* sprite = piece ? dynamic_cast<rt::DisplayObject*>(piece->view.get()) : nullptr)
      sprite->setVisible(!hidden);
  }
}

void EditorGameView::onDispose() {
  _board->dispose();
  AbstractGameView::onDispose();
}

}  // namespace match
