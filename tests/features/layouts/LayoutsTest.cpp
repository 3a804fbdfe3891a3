// Builds every layout that ships for the class that uses it, and names what a player would otherwise miss.

#include <gtest/gtest.h>

#include <set>

#include "assets/Layouts.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "runtime/controls/Popup.h"
#include "runtime/engine/Driver.h"
#include "support/TestFolder.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {
namespace {

constexpr double WIDTH = 640, HEIGHT = 960;

struct LayoutsTest : testing::Test {
  LayoutsTest() {
    std::set<std::string> scenes;
    for (const std::string& file : engine.system.content.list("spritesheets"))
      scenes.insert(file.substr(0, file.find_first_of("-.")));
    bool isReady = false;
    singleton.load({scenes.begin(), scenes.end()}, *engine.stage, [&] { isReady = true; });
    rt::Driver driver(engine, singleton.bus());
    for (int i = 0; i < 600 && !isReady; ++i) driver.wait(0.1);
    EXPECT_TRUE(isReady);
  }

  template <class... Parts>
  void fault(const Parts&... parts) {
    faults += layout + ": " + rt::join(parts...) + "\n";
  }
  void checkTexture(const std::string& name) {
    if (!singleton.assets().getTexture(name)) fault("there is no picture ", name);
  }

  void checkTree();
  void checkNode(const rt::Value& node);
  void checkEntries(const Layout& entries);
  void checkUse(const LayoutUse& use);
  void checkPlace(const std::string& name, const rt::Rect& place, const rt::Rect& whole);

  rt::TestFolder folder;
  rt::Engine engine{{.places = {.data = folder.path()}, .isSimulated = true}};
  Singleton singleton{engine};
  std::string layout, faults;
};

void LayoutsTest::checkNode(const rt::Value& node) {
  const std::string& key = node["customParams"]["localizeKey"].text();
  if (!key.empty() && !TextManager().keyExists(key)) fault("there is no text ", key);
  for (const rt::Value& argument : node["constructorParams"].items()) {
    if (argument.has("textureName")) checkTexture(argument["textureName"].text());
  }
  for (const rt::Value& child : node["children"].items()) checkNode(child);
}

void LayoutsTest::checkTree() {
  checkNode(Layouts::getUIBuilderLayout(layout)["layout"]);
  try {
    UiKit::instance().load(layout);
  } catch (const std::exception& error) {
    fault(error.what());
  }
}

void LayoutsTest::checkEntries(const Layout& entries) {
  for (const rt::Ref<SubObject>& entry : entries.children) {
    // With data it's something else: a place, or what lives on the map.
    const bool isPicture =
        entry->type == Layout::BUTTON || (entry->type == Layout::IMAGE && entry->data.empty());
    if (isPicture) checkTexture(entry->textureName.substr(0, entry->textureName.find("_flip")));
    if (entry->type == Layout::CLASS && !rt::Class::find(entry->name))
      fault("there is no class ", entry->name);
    checkEntries(*entry);
  }
}

// Popups lie in the middle of the stage.
void LayoutsTest::checkPlace(const std::string& name, const rt::Rect& place, const rt::Rect& whole) {
  const double x = place.x - whole.centre().x + WIDTH / 2, y = place.y - whole.centre().y + HEIGHT / 2;
  if (x < -0.5 || y < -0.5 || x + place.width > WIDTH + 0.5 || y + place.height > HEIGHT + 0.5)
    fault(name, " lies outside the screen");
}

void LayoutsTest::checkUse(const LayoutUse& use) {
  // Banners reach from edge to edge.
  const bool isPopup = use.user.isA(rt::Popup::type()) && !use.user.bareName().ends_with("Slider");
  if (const Layouts::Orientations* variants = Layouts::getLayouts(layout); variants && variants->portrait) {
    const Layout& entries = *variants->portrait;
    for (const std::string_view name : use.names) {
      if (!entries.getChildByName(name)) fault(use.user.bareName(), " looks for ", name);
    }
    const rt::Rect whole{0, 0, double(entries.width), double(entries.height)};
    for (const rt::Ref<SubObject>& entry : entries.children) {
      const bool calls = entry->type == Layout::BUTTON || entry->type == Layout::SCALE_BUTTON;
      if (calls && !use.user.handler(entry->data))
        fault(use.user.bareName(), " has no handler ", entry->data);
      const double width = entry->width, height = entry->height;
      if (isPopup)
        checkPlace(entry->name,
                   {entry->x * whole.width - width / 2, entry->y * whole.height - height / 2, width, height},
                   whole);
    }
    return;
  }
  const UIBuilder::Loaded loaded = UiKit::instance().load(layout);
  auto& root = dynamic_cast<rt::Container&>(*loaded.object);
  for (const std::string_view name : use.names) {
    if (!root.find(name)) fault(use.user.bareName(), " looks for ", name);
  }
  for (const LayoutNodes::Entry& entry : loaded.params.entries) {
    const std::string& name = entry.object->name();
    if (name.starts_with('_') && !use.user.hasField(name)) fault(use.user.bareName(), " has no field ", name);
    if (isPopup && entry.object->isTouchable() && entry.object != &root)
      checkPlace(name, entry.object->bounds(&root), root.bounds(&root));
  }
}

TEST_F(LayoutsTest, FitTheClassesThatUseThem) {
  const std::vector<std::string> files = engine.system.content.list("layouts");
  ASSERT_FALSE(files.empty()) << "./workshop builds the layouts";
  for (const std::string& file : files) {
    layout = file.substr(0, file.find('.'));
    if (!file.ends_with(".xml")) {
      checkTree();
      continue;
    }
    Layouts::loadLayouts(layout);
    checkEntries(*Layouts::getLayouts(layout)->portrait);
  }

  // A class may fill its fields from several layouts.
  std::map<const rt::Class*, std::set<std::string>> filled;
  for (const LayoutUse& use : LayoutUse::all()) {
    layout = use.layout;
    if (!Layouts::has(layout)) {
      fault("there is no such layout");
      continue;
    }
    try {
      checkUse(use);
    } catch (const std::exception&) {
      // It can't be built: that is told above.
      continue;
    }
    if (Layouts::getLayouts(layout)) continue;
    const std::string document = rt::writeJson(Layouts::getUIBuilderLayout(layout));
    std::set<std::string>& fields = filled[&use.user];
    for (const std::string& field : use.user.fields()) {
      if (document.find('"' + field + '"') != std::string::npos) fields.insert(field);
    }
  }
  // Not every popup has a cross in its corner.
  const std::set<std::string> optional = [] {
    const auto names = BaseGamePopup::type().fields();
    return std::set<std::string>(names.begin(), names.end());
  }();
  for (const auto& [user, fields] : filled) {
    layout = user->bareName();
    for (const std::string& field : user->fields()) {
      if (field.starts_with('_') && !fields.count(field) && !optional.count(field))
        fault("no layout fills ", field);
    }
  }
  EXPECT_EQ(faults, "");
}

}  // namespace
}  // namespace match
