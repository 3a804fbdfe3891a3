#pragma once

namespace match {

// What the tower asks and tells on its way. Each call opens another popup.
struct MysteryTowerPopups {
  static void showMenu();
  static void showGame();
  static void showKeys();
  static void showLastChance();
  static void showAreYouSure();
  // Pays the pool as it opens. Once it's closed, in whatever way, the climb is over.
  static void showSuccess();
  static void showHelp();
};

}  // namespace match
