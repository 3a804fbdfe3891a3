/*
 * Builds a folding developer menu over a running game, with buttons that act on the board's rules,
 * the game controller and two readouts. The constructor makes the buttons and keeps them in
 * _buttons; unfolding puts them into _menu, folding takes them out. The PID panel is filled from
 * the level and then follows the regulator through events on the board's bus, with _weights
 * leading from a row and key to the label to rewrite. Game controller and board have to exist
 * before the constructor runs. While levels are being photographed, it hides itself and saves a
 * picture of the window.
 */
#include "dev/screens/GameScreenDevHUD.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "app/NotificationType.h"
#include "app/display/ControlsUIUtil.h"
#include "config/GameConfig.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/tuning/VLRPIDController.h"
#include "model/MatchManager.h"
#include "runtime/controls/Plain.h"
#include "runtime/core/Log.h"
#include "ui/workbench/FileChooser.h"

namespace match {
namespace {

constexpr double LEAST_WIDTH = 200;
constexpr uint32_t GREY = 0xD8D8D8, WHITE = 0xFFFFFF, BLACK = 0x000000;

rt::Ref<rt::LayoutGroup> column() {
  const auto layout = rt::make<rt::VerticalLayout>();
  layout->setHorizontalAlign(rt::Align::justify);
  return rt::make<rt::LayoutGroup>(layout);
}

rt::Ref<rt::TextButton> greyButton(std::string label) {
  const auto button = ControlsUIUtil::buttonWithLabel(label);
  // The name comes from the label, with underscores for blanks: "set 0 move" becomes "set_0_move".
  std::replace(label.begin(), label.end(), ' ', '_');
  button->setName(std::move(label));
  button->setColors(GREY, BLACK);
  return button;
}

// A text on a plate of its own, since it lies over the board.
rt::Ref<rt::Container> line(std::string text, uint32_t color, uint32_t paper,
                            rt::Ref<rt::Label>* label = nullptr) {
  const auto words = ControlsUIUtil::labelWithText(std::move(text));
  words->field().setColor(color);
  // Lays the text out now, because the plate takes its size from it in the next lines.
  words->validate();
  const double width = std::max(words->width() + 2 * rt::plain::padding, LEAST_WIDTH);
  const auto plate = rt::make<rt::Quad>(width, words->height(), paper);
  const auto both = rt::make<rt::Container>();
  words->setX(rt::plain::padding);
  both->addChild(plate);
  both->addChild(words);
  // Handed out to callers that want to change the text later. The plate keeps the width of the
  // first text.
  if (label) *label = words;
  return both;
}

const char* godModeLabel() {
  return GameConfig::GOD_MODE_ENABLED ? "God Mode: On" : "God Mode: Off";
}

}  // namespace

const rt::Class& GameScreenDevHUD::type() {
  static const rt::Class& type =
      rt::Class::define<GameScreenDevHUD>("match.GameScreenDevHUD", LayoutGroup::type());
  return type;
}
RT_CLASS(GameScreenDevHUD)

GameScreenDevHUD::GameScreenDevHUD()
    : LayoutGroup(rt::make<rt::VerticalLayout>()),
      _board(Singleton::instance().gameController()->board()),
      _menuButton(greyButton("Menu +")),
      _menu(column()) {
  setName("devHUD");
  _menuButton->setName("devMenu");
  _menuButton->on<&GameScreenDevHUD::toggleMenu>("triggered", *this);
  const auto add = [this](const char* label, std::function<void()> pressed) {
    const auto button = greyButton(label);
    button->on("triggered", *this, [pressed = std::move(pressed)](rt::Event&) { pressed(); });
    _buttons.push_back(button);
  };
  MatchManager& rules = _board.rules();
  add("replay", [this] { _board.bus().dispatchEventWith(NotificationType::REPLAY_GAME); });
  add("set 0 move", [&rules] { rules.forceGameFail(); });
  // The button doesn't exist yet when its action is made, so the action remembers the place it is
  // about to get: two buttons are there already, and this becomes number 2. Another add in between
  // these steps would break that.
  add(godModeLabel(), [this, place = _buttons.size()] {
    GameConfig::GOD_MODE_ENABLED = !GameConfig::GOD_MODE_ENABLED;
    // The flag alone isn't enough; the controller is told to take up the changed configuration.
    Singleton::instance().gameController()->refreshConfig();
    _buttons[place]->setText(godModeLabel());
  });
  for (const int stars : {1, 2, 3}) {
    add(rt::join("Win ", stars, " Star").c_str(),
        [&rules, stars] { rules.forceGameCompleteWithStars(stars, false); });
  }
  add("Show PID", [this] { showPID(); });
  add("Show DTS", [this] { showDTS(); });
  addChild(_menuButton);
  addChild(_menu);
  if (MENU_ON) expand();
  if (Singleton::instance().sessionFlags().screenshottingAllLevels) takeScreenShot();
}

void GameScreenDevHUD::takeScreenShot() {
  constexpr double UNTIL_SEEN = 0.3;
  // Hidden first, so that the menu isn't in the picture. The wait lets the stage be drawn without
  // it, and the level's id is copied now, so the file is named after the level this was started
  // for.
  setVisible(false);
  Singleton::instance().engine().timers.after(UNTIL_SEEN, *this, [level = _board.level()->id()] {
    // The way behind the episode's last level ends here.
    if (!Singleton::instance().sessionFlags().screenshottingAllLevels) return;
    const std::filesystem::path folder = FileChooser::start() / "LevelScreens";
    // With an error code a failure doesn't throw. If the folder is missing after all, the file
    // can't be opened, and the check at the end reports it.
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    std::ofstream out(folder / (level + ".png"), std::ios::binary);
    out << Singleton::instance().engine().window->shot().png();
    // Writing is buffered, so a full disk may show only at the flush. A file that never opened
    // fails here too.
    if (!out.flush()) rt::logWarning((folder / level).string(), ".png can't be written");
  });
}

void GameScreenDevHUD::toggleMenu() {
  MENU_ON = !MENU_ON;
  MENU_ON ? expand() : collapse();
}

void GameScreenDevHUD::expand() {
  _menuButton->setText("Menu -");
  // They go in at the end, so below a PID panel that stayed while the menu was folded.
  for (const rt::Ref<rt::TextButton>& button : _buttons) _menu->addChild(button);
}

// The panel of the regulator stays, to be watched while one plays.
void GameScreenDevHUD::collapse() {
  _menuButton->setText("Menu +");
  // Only taken out of the menu; _buttons still holds them for the next unfolding.
  for (const rt::Ref<rt::TextButton>& button : _buttons) button->removeFromParent();
  if (_dtsReadout) _dtsReadout->removeFromParent();
}

void GameScreenDevHUD::showPID() {
  // The same button opens and closes. Closing also ends the listening, so that no event writes to
  // labels of a panel that is gone.
  if (const rt::Ref<rt::LayoutGroup> panel = std::exchange(_pidPanel, nullptr)) {
    _board.bus().off<&GameScreenDevHUD::onPIDControllerChange>(VLRPIDController::PID_CONTROLLER_CHANGE,
                                                               *this);
    return panel->removeFromParent(true);
  }
  _pidPanel = rt::make<rt::LayoutGroup>(rt::make<rt::VerticalLayout>());
  _pidPanel->setName("pidPanel");
  // Touches go through to the board, which is played on meanwhile.
  _pidPanel->setTouchable(false);
  _pidPanel->addChild(line("PID Controller", WHITE, BLACK));
  addColours(*_pidPanel);
  _menu->addChild(_pidPanel);
}

void GameScreenDevHUD::addColours(rt::Container& panel) {
  // Entries of an earlier panel point to its labels and have to go before new ones are made.
  _weights.clear();
  const auto add = [&panel](std::string text, rt::Ref<rt::Label>* label = nullptr) {
    panel.addChild(line(std::move(text), BLACK, WHITE, label));
  };
  const auto* regulator = dynamic_cast<const VLRPIDController*>(_board.vlrPIDController.get());
  // Covers a missing regulator, one of another kind and one that is switched off. It returns
  // before the listener is added, so the panel then stays as it is.
  if (!regulator || !regulator->enabled) return add("Disabled");
  const PIDLevelDef& level = regulator->pidLevelDef();
  for (const auto& [name, value] : {std::pair("ALFA: ", level.alpha), std::pair("BETA: ", level.beta),
                                    std::pair("DT: ", level.dt), std::pair("KP: ", level.kp)})
    add(name + rt::numberText(value));
  for (const ColorTable::Row& row : _board.level()->colorTable.table) {
    add("Table: " + row.id);
    const rt::Value weights = VLRPIDController::toValue(row);
    for (const auto& [key, weight] : weights.members()) {
      // The id is already in the heading. Leaving it out of _weights also matters later, when an
      // event brings it along with the weights.
      if (key == "id") continue;
      rt::Ref<rt::Label> label;
      add(rt::join(key, ": ", weight), &label);
      label->setName("weight_" + key);
      // Row and key together, as a key comes up in several rows: row "A" and key "B" make "AB".
      // onPIDControllerChange has to build it in the same way.
      _weights[row.id + key] = label.get();
    }
  }
  _board.bus().on<&GameScreenDevHUD::onPIDControllerChange>(VLRPIDController::PID_CONTROLLER_CHANGE, *this);
}

void GameScreenDevHUD::onPIDControllerChange(rt::Event& event) {
  const rt::Value& row = event.data();
  for (const auto& [key, weight] : row.members()) {
    // The row's own "id" is among the members too, but finds no label and so is never read as a
    // number.
    const auto found = _weights.find(row["id"].text() + key);
    if (found != _weights.end() && found->second)
      found->second->setText(rt::join(key, " : ", rt::rounded(weight.number() * 1000) / 1000));
  }
}

// Folded away it still counts as open.
void GameScreenDevHUD::showDTS() {
  // After the menu was folded, the first press therefore only drops the hidden readout, and the
  // second shows a new one.
  if (const rt::Ref<rt::LayoutGroup> readout = std::exchange(_dtsReadout, nullptr))
    return readout->removeFromParent(true);
  _dtsReadout = rt::make<rt::LayoutGroup>(rt::make<rt::VerticalLayout>());
  _dtsReadout->setName("dtsReadout");
  // Without a level the default values stand in.
  const DTSVariables tuned = _board.level() ? _board.level()->dtsVariables : DTSVariables();
  _dtsReadout->addChild(line(tuned.tuned ? "DTS: ON" : "DTS: OFF", BLACK, WHITE));
  if (tuned.tuned) {
    _dtsReadout->addChild(
        line(rt::join("Original Moves: ", tuned.originalMoves, "| Modified Moves: ", tuned.modifiedMoves),
             WHITE, BLACK));
  }
  _menu->addChild(_dtsReadout);
}

}  // namespace match
