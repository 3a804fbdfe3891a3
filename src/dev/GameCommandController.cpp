/*
 * Ties each developer command to what it does, through the GameCommandDispatcher. Each handler
 * goes through listen, which puts the check for developers in front of it. What concerns the rest
 * of the game goes out through the public callbacks, and a command whose callbacks aren't set does
 * nothing.
 */
#include "dev/GameCommandController.h"

#include "app/StringUtil.h"
#include "app/device/OrvoMobile.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "dev/BoardLoader.h"
#include "dev/GameCommandDef.h"
#include "runtime/core/Numbers.h"

namespace match {

// The handlers keep references to the engine and the board, and _build is a reference too, so all
// three must outlive this controller.
GameCommandController::GameCommandController(rt::Engine& engine, Board& board, const BuildConfig& build)
    : _build(build) {
  listen(GameCommandDef::SAVE, [&](const rt::Value&) { BoardLoader::save(board); });
  listen(GameCommandDef::LOAD, [&](const rt::Value&) { BoardLoader::load(board); });
  listen(GameCommandDef::DESTROY_CONTEXT, [&](const rt::Value&) { engine.window->loseContext(); });
  listen(GameCommandDef::SET_UNLOCKED_LEVEL,
         [this](const rt::Value& param) { setUnlockedLevel(rt::toText(param["id"])); });
  listen(GameCommandDef::REMINDERS, [&](const rt::Value&) { listReminders(engine.clock); });
}

void GameCommandController::listen(std::string_view name, std::function<void(const rt::Value& param)> call) {
  GameCommandDispatcher::instance().on(name, *this, [this, call = std::move(call)](rt::Event& event) {
    // Asked at each command rather than once at the start, so a config that changes later counts
    // at once.
    const bool isDeveloper =
        _build.CONSOLE_ENABLE || ModelManager::instance().data(ModelManager::GAME_CONFIG)["devTool"];
    if (isDeveloper) call(static_cast<GameCommandEvent&>(event).command.param);
  });
}

void GameCommandController::setUnlockedLevel(std::string_view id) const {
  const std::vector<std::string_view> parts = StringUtil::split(id, '_');
  // "3_7" gives 3 and 7. A part that isn't there counts as 0, so "3" gives 3 and 0.
  const auto number = [&](size_t place) {
    return place < parts.size() ? rt::toInt(rt::toNumber(rt::Value(parts[place]))) : 0;
  };
  if (unlockLevel) unlockLevel(number(0), number(1));
}

// "1:03:20 Your lives are back. …", a line for each.
void GameCommandController::listReminders(const rt::Clock& clock) const {
  if (!answer || !leave) return;
  // The list is read only after this, since it is the pretended leaving that plans the reminders.
  leave(true);
  std::string text;
  for (const rt::Value& reminder : OrvoMobile::scheduledLocalNotifications().items()) {
    // Milliseconds from now: 3,800,000 of them are 3800 seconds, shown as 1:03:20.
    const double wait = reminder["fireDate"].number() - static_cast<double>(clock.epochMilliseconds());
    text +=
        rt::join(text.empty() ? "" : "\n",
                 TimeFormat::formatTime(wait / TimeFormat::MILLI_IN_SECOND, TimeFormat::HOURS, true, true),
                 " ", reminder["alertBody"]);
  }
  leave(false);
  answer(text);
}

}  // namespace match
