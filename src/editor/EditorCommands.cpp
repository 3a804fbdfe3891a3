// What the buttons of the level editor do.

#include <algorithm>
#include <fstream>

#include "editor/EditTemplate.h"
#include "editor/EditorStatus.h"
#include "editor/LevelChecks.h"
#include "editor/MapEditorScreen.h"
#include "editor/popups/EditLevelPopup.h"
#include "editor/popups/EditSpawnerPopup.h"
#include "editor/popups/NotesPopup.h"
#include "editor/popups/NumbersPopup.h"
#include "features/Singleton.h"
#include "features/profile/User.h"
#include "features/tuning/VLRDynamicTuningServicesAPI.h"
#include "ui/workbench/FileChooser.h"

namespace match {
namespace {

// Used by press, choose and onCloseApp, wherever unsaved edits stand in the way.
constexpr const char* CHANGED = "Level Changed.\nSave or Discard First.";
constexpr const char* NOT_EXPORTED =
    "WARNING:Levels changed,\nbut not exported.\n\nNote: This warning will not\n show again unless more\n "
    "changes are made.";
constexpr double WIDE = 1000;

// What a command asks for: a level on the board, nothing unsaved there, and no popup.
enum Need : uint8_t { LEVEL = 1, SAVED = 2, ALONE = 4 };

}  // namespace

// One button's worth of behaviour. The label is both the text on the button and the key by which
// buttons() finds the entry, and press() tests the needs before it calls the method.
struct MapEditorScreen::Command {
  const char* label;
  // Bits of Need joined together; 0 means that the command runs at any time.
  int needs;
  void (MapEditorScreen::*run)();
};

const MapEditorScreen::Command MapEditorScreen::COMMANDS[] = {
    {"Import", SAVED | ALONE, &MapEditorScreen::onImport},
    {"Exp Full", SAVED | ALONE, &MapEditorScreen::onExportFull},
    {"Exp Slim", SAVED | ALONE, &MapEditorScreen::onExportSlim},
    {"Exp This", LEVEL | SAVED | ALONE, &MapEditorScreen::onExportThis},
    {"Add", SAVED, &MapEditorScreen::onAdd},
    {"Flip", SAVED, &MapEditorScreen::onFlip},
    {"Save All", SAVED, &MapEditorScreen::onSaveAll},
    {"Reset", ALONE, &MapEditorScreen::onReset},
    {"Save", LEVEL, &MapEditorScreen::onSave},
    {"Discard", LEVEL, &MapEditorScreen::onDiscard},
    {"Undo", LEVEL, &MapEditorScreen::onUndo},
    {"Edit", LEVEL, &MapEditorScreen::onEdit},
    {"Spawners", LEVEL, &MapEditorScreen::onSpawners},
    {"Notes", LEVEL, &MapEditorScreen::onNotes},
    {"Rename", LEVEL | SAVED, &MapEditorScreen::onRename},
    {"Clone", LEVEL | SAVED, &MapEditorScreen::onClone},
    {"Delete", LEVEL, &MapEditorScreen::onDelete},
    {"Test", LEVEL | SAVED, &MapEditorScreen::onTest},
    {"Check", LEVEL | SAVED, &MapEditorScreen::onCheck},
    {"Check All", SAVED, &MapEditorScreen::onCheckAll},
    {"AI One", LEVEL, &MapEditorScreen::onAIOne},
    {"SC One", LEVEL | SAVED, &MapEditorScreen::onSCOne},
    {"SOAK", SAVED, &MapEditorScreen::onSoak},
    {"Remove+", 0, &MapEditorScreen::onRemovePlus},
    {"Layer Peek:Off", 0, &MapEditorScreen::onLayerPeek},
    {"Count Objects", LEVEL, &MapEditorScreen::onCountObjects},
    {"Screenshot Ep.", LEVEL | SAVED, &MapEditorScreen::onScreenshots},
    {"Load All Levels", SAVED, &MapEditorScreen::onLoadAll},
    {"Load and Show", SAVED, &MapEditorScreen::onLoadAndShow},
    {"Load and Play", SAVED, &MapEditorScreen::onLoadAndPlay},
    {"Show Objects Score", 0, &MapEditorScreen::onObjectScores},
};

FieldTable::Row MapEditorScreen::buttons(std::initializer_list<const char*> labels) {
  FieldTable::Row row;
  // A string rather than a plain pointer, so that the comparison below is by text and not by
  // address.
  for (const std::string label : labels) {
    // The search stops before the last entry, so a label that isn't in the table yields that last
    // command instead of a position past the end.
    const Command& command = *std::find_if(std::begin(COMMANDS), std::end(COMMANDS) - 1,
                                           [&](const Command& each) { return each.label == label; });
    // The reference stays valid, as the table is static.
    const auto press = [this, &command] { this->press(command); };
    if (command.run == &MapEditorScreen::onLayerPeek) {
      row.push_back(
          TableField::button([this] { return _isPeeking ? "Layer Peek:On" : "Layer Peek:Off"; }, press));
    } else {
      row.push_back(TableField::button(label, press));
    }
  }
  return row;
}

void MapEditorScreen::press(const Command& command) {
  // This one refuses in silence, since a notice would itself be one more popup on top.
  if (command.needs & ALONE && !UiKit::instance().popups->isEmpty()) return;
  if (command.needs & LEVEL && !level()) return notice("No level selected.\nSelect a level first.");
  if (command.needs & SAVED && board().isDirty()) return notice(CHANGED);
  (this->*command.run)();
}

void MapEditorScreen::notice(const std::string& text) {
  InfoPopup::show(text);
}

// The same question is asked when the window is to be closed.
void MapEditorScreen::onCloseApp(rt::Event& event) {
  // Before there is a controller there is no board to ask, and nothing counts as unsaved.
  const bool isDirty = _controller && board().isDirty();
  if (!isDirty && EditorStatus::isExported) return;
  static_cast<rt::ClosingEvent&>(event).preventDefault();
  notice(isDirty ? CHANGED : NOT_EXPORTED);
  // The warning about exporting is given once: the flag is set here, so the next attempt to close
  // goes through. onChanged clears it again.
  if (!isDirty) EditorStatus::isExported = true;
}

// ---- The library

// Nothing is open then.
void MapEditorScreen::listLevels() {
  std::vector<rt::Ref<LevelDef>> levels = _library.levels();
  // Only this copy is reversed; the library keeps its order.
  if (EditorStatus::flipFlag) std::reverse(levels.begin(), levels.end());
  _levels->setLevels(levels);
  _levels->select("");
  // The board loses its level here, which is why commands that list the levels anew mostly need
  // everything saved first.
  board().reset();
  board().cleanActionHistory();
  _view->clear();
  buildRulers();
  showInfo();
}

void MapEditorScreen::choose(const std::string& id) {
  if (level() && level()->id() == id) return;
  if (board().isDirty()) {
    // The list has already moved its mark to the new level, so it is put back on the open one. A
    // dirty board has a level, so level() can't be null here.
    _levels->select(level()->id());
    if (UiKit::instance().popups->isEmpty()) notice(CHANGED);
    return;
  }
  startLevel(id);
}

void MapEditorScreen::startLevel(const std::string& id) {
  // An unknown id leaves everything as it was.
  const rt::Ref<LevelDef> found = _library.find(id);
  if (!found) return;
  EditorStatus::currentLevel = id;
  _isPeeking = false;
  // Steps of the previous level must not be undone into this one.
  board().cleanActionHistory();
  board().loadLevel(*found);
  buildRulers();
  // The level's own spawners have to be in the pickers before a tool is chosen and the row is
  // redrawn.
  _pickers.setSpawners(found->spawners);
  _pickers.selectTool("match_object");
  _pickerRow->refresh();
  onToolChosen();
  onPainted();
}

void MapEditorScreen::onAdd() {
  const std::vector<rt::Ref<LevelDef>> levels = _library.levels();
  const LevelLibrary::Number number = _library.next();
  constexpr int USUAL = 9;
  const auto side = [&](int LevelDef::*length) {
    // A new level takes the size of the library's last one: after one of 8 by 10 the popup offers
    // 8 and 10. An empty library, or a side of 0, gives 9.
    const int last = levels.empty() ? 0 : (*levels.back()).*length;
    return last > 0 ? last : USUAL;
  };
  const auto popup = rt::make<NumbersPopup>(
      std::vector<NumbersPopup::Number>{{"Episode:", "episode", number.episode},
                                        {"Level:", "game", number.game},
                                        {"Width:", "width", side(&LevelDef::width)},
                                        {"Height:", "height", side(&LevelDef::height)}},
      [this](const rt::Value& numbers) {
        // The number is judged first, and the size only if the number is fine, so one reason is
        // shown at a time.
        const std::string why = _library.refusal({numbers["episode"].integer(), numbers["game"].integer()});
        return why.empty() ? LevelLibrary::refusal(numbers["width"].integer(), numbers["height"].integer())
                           : why;
      });
  popup->on("complete", *this, [this](rt::Event& event) {
    const rt::Value numbers = event.data();
    const LevelLibrary::Number wanted{numbers["episode"].integer(), numbers["game"].integer()};
    // A free number is added at once; a taken one only after the question, with the typed numbers
    // copied for the later answer.
    if (!_library.find(wanted.id())) return add(numbers);
    InfoPopup::show("Level already existed!\nReplace it?", {"OK", "Cancel"}, [this, numbers](int button) {
      if (button == 0) add(numbers);
    });
  });
  popup->add();
}

void MapEditorScreen::add(const rt::Value& numbers) {
  // The clock is the seed, so that levels added at different times differ in what is drawn at
  // random.
  RandomUtil random(static_cast<uint32_t>(_singleton.engine().clock.epochMilliseconds()));
  const LevelDef& added = _library.add({numbers["episode"].integer(), numbers["game"].integer()},
                                       numbers["width"].integer(), numbers["height"].integer(), random);
  onChanged(added.id());
  listLevels();
  // Listing the levels rebuilds the list, so scrolling to the new one has to come last.
  _levels->scrollTo(added.id());
}

void MapEditorScreen::onRename() {
  const auto popup = rt::make<NumbersPopup>(
      std::vector<NumbersPopup::Number>{{"Episode:", "episode", level()->episode},
                                        {"Level:", "level", level()->game}},
      [this](const rt::Value& numbers) {
        return _library.refusal({numbers["episode"].integer(), numbers["level"].integer()});
      });
  popup->on("complete", *this, [this](rt::Event& event) {
    const LevelLibrary::Number number{event.data()["episode"].integer(), event.data()["level"].integer()};
    // Unlike adding, renaming never replaces another level. The level's own number is taken as
    // well, so leaving it unchanged gets the same notice.
    if (_library.find(number.id())) return notice("Level already existed!");
    // Both ids are reported, the old one before the renaming and the new one after it, so that no
    // tuning remains under either.
    onChanged(level()->id());
    _library.rename(*level(), number);
    onChanged(number.id());
    listLevels();
  });
  popup->add();
}

void MapEditorScreen::onDelete() {
  InfoPopup::show("Delete current level?", {"OK", "Cancel"}, [this](int button) {
    // The level is looked up again, since it may have been closed before the answer came.
    if (button != 0 || !level()) return;
    // The id is needed while the level is still in the library and on the board.
    onChanged(level()->id());
    _library.remove(*level());
    listLevels();
  });
}

void MapEditorScreen::onClone() {
  const LevelDef& copy = _library.clone(*level());
  onChanged(copy.id());
  listLevels();
  _levels->scrollTo(copy.id());
}

// Turns the order of the list around. As listing closes the open level, the command needs it
// saved.
void MapEditorScreen::onFlip() {
  EditorStatus::flipFlag = !EditorStatus::flipFlag;
  listLevels();
}

void MapEditorScreen::onReset() {
  const auto popup = rt::make<InfoPopup>(
      "This will reset level list to default situation.\n All the changes made without exporting will be "
      "discard.\n Are you sure you want to reset levels?",
      InfoPopup::Buttons{"Reset", "Cancel"}, 800);
  popup->on("complete", *this, [this](rt::Event& event) {
    if (event.data().integer() != 0) return;
    // This goes through the library's levels, so it has to run before reset replaces them.
    forgetTuning();
    _library.reset();
    EditorStatus::isExported = true;
    listLevels();
    // The highest episode is read after the reset, so it is that of the restored levels.
    const int episodes = _singleton.user()->unlockTestEpisodes(_library.highestEpisode());
    notice(rt::join("Reset levels successfully.\n Unlock episode to ", episodes, "."));
  });
  popup->displayPopUp();
}

// ---- The level

void MapEditorScreen::onChanged(const std::string& id) {
  // Marks the library as not exported, which brings back the warnings on closing and importing,
  // and drops the tuning kept for this id.
  EditorStatus::isExported = false;
  _singleton.dynamicTuningServiceAPI()->forget(id);
}

void MapEditorScreen::forgetTuning() {
  for (const rt::Ref<LevelDef>& each : _library.levels())
    _singleton.dynamicTuningServiceAPI()->forget(each->id());
}

void MapEditorScreen::save() {
  // A spawner that every level may use becomes the level's own.
  const rt::Value& shared = editTemplate()["default_spawners"];
  for (const auto& [key, cell] : board().layers()[std::to_string(static_cast<int>(Layer::ENDS))].members()) {
    const std::string& name = cell["data"]["name"].text();
    // A spawner of the same name in the level itself wins over the shared one. The copy keeps
    // later edits of the level out of the template.
    if (!name.empty() && shared.has(name) && !level()->spawners.has(name))
      level()->spawners.set(name, shared[name].clone());
  }
  board().saveToLevel();
  // Each save gives the level a new version, even if no cell has changed.
  level()->version = LevelDef::createVersion();
  onChanged(level()->id());
}

void MapEditorScreen::onSave() {
  save();
  showInfo();
  // The check comes after saving and only reports; a level with errors is saved all the same.
  checkLevelWithPopup();
}

void MapEditorScreen::onSaveAll() {
  // The loop below puts one level after another on the board, so the open one is remembered by its
  // id and opened again at the end. That is also why nothing may be unsaved beforehand.
  const std::string open = level() ? level()->id() : "";
  for (const rt::Ref<LevelDef>& each : _library.levels()) {
    board().loadLevel(*_library.find(each->id()));
    save();
  }
  open.empty() ? board().reset() : startLevel(open);
  notice("All levels saved.\nThank you for\nyour patience.");
}

void MapEditorScreen::onDiscard() {
  _controller->resetConveyorPainting();
  // The board goes back to the saved layers but keeps its history, so Undo still has its steps
  // afterwards.
  board().restart();
  onPainted();
}

void MapEditorScreen::onUndo() {
  board().undo();
  onPainted();
}

void MapEditorScreen::onEdit() {
  // The popup is given the level itself, not the board's copy, so its changes take effect without
  // Save.
  const auto popup = rt::make<EditLevelPopup>(*level());
  popup->on<&MapEditorScreen::onPropertyEdit>("complete", *this);
  popup->add();
}

void MapEditorScreen::onNotes() {
  const auto popup = rt::make<NotesPopup>(*level());
  popup->on<&MapEditorScreen::onPropertyEdit>("complete", *this);
  popup->add();
}

void MapEditorScreen::onSpawners() {
  const auto popup = rt::make<EditSpawnerPopup>(*level());
  popup->on("complete", *this, [this](rt::Event& event) {
    // The event's data tell whether anything was changed; without a change the level doesn't count
    // as edited.
    if (event.data()) onChanged(level()->id());
    // The pickers are filled again in any case, and the spawner tool is chosen so that the result
    // can be placed right away.
    _pickers.setSpawners(level()->spawners);
    _pickers.selectTool("spawner");
    _pickerRow->refresh();
    onToolChosen();
    showInfo();
  });
  popup->add();
}

void MapEditorScreen::onPropertyEdit(rt::Event& event) {
  // Properties are part of the level rather than the board, so Discard and Undo don't take them
  // back.
  if (event.data()) onChanged(level()->id());
  showInfo();
  _levels->refresh();
  checkLevelWithPopup();
}

bool MapEditorScreen::checkLevelWithPopup() {
  // The layers come from the board, so edits that aren't saved yet are checked too. The result is
  // true when there was something to report.
  const std::string report = LevelChecks::check(*level(), board().layers());
  if (!report.empty()) InfoPopup::show(report, {"OK"}, {}, WIDE);
  return !report.empty();
}

void MapEditorScreen::onCheck() {
  // A report has already been shown by then, so only the good news is left to tell.
  if (!checkLevelWithPopup()) InfoPopup::show(LevelChecks::NO_ERRORS, {"OK"}, {}, WIDE);
}

void MapEditorScreen::onCheckAll() {
  std::string review;
  for (const rt::Ref<LevelDef>& each : _library.levels()) {
    const rt::Ref<LevelDef> whole = _library.find(each->id());
    // Here the layers are the level's own, because the board holds at most one of the levels.
    const std::string report = LevelChecks::check(*whole, whole->layers);
    if (!report.empty()) review += "Level " + whole->id() + ": " + report + "\n";
  }
  FileChooser::save("levelReview.txt", [this, review](const std::filesystem::path& file) {
    if (file.empty()) return;
    std::ofstream out(file, std::ios::binary);
    out << review;
    // Closing writes out what is still buffered, so a full disk may show only now; the stream is
    // tested after it.
    out.close();
    if (!out) notice(file.string() + " can't be written");
  });
}

void MapEditorScreen::onCountObjects() {
  InfoPopup::show(LevelChecks::countObjects(*level()));
}

void MapEditorScreen::onObjectScores() {
  InfoPopup::show(LevelChecks::scores(), {"OK"}, {}, WIDE);
}

void MapEditorScreen::onRemovePlus() {
  // The layer belongs to the tool in use, so it is read before the tool is switched. With glass
  // chosen, the remover then works on the layer of glass.
  const auto layer = static_cast<size_t>(getLayerIdFromType(gameObjectType(_pickers.tool())));
  _pickers.selectTool(std::string(MapEditType::REMOVE));
  _pickers.select("Layer", layer);
  _pickerRow->refresh();
  onToolChosen();
}

void MapEditorScreen::onLayerPeek() {
  _isPeeking = !_isPeeking;
  _view->hidePieces(_isPeeking);
}

// ---- Trying it

void MapEditorScreen::remember() {
  // The position is kept outside this screen, so that it survives while a run is shown.
  EditorStatus::levelListScrollPosition = _levels->scrollPosition();
}

void MapEditorScreen::onTest() {
  // A level with anything to report isn't started; the popup with the report stays instead.
  if (checkLevelWithPopup()) return;
  remember();
  _runs.test(*level());
}

void MapEditorScreen::onAIOne() {
  remember();
  _runs.playOnce(*level());
}

void MapEditorScreen::onSCOne() {
  // Only what the popup offers at first; the run uses the numbers that come back from it.
  constexpr int SPEED = 100, TIMES = 20;
  const auto popup = rt::make<NumbersPopup>(
      std::vector<NumbersPopup::Number>{{"SPEED:", "speed", SPEED}, {"TIMES TO PLAY", "times", TIMES}});
  popup->on("complete", *this, [this](rt::Event& event) {
    remember();
    _runs.playMany(*level(), event.data()["times"].integer(), event.data()["speed"].number());
  });
  popup->add();
}

rt::Ref<LevelDef> MapEditorScreen::firstLevel() const {
  // The library's order counts, whether or not the list is flipped. An empty library gives null,
  // which the callers test.
  const std::vector<rt::Ref<LevelDef>> levels = _library.levels();
  return levels.empty() ? nullptr : levels.front();
}

void MapEditorScreen::onSoak() {
  // Begins with the open level, or with the first one if none is open; an empty library starts
  // nothing.
  if (const rt::Ref<LevelDef> first = level() ? rt::Ref<LevelDef>(level()) : firstLevel()) _runs.soak(*first);
}

void MapEditorScreen::onScreenshots() {
  remember();
  // Photographs begin with game 1 of the open level's episode, and without such a level nothing
  // happens.
  if (const rt::Ref<LevelDef> first = _library.find(LevelDef::id(level()->episode, 1)))
    _runs.photograph(*first);
}

// This and the next two commands differ only in the flags given to goThrough: none here, the first
// for showing, the second for playing.
void MapEditorScreen::onLoadAll() {
  remember();
  if (const rt::Ref<LevelDef> first = firstLevel()) _runs.goThrough(*first, false, false);
}

void MapEditorScreen::onLoadAndShow() {
  remember();
  if (const rt::Ref<LevelDef> first = firstLevel()) _runs.goThrough(*first, true, false);
}

void MapEditorScreen::onLoadAndPlay() {
  remember();
  if (const rt::Ref<LevelDef> first = firstLevel()) _runs.goThrough(*first, false, true);
}

// ---- Files

void MapEditorScreen::afterNotice(const std::string& text, std::function<void()> work) {
  // The work blocks the screen, so it waits 0.1 seconds for the notice to be drawn first.
  constexpr double TO_BE_SEEN = 0.1;
  const auto wait = InfoPopup::show(text, {});
  _singleton.engine().timers.after(TO_BE_SEEN, *this, [wait, work = std::move(work)] {
    // The notice has no buttons, so it has to be removed here, and before the work, which may open
    // popups of its own.
    wait->remove();
    try {
      work();
    } catch (const std::exception& error) {
      // Whatever the work throws, such as a failed load or save, ends up as a message instead of
      // leaving the timer.
      notice(error.what());
    }
  });
}

void MapEditorScreen::onImport() {
  // The flag is set in the same step as it is read: with changes not exported, the first press
  // warns and the second goes on.
  if (!std::exchange(EditorStatus::isExported, true)) return notice(NOT_EXPORTED);
  // A new config from outside leaves these levels alone.
  GameConfig::IGNORE_DELTA_LEVEL_RELOAD = true;
  const auto popup = rt::make<InfoPopup>(
      "Choose import style\n1.Wipe: will wipe out current levels.\n2.Merge: will merge newly imported levels "
      "to current levels.",
      InfoPopup::Buttons{"Wipe", "Merge"}, 800);
  // Buttons are counted from 0, so Wipe gives false and Merge gives true.
  popup->on("complete", *this, [this](rt::Event& event) { import(event.data().integer() == 1); });
  popup->displayPopUp();
}

void MapEditorScreen::import(bool merge) {
  FileChooser::open(".json", [this, merge](const std::filesystem::path& file) {
    if (file.empty()) return;
    afterNotice("Loading levels", [this, merge, file] {
      _library.load(file, merge);
      // Runs after loading, so that tuning is dropped for the levels as they are now.
      forgetTuning();
      _singleton.sessionFlags().currentFileName = _fileName = file.filename().string();
      listLevels();
      _singleton.user()->unlockTestEpisodes(_library.highestEpisode());
    });
  });
}

void MapEditorScreen::exportAll(bool split) {
  // The name is only what the chooser suggests; the file that was picked is the one written.
  const char* name = _singleton.questions().inEpicFiestaMap() ? "EventsConfig.json" : "LevelsConfig.json";
  FileChooser::save(name, [this, split](const std::filesystem::path& file) {
    if (file.empty()) return;
    afterNotice("Please Wait for save to finish.", [this, split, file] {
      _library.save(file, split);
      // Reached only if saving didn't throw, so a failed export keeps the warning alive.
      EditorStatus::isExported = true;
      _fileName = file.filename().string();
      showInfo();
      notice("SAVED!\n" + file.string());
    });
  });
}

void MapEditorScreen::onExportFull() {
  exportAll(false);
}

void MapEditorScreen::onExportSlim() {
  exportAll(true);
}

void MapEditorScreen::onExportThis() {
  FileChooser::save("LevelsConfig.json", [this](const std::filesystem::path& file) {
    if (file.empty()) return;
    afterNotice("Please Wait for save to finish.", [this, file] {
      // Writes the open level alone. The exported flag stays as it was, since other levels may
      // still have changes.
      LevelLibrary::saveThis(file, *level());
      _fileName = file.filename().string();
      showInfo();
      notice("SAVED!\n" + file.string());
    });
  });
}

}  // namespace match
