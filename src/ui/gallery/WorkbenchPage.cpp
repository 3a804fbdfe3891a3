/*
 * Shows the plain controls on a page of its own: a bar of tabs above a table of fields. The fields
 * read and write one shared object, _values, by key, and a note prints that object as JSON.
 * onCreated adds paper, tabs and table in this order, and fit relies on it when it stretches them
 * to the stage.
 */
#include "ui/gallery/WorkbenchPage.h"

#include "runtime/controls/Plain.h"
#include "runtime/core/Json.h"
#include "ui/UiKit.h"
#include "ui/workbench/FieldTable.h"
#include "ui/workbench/FileChooser.h"
#include "ui/workbench/TabBar.h"

namespace match {

void WorkbenchPage::open() {
  UiKit::instance().engine.stage->addChild(rt::make<WorkbenchPage>());
}

void WorkbenchPage::onCreated() {
  setName("workbenchPage");
  // The size is only a start; fit gives the real one.
  addChild(rt::make<rt::Quad>(1.0, 1.0, rt::plain::paper));
  const auto tabs = rt::make<TabBar>(std::vector<std::string>{"Form", "Closed", "Leave"});
  addChild(tabs);

  // These make the reader and the writer of one key. They hold the page itself, so the table
  // mustn't outlive it.
  const auto from = [this](const char* key) { return TableField::from(_values, key); };
  const auto into = [this](const char* key) { return TableField::into(_values, key); };
  rt::Stage& stage = *UiKit::instance().engine.stage;
  const auto table = rt::make<FieldTable>(FieldTable::Rows{
      {TableField::number("Moves", from("moves"), into("moves")),
       TableField::text("Title", from("title"), into("title"))},
      {TableField::choice("Colour", rt::Value::list({"red", "green", "blue"}), from("colour"),
                          into("colour")),
       TableField::toggle("Open", from("open"), into("open"))},
      {TableField::lines("Notes", from("notes"), into("notes"))},
      {TableField::note([this] { return rt::writeJson(_values); })},
      {TableField::button([&stage] { return stage.pointSize() < 1 ? "Full size" : "Half size"; },
                          [&stage] { stage.setPointSize(stage.pointSize() < 1 ? 1 : 0.5); }),
       TableField::button([this] { return _refuses ? "Window stays" : "Window closes"; },
                          [this] { _refuses = !_refuses; })},
      {TableField::button("Open file", [] { FileChooser::open("", [](const auto&) {}); }),
       TableField::button("Save file", [] { FileChooser::save("sample.json", [](const auto&) {}); })}});
  table->setLabelWidth(110);
  table->setPosition(20, 90);
  addChild(table);

  tabs->on("change", *this, [this, table = table.get()](rt::Event& event) {
    const int tab = static_cast<TabBar*>(event.currentTarget())->selectedIndex();
    table->setVisible(tab == 0);
    // This comes last because it takes the page away; nothing here may use the page after it.
    if (tab == 2) removeFromParent(true);
  });
  stage.on<&WorkbenchPage::fit>("resize", *this);
  UiKit::instance().engine.window->on<&WorkbenchPage::onCloseWindow>("closing", *this);
  // The listener hears later changes only, so the first fitting is done by hand.
  fit();
}

void WorkbenchPage::onCloseWindow(rt::Event& event) {
  if (_refuses) static_cast<rt::ClosingEvent&>(event).preventDefault();
}

void WorkbenchPage::fit() {
  const rt::Stage& stage = *UiKit::instance().engine.stage;
  // The indices follow the order of addChild in onCreated. The table stands at x 20, and 40 less
  // in width leaves the same margin at its right.
  static_cast<rt::Quad*>(childAt(0))->setOwnSize(stage.stageWidth(), stage.stageHeight());
  childAt(1)->setWidth(stage.stageWidth());
  childAt(2)->setWidth(stage.stageWidth() - 40);
}

}  // namespace match
