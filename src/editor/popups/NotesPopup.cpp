#include "editor/popups/NotesPopup.h"

#include <algorithm>

namespace match {

NotesPopup::NotesPopup(LevelDef& level) : _level(&level), _notes(level.notes) {
  std::replace(_notes.begin(), _notes.end(), '^', '\n');
  setRows({{TableField::lines(
      "NOTES:", [this] { return rt::Value(_notes); },
      [this](const rt::Value& notes) { _notes = notes.text(); })}});
}

void NotesPopup::fit() {
  constexpr double SHARE = 0.72;
  rt::DisplayObject* notes = table().find("NOTES:");
  notes->setWidth(stage().stageWidth() * SHARE);
  notes->setHeight(stage().stageHeight() * SHARE);
  FormPopup::fit();
}

void NotesPopup::accept() {
  std::replace(_notes.begin(), _notes.end(), '\n', '^');
  _level->notes = _notes;
  closePopUp();
  complete(true);
}

void NotesPopup::cancel() {
  closePopUp();
  complete();
}

}  // namespace match
