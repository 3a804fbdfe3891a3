#include "editor/ToolPalette.h"

#include <algorithm>

#include "model/level/TextureName.h"
#include "runtime/controls/Button.h"
#include "runtime/controls/Plain.h"
#include "runtime/controls/ScrollContainer.h"
#include "runtime/stage/Image.h"
#include "runtime/stage/Shape.h"
#include "ui/UiKit.h"
#include "ui/workbench/Callout.h"
#include "ui/workbench/FlowLayout.h"

namespace match {
namespace {

constexpr double WIDTH = 126, HEIGHT = 112, PICTURE = 62, TOOL_GAP = 6, MOST_WIDE = 1060, MOST_HIGH = 0.65;

// None for what has no picture of its own, such as a hole.
rt::Ref<rt::Texture> pictureOf(const std::string& tool) {
  const GameObjectType kind = gameObjectType(tool);
  if (kind == GameObjectType::NONE || kind == GameObjectType::UNKNOWN) return nullptr;
  AssetManager& assets = UiKit::instance().assets;
  TextureName name{kind, MatchColor::RED};
  if (name.get().empty()) return nullptr;
  if (rt::Ref<rt::Texture> picture = assets.getTexture(name.get())) return picture;
  // Some look different from move to move, but not as a goal.
  name.goal = "break";
  return assets.getTexture(name.get());
}

rt::Ref<rt::Button> tileFor(const ToolPickers::Item& tool) {
  const auto tile = rt::make<rt::Button>();
  tile->setName(tool.label);
  const auto plate = rt::make<rt::Shape>(WIDTH, HEIGHT, rt::plain::corner);
  plate->setFill(rt::plain::paper);
  tile->addChild(plate);
  const rt::Ref<rt::Texture> texture = pictureOf(tool.value.text());
  if (texture) {
    const auto picture = rt::make<rt::Image>(texture);
    picture->setScale(PICTURE / std::max({picture->width(), picture->height(), PICTURE}));
    picture->setPosition((WIDTH - picture->width()) / 2, (PICTURE - picture->height()) / 2 + TOOL_GAP);
    tile->addChild(picture);
  }
  const double top = texture ? PICTURE + TOOL_GAP : 0;
  const auto name = rt::make<rt::TextField>(WIDTH - 2 * TOOL_GAP, HEIGHT - top, tool.label, std::string(), 22,
                                            rt::plain::ink);
  name->setAutoScale(true);
  name->setPosition(TOOL_GAP, top);
  tile->addChild(name);
  return tile;
}

}  // namespace

void ToolPalette::open(const std::vector<ToolPickers::Item>& tools, rt::DisplayObject& origin,
                       std::function<void(const std::string& tool)> picked) {
  const rt::Stage& stage = *UiKit::instance().engine.stage;
  const auto palette = rt::make<rt::ScrollContainer>(rt::make<FlowLayout>(TOOL_GAP));
  palette->setName("palette");
  palette->setWidth(std::min(stage.stageWidth() * 0.9, MOST_WIDE));
  for (const ToolPickers::Item& tool : tools) {
    const rt::Ref<rt::Button> tile = tileFor(tool);
    tile->on("triggered", *palette, [palette = palette.get(), tool = tool.value.text(), picked](rt::Event&) {
      const auto tell = picked;
      const std::string chosen = tool;
      if (auto* callout = dynamic_cast<Callout*>(palette->parent())) callout->close();
      tell(chosen);
    });
    palette->addChild(tile);
  }
  palette->validate();
  palette->setHeight(std::min(palette->height(), stage.stageHeight() * MOST_HIGH));
  Callout::show(palette, origin);
}

}  // namespace match
