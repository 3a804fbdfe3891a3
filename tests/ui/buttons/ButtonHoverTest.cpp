/*
 * Moves a simulated mouse over two buttons on a panel and checks glow, growth, tooltip and events.
 * The hint texts come from the tooltip model, the textures for the bubble from the asset manager.
 * Both are filled in before the panel goes on the stage.
 */
#include "ui/buttons/ButtonHover.h"

#include "config/ModelManager.h"
#include "runtime/core/Json.h"
#include "runtime/stage/Quad.h"
#include "runtime/stage/RenderTexture.h"
#include "ui/BaseUiElement.h"
#include "ui/UiFixture.h"

namespace match {
namespace {

struct Panel : BaseUiElement {
  // This name and the button's make up the key of the hint, as in PanelLayout_gear.
  Panel() { _layoutName = "PanelLayout"; }
};

rt::Ref<rt::Button> buttonOf(const char* name, double width, double height) {
  const auto button = rt::make<rt::Button>();
  button->addChild(rt::make<rt::Quad>(width, height));
  button->setName(name);
  return button;
}

TEST_F(UiFixture, AMouseLetsButtonsGlowAndSayWhatTheyAreFor) {
  ObjectDefDictionary& hints = *ModelManager::instance().getModel(ModelManager::TOOLTIPS_CONFIG);
  hints.setObjects(
      rt::parseJson(R"({"PanelLayout_gear": {"text_key": "settings"}, "_page": {"text_key": "settings"}})"));
  // Stand in for the pictures of the tooltip's bubble and its tail.
  for (const char* part : {"textbox_small", "textbox_tail"})
    assets->addTexture(part, rt::make<rt::RenderTexture>(96.0, 96.0));
  const auto panel = rt::make<Panel>();
  const rt::Ref<rt::Button> gear = buttonOf("gear", 100, 40), page = buttonOf("page", 600, 500);
  // A filter of the button's own, which the glow replaces and must give back.
  const auto before = rt::make<rt::ColorFilter>();
  gear->setFilter(before);
  // The gear covers 300 to 340 in height and the page starts at 400, so the mouse is over one of
  // them at a time.
  gear->setPosition(100, 300);
  page->setPosition(0, 400);
  for (const rt::Ref<rt::Button>& each : {gear, page}) {
    panel->addChild(each);
    for (const auto event : {ButtonHover::HOVER_ON, ButtonHover::HOVER_OFF})
      each->on(event, *bus, [this](rt::Event& heardNow) { heard += std::string(heardNow.type()) + ' '; });
  }
  engine.stage->addChild(panel);
  const auto sees = [this](const char* name) { return !engine.stage->findAll(name).empty(); };

  driver.step("hover gear");
  EXPECT_EQ(take(), "hover_on ");
  // A tenth larger than its 100.
  EXPECT_NEAR(gear->width(), 110, 1e-9);
  EXPECT_NE(gear->filter(), before.get());
  EXPECT_TRUE(sees("tooltip"));
  driver.wait(0.5);
  driver.step("hover page");
  driver.wait(0.5);
  // At 600 by 500 the page is too large to react: only the gear's going off is heard, no second
  // hover_on.
  EXPECT_EQ(take(), "hover_off ") << "a whole page keeps still";
  EXPECT_EQ(gear->width(), 100);
  EXPECT_EQ(gear->filter(), before.get());
  EXPECT_FALSE(sees("tooltip"));
  driver.step("hover gear");
  driver.step("tap gear");
  // The tap itself ends the hover, though the mouse is still over the gear.
  EXPECT_EQ(take(), "hover_on hover_off ");
  // The model belongs to a singleton, so the hints would stay for later tests.
  hints.clear();
}

}  // namespace
}  // namespace match
