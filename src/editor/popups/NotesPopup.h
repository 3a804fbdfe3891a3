#pragma once

#include "editor/popups/FormPopup.h"
#include "model/level/LevelDef.h"

namespace match {

// What designers write down about a level. Files keep it in one line, with "^" for each new one.
class NotesPopup : public FormPopup {
 public:
  explicit NotesPopup(LevelDef& level);

 protected:
  void accept() override;
  void cancel() override;
  void fit() override;

 private:
  rt::Ref<LevelDef> _level;
  std::string _notes;
};

}  // namespace match
