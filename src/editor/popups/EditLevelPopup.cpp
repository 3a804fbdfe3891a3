/*
 * Shows a level's settings in a form and writes them back when accepted. The constructor fills
 * text values and grids from the level; while the form is open, edits stay in those. accept()
 * first reads and checks the typed numbers, then assigns field by field, closes the popup and
 * reports true. ColorGrids makes the two colour grids, which the spawner popup uses as well, and
 * colours pass through the level's colour table on the way in and out.
 */
#include "editor/popups/EditLevelPopup.h"

#include <stdexcept>

#include "config/ModelManager.h"
#include "editor/BeltExits.h"
#include "editor/EditTemplate.h"
#include "editor/popups/EditDataPopup.h"
#include "editor/popups/EditForcedSpawnQueuePopup.h"
#include "editor/popups/InfoPopup.h"
#include "model/level/stored/LevelFaults.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

constexpr double NARROW = 108, LABELS = 260;
constexpr const char* SHARE = "objective_percentage";

// Keeps the order of the template's list, which is why the sorted lists are read this way and not
// from the members of an object.
std::vector<std::string> namesIn(const char* entry) {
  std::vector<std::string> names;
  for (const rt::Value& name : editTemplate()[entry].items()) names.push_back(name.text());
  return names;
}

// {type: number} as rows, and back.
rt::Value rowsOf(const rt::Value& numbers) {
  rt::Value rows = rt::Value::list();
  for (const auto& [type, number] : numbers.members())
    rows.push(rt::Value::object({{"type", type}, {"number", number}}));
  return rows;
}

// Rows of the same type fall together and the last one wins: a row with 3 and a later one with 5
// give 5.
rt::Value numbersOf(const rt::Value& rows) {
  rt::Value numbers = rt::Value::object();
  for (const rt::Value& row : rows.items()) numbers.set(rt::toText(row["type"]), row["number"]);
  return numbers;
}

// What is offered for a belt fits the first that leads nowhere.
rt::Value dataTemplate(const LevelDef& level) {
  // The template is shared by the whole editor, so the exit goes into a clone. It replaces the
  // entry of its own type; with no exit missing, the template is offered as it stands. This is
  // worked out once, when the popup is made, and doesn't follow later changes to the data.
  rt::Value offered = editTemplate()["data"].clone();
  const rt::Value exits = BeltExits::missing(level, level.layers);
  if (exits.size() > 0) offered.set(exits[0]["type"].text(), exits[0]);
  return offered;
}

// The text has to be a JSON list: [1000,2000] passes, while a lone 1000 parses as a number and is
// refused. What is thrown here ends up as the popup's message.
std::vector<int> readScores(const std::string& text) {
  const rt::Value list = rt::parseJson(text);
  if (!list.isList()) throw std::runtime_error("scores are a list, such as [1000,2000,3000]");
  return fieldValue<std::vector<int>>(list);
}

}  // namespace

rt::Ref<DataGrid> ColorGrids::rows() {
  return rt::make<DataGrid>(DataGrid::Settings{.dataTemplate = editTemplate()["colors"],
                                               .fixedList = namesIn("colors_sorted"),
                                               .columnWidth = NARROW});
}

rt::Ref<DataGrid> ColorGrids::conditions() {
  return rt::make<DataGrid>(DataGrid::Settings{.dataTemplate = editTemplate()["colorsCondition"],
                                               .optionsTemplate = editTemplate()["color_table_event_types"],
                                               .fixedList = namesIn("colorsCondition_sorted"),
                                               .columnWidth = 1.5 * NARROW});
}

EditLevelPopup::EditLevelPopup(LevelDef& level)
    : _level(&level),
      _texts(rt::Value::object({{"title", level.title},
                                {"limit", std::to_string(level.limit)},
                                {"scores", rt::writeJson(storedValue(level.scores))}})),
      _goals(grid("goals", level.goals)),
      _colors(ColorGrids::rows()),
      _conditions(ColorGrids::conditions()),
      _mostSpawned(grid("max_spawn_number", rowsOf(level.max_spawn_number))),
      _box(grid("mystery_box_table", level.cookie_box_table)),
      _expiredBox(grid("mystery_box_expired_table", level.cookie_box_expired_table)),
      _spawns(
          rt::make<SpawnTableDataGrid>(DataGrid::Settings{.dataTemplate = editTemplate()["spawn_table"]})),
      _pregameBoosters(boosters("pregame_boosters", level.pregame_boosters)),
      _boosters(boosters("boosters", level.boosters)),
      _data(rt::make<EditPopupDataGrid>(EditPopupDataGrid::Settings{
          .dataTemplate = dataTemplate(level),
          .labelFunction =
              [](const rt::Value& row) {
                return ModelManager::instance().getDisplayName(row["type"].text());
              },
          .edit = EditDataPopup::open,
          .nameFunction =
              [](const std::string& name) { return ModelManager::instance().getDisplayName(name); }})),
      _queue(EditForcedSpawnQueuePopup::list()) {
  setName("editLevelPopup");
  _colors->setData(level.colorTable.exportColorTable());
  _conditions->setData(level.colorTable.exportConditions());
  _spawns->setData(level.spawn_table);
  _data->setData(level.data);
  _queue->setData(level.forced_spawn_queue);
  // The key has to be one of those that _texts is made with, since accept() reads the same ones.
  const auto text = [this](const char* label, const char* key) {
    return TableField::text(label, TableField::from(_texts, key), TableField::into(_texts, key));
  };
  const auto explain = [] {
    InfoPopup::show(
        "Goal: A percent value (50 means 50%).\n If (collected objectives count / total objectives count) "
        "larger than that value, \n related spawn table row will be used",
        {"OK"}, {}, 1000);
  };
  setRows(
      {{text("Title:", "title")},
       {text("Limit:", "limit")},
       {TableField::other("Goals:", _goals)},
       {text("Scores:", "scores")},
       {TableField::other("Pregame Boosters:", _pregameBoosters)},
       {TableField::other("Ingame Boosters:", _boosters)},
       {TableField::other("Data:", _data)},
       {TableField::other("Colors:", _colors)},
       {TableField::other("Color Conditions:", _conditions)},
       {TableField::button([this] { return rt::Value(_spawns->status()); }, [this] { _spawns->goalInc(); }),
        TableField::button("Spawn Table Explanations", explain)},
       {TableField::other("", _spawns)},
       {TableField::other("Forced spawn queue:", _queue)},
       {TableField::other("Max Spawn Number:", _mostSpawned)},
       {TableField::other("Mystery Box:", _box)},
       {TableField::other("Expired Mystery Box:", _expiredBox)}},
      LABELS);
  // Rows are found by their labels, so these two must match the labels given to setRows() above.
  // Each gets 3 * 108 = 324.
  for (const char* wide : {"Title:", "Scores:"}) table().find(wide)->setWidth(3 * NARROW);
  // The button above the spawn table takes its caption from status(). The form has to be refreshed
  // after a reload, or the caption would go on showing the old state.
  _spawns->on(SpawnTableDataGrid::DATA_RELOADED, *this, [this](rt::Event&) { table().refresh(); });
}

// Called while the constructor is still making its members, so it must keep to its arguments and
// the template and not touch other fields. The same goes for boosters().
rt::Ref<DataGrid> EditLevelPopup::grid(const char* dataTemplate, const rt::Value& rows) {
  const auto made = rt::make<DataGrid>(DataGrid::Settings{.dataTemplate = editTemplate()[dataTemplate]});
  made->setData(rows);
  return made;
}

rt::Ref<EditPopupDataGrid> EditLevelPopup::boosters(const char* dataTemplate, const rt::Value& rows) {
  const auto nameOf = [](const std::string& booster) {
    return ModelManager::instance().getDisplayName(booster, 2);
  };
  // There is no edit step here: a press on a booster's name does nothing, and boosters can only be
  // added or removed.
  const auto made = rt::make<EditPopupDataGrid>(EditPopupDataGrid::Settings{
      .dataTemplate = editTemplate()[dataTemplate],
      .labelFunction = [nameOf](const rt::Value& row) { return nameOf(row.text()); },
      .nameFunction = nameOf});
  made->setData(rows);
  return made;
}

// Each weight is divided by the sum of all weights and brought to a hundred: 30 and 90 have the
// sum 120 and become 25 and 75. Results are whole numbers, so they need not add up to 100: three
// weights of 1 become 33 each. Goals of type "score" and those with a weight of 0 or less neither
// count towards the sum nor change. The work is done on a clone, which leaves the caller's goals
// alone.
rt::Value EditLevelPopup::correctPercentage(const rt::Value& goals) {
  rt::Value corrected = goals.clone();
  const auto isWeighed = [](const rt::Value& goal) {
    return goal["type"].text() != "score" && rt::toNumber(goal[SHARE]) > 0;
  };
  int sum = 0;
  for (const rt::Value& goal : corrected.items()) {
    if (isWeighed(goal)) sum = rt::toInt(sum + rt::toNumber(goal[SHARE]));
  }
  for (rt::Value goal : corrected.items()) {
    // The sum is a whole number, so a single weight of 0.2 can bring it to 0. The test keeps that
    // from being a divisor.
    if (sum > 0 && isWeighed(goal)) goal.set(SHARE, rt::toInt(rt::toNumber(goal[SHARE]) / sum * 100));
  }
  return corrected;
}

void EditLevelPopup::accept() {
  // Scores and limit are checked before the first assignment to the level. When either is refused,
  // the exception goes to onOk() in the base class, which shows it and leaves the popup open with
  // the level unchanged.
  const std::vector<int> scores = readScores(_texts["scores"].text());
  // Text that isn't a whole number counts as 0 and raises no complaint. Only a number outside 0 to
  // MOST_MOVES does, and both ends are allowed.
  const int limit = rt::toInt(rt::wholeNumber(_texts["limit"].text()).value_or(0));
  if (limit < 0 || limit > MOST_MOVES) throw std::runtime_error("nobody plays a level of so many moves");
  const rt::Value goals = correctPercentage(_goals->data());

  // The grid takes the corrected weights too, so that it holds the same goals as the level.
  _goals->setData(goals);
  _level->title = _texts["title"].text();
  _level->limit = limit;
  _level->scores = scores;
  _level->goals = goals;
  _level->boosters = _boosters->data();
  _level->pregame_boosters = _pregameBoosters->data();
  _level->data = _data->data();
  _level->colorTable.importColorTable(_colors->data(), true);
  _level->colorTable.importConditions(_conditions->data(), true);
  _level->spawn_table = _spawns->data();
  _level->forced_spawn_queue = _queue->data();
  // Turns the rows back into the {type: number} form that the constructor took apart with
  // rowsOf().
  _level->max_spawn_number = numbersOf(_mostSpawned->data());
  _level->cookie_box_table = _box->data();
  _level->cookie_box_expired_table = _expiredBox->data();
  closePopUp();
  complete(true);
}

void EditLevelPopup::cancel() {
  // The level isn't written here. complete() goes without the true that accept() gives it, which
  // marks that nothing was taken over.
  closePopUp();
  complete();
}

}  // namespace match
