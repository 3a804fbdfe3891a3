#pragma once

namespace match {

struct GameQuestions;
class StoreManager;

// What players see of their purchases. The rules of the store ask, and the platform's store tells.
struct PurchasePopups {
  static void join(StoreManager& store, GameQuestions& questions);
};

}  // namespace match
