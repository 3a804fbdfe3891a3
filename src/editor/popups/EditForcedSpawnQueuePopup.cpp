/*
 * Edits one piece of a forced spawn queue with the editor's pickers, and makes the grid that lists
 * such pieces. list() offers what canFall() lets through and passes open() as the grid's edit
 * step; the popup loads the piece into its pickers, and accept() builds a new piece from the brush
 * for the grid's callback.
 */
#include "editor/popups/EditForcedSpawnQueuePopup.h"

#include "config/ModelManager.h"
#include "editor/EditTemplate.h"

namespace match {
namespace {

// Names without a known type are turned away before their layer is asked for. What is left must
// lie on the layer of pieces and be neither a field nor a modifier.
bool canFall(const std::string& type) {
  const GameObjectType kind = gameObjectType(type);
  return kind != GameObjectType::NONE && kind != GameObjectType::UNKNOWN &&
         getLayerIdFromType(kind) == Layer::PIECES && !isAmong(kind, FIELD) && !isAmong(kind, MODIFIER);
}

}  // namespace

void EditForcedSpawnQueuePopup::open(const rt::Value& piece, EditPopupDataGrid::Done done) {
  rt::make<EditForcedSpawnQueuePopup>(piece, std::move(done))->add();
}

rt::Ref<EditPopupDataGrid> EditForcedSpawnQueuePopup::list() {
  rt::Value pieces = rt::Value::object();
  for (const auto& [type, entry] : editTemplate()["object_list"].members()) {
    if (canFall(type)) pieces.set(type, rt::Value::object({{"type", type}}));
  }
  const auto nameOf = [](const std::string& type) { return ModelManager::instance().getDisplayName(type); };
  return rt::make<EditPopupDataGrid>(EditPopupDataGrid::Settings{
      .dataTemplate = pieces,
      .labelFunction =
          [nameOf](const rt::Value& piece) {
            const std::string& color = piece["color"].text();
            return nameOf(piece["type"].text()) + (color.empty() ? "" : ":" + color);
          },
      .edit = open,
      .isQueue = true,
      .nameFunction = nameOf});
}

EditForcedSpawnQueuePopup::EditForcedSpawnQueuePopup(const rt::Value& piece, EditPopupDataGrid::Done done)
    : _pickers(editTemplate()), _done(std::move(done)) {
  constexpr double SIZE = 800;
  setRoom(SIZE);
  _pickers.load(piece);
  std::vector<ToolPickers::Item> tools;
  // The same test as in list(), so that an edited piece can't become something that "+" wouldn't
  // offer.
  for (const ToolPickers::Item& tool : _pickers.tools()) {
    if (canFall(tool.value.text())) tools.push_back(tool);
  }
  const auto row = rt::make<PickerRow>(_pickers, tools);
  row->setWidth(SIZE - 100);
  setRows({{TableField::other("", row)}});
}

void EditForcedSpawnQueuePopup::accept() {
  const ToolPickers::Brush& brush = _pickers.brush();
  rt::Value piece = rt::Value::object({{"type", brush.type}});
  // "any" is stored as no colour at all, and the label in list() then shows the name without a
  // colon.
  if (brush.color != "any") piece.set("color", brush.color);
  if (brush.data) piece.set("data", brush.data.clone());
  const rt::Ref<EditForcedSpawnQueuePopup> keep(this);
  remove();
  _done(piece);
}

}  // namespace match
