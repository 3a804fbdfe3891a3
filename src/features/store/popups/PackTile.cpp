#include "features/store/popups/PackTile.h"

#include <algorithm>
#include <map>

#include "app/StringUtil.h"
#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "features/boosters/BoosterHint.h"
#include "model/types/BoosterType.h"
#include "runtime/controls/Button.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/UiKit.h"
#include "ui/buttons/ButtonTooltip.h"

namespace match {
namespace {

void fill(rt::Button& button, const PackTile& thing) {
  button.child<rt::Image>("itemImage")->setTexture(UiKit::instance().assets.getTexture(thing.texture));
  button.child<rt::TextField>("amount")->setText(thing.amount);
  button.on("triggered", button, [&button, hint = thing.hint](rt::Event& event) {
    event.stopPropagation();
    ButtonTooltip::show(button, hint);
  });
}

struct Line {
  std::vector<rt::Button*> shown;
  // Where the last one is, shown or not.
  double right = 0;
};

// Those in which something is shown; that always stands at the left.
std::vector<Line> linesOf(rt::Container& group) {
  std::map<double, Line> lines;
  for (int i = 0; i < group.childCount(); ++i) {
    auto& tile = dynamic_cast<rt::Button&>(*group.childAt(i));
    Line& line = lines[tile.y()];
    line.right = tile.x();
    if (tile.isVisible()) line.shown.push_back(&tile);
  }
  std::vector<Line> shown;
  for (const auto& [y, line] : lines) {
    if (!line.shown.empty()) shown.push_back(line);
  }
  return shown;
}

void stretch(const std::vector<rt::Button*>& line, double extra) {
  const double share = extra / static_cast<double>(line.size());
  for (size_t i = 0; i < line.size(); ++i) {
    rt::Button& tile = *line[i];
    tile.setX(tile.x() + static_cast<double>(i) * share);
    tile.childAt(0)->setWidth(tile.childAt(0)->width() + share);
    for (int part = 1; part < tile.childCount(); ++part)
      tile.childAt(part)->setX(tile.childAt(part)->x() + share / 2);
  }
}

// Some part, some whole costume, or a certain one by the name of its picture.
void addCostume(std::vector<PackTile>& tiles, const rt::Value& data, const rt::Value& costumes) {
  const std::string id = data["costumeID"].text();
  std::string what = id.empty() ? data["costume"].text() : id;
  if (what.empty()) return;
  if (what.ends_with("_all")) what.resize(what.find('_'));
  const TextManager texts;
  std::string picture = StringUtil::firstLetterToUpperCase(what);
  if (const size_t stroke = picture.find('_'); stroke == std::string::npos)
    picture = what;
  else
    picture.insert(stroke + 1, "part");
  if (what == "any") picture = "puzzle_icon";
  if (what == "complete") picture = "pomo_costume_any";
  const bool isPart = what == "any" || what.find('_') != std::string::npos;
  const int charges = costumes["owned"][what]["mostCharges"].integer(1);
  tiles.push_back({picture, rt::join('x', charges),
                   texts.getText(isPart ? "random_costume_piece" : "costume_fullpage_title")});
}

// Up to an hour in minutes, beyond it in hours; with `isExact` what is left of the last one, too.
std::string timeText(int seconds, bool isExact) {
  if (seconds <= TimeFormat::HOUR_IN_SECOND)
    return TimeFormat::formatTimeShowOnly(seconds, TimeFormat::MINUTES);
  const std::string hours = TimeFormat::formatTimeShowOnly(seconds);
  return isExact
             ? hours + ' ' +
                   TimeFormat::formatTimeShowOnly(seconds % TimeFormat::HOUR_IN_SECOND, TimeFormat::MINUTES)
             : hours;
}

}  // namespace

std::vector<PackTile> PackTile::of(const StoreObjectDef& pack, const rt::Value& costumes) {
  std::vector<PackTile> tiles;
  for (const char* kind : {"pregame_boosters", "boosters"}) {
    for (const auto& [id, amount] : pack.data[kind].members())
      tiles.push_back({std::string(BoosterType::getStoreItemTextureName(id)), rt::join("x", amount.integer()),
                       BoosterHint::use(id)});
  }
  addCostume(tiles, pack.data, costumes);
  const auto addTime = [&](const char* name, const char* texture, const std::string& time) {
    if (pack.data[name].integer() > 0) tiles.push_back({texture, time, BoosterHint::free(name)});
  };
  for (const char* name : {"unlimited_rainbow", "unlimited_plus_moves", "unlimited_bomb"})
    addTime(name, name, timeText(pack.data[name].integer(), false));
  // They are sold by the hour.
  addTime(
      "unlimited_lives", "generic_heart_unlimited",
      TimeFormat::formatTimeShowOnly(pack.data["unlimited_lives"].integer() * TimeFormat::HOUR_IN_SECOND));
  addTime("infinite_global_energy", "costume_charge_icon_infinite",
          timeText(pack.data["infinite_global_energy"].integer(), true));
  if (const int energy = pack.data["global_energy"].integer())
    tiles.push_back(
        {"costume_charge_icon", rt::join("x", energy), TextManager().getText("energy_element_tooltip")});
  return tiles;
}

void PackTile::show(const std::vector<PackTile>& tiles, const std::vector<rt::Container*>& groups) {
  const int count = static_cast<int>(tiles.size());
  const auto fitting = std::find_if(groups.begin(), groups.end() - 1,
                                    [&](const rt::Container* group) { return group->childCount() >= count; });
  for (rt::Container* group : groups) group->setVisible(group == *fitting);

  rt::Container& group = **fitting;
  for (int i = 0; i < group.childCount(); ++i) {
    auto& tile = dynamic_cast<rt::Button&>(*group.childAt(i));
    tile.setVisible(i < count);
    if (i < count) fill(tile, tiles[static_cast<size_t>(i)]);
  }
  // What the hidden ones leave free belongs to their line.
  for (const Line& line : linesOf(group)) stretch(line.shown, line.right - line.shown.back()->x());
}

void PackTile::widen(rt::Container& group, double extra) {
  for (const Line& line : linesOf(group)) stretch(line.shown, extra);
}

}  // namespace match
