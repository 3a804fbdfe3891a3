#pragma once

#include <optional>

#include "features/screens/RootScreen.h"

namespace match {

// Leads from one screen to the next: it hears on the bus what has happened and decides what the player sees
// then.
class UIManager : public rt::Object {
 public:
  explicit UIManager(Singleton& singleton) : _singleton(singleton) {}

  // When the player has gone on from the title. `container` holds all screens.
  void init(rt::Container& container);

  RootScreen* rootScreen() const { return _rootScreen.get(); }
  // Empty while there is none.
  std::string_view activeScreenID() const;
  void invalidate();
  // On the stage; nothing when no level is shown, or none of its slots holds that booster.
  std::optional<rt::Point> getBoosterLocation(std::string_view booster) const;
  // That the player has come to on the map; 0 where no map is shown.
  int mapEpisode() const;

 protected:
  void onDispose() override;

 private:
  void onPauseGame();
  void onResumeGame();
  void onGameOver();
  void leaveAiRun();
  void onExitGame();
  void onNextLevel();
  void onCompleteDismiss();
  void stopLevel();

  Singleton& _singleton;
  rt::Ref<RootScreen> _rootScreen;
};

}  // namespace match
