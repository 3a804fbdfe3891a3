/*
 * Loads the companion's skeleton, names its filling animations, and plays the clips that its
 * armature asks for through sound events.
 */
#include "features/chest/PiggyBankFigure.h"

#include "assets/Sounds.h"
#include "runtime/core/Log.h"

namespace match {

std::string PiggyBankFigure::filling(int stars, bool isFull) {
  // Three stars give "Pomo_3_star", or "Pomofull_3_star" for a full chest.
  return rt::join(isFull ? "Pomofull_" : "Pomo_", stars, "_star");
}

PiggyBankFigure::PiggyBankFigure() {
  constexpr const char* NAME = "PiggyBankPomo";
  if (auto* figures = DragonBoneAnimationManager::current()) {
    figures->queueEmbedSkeleton(NAME);
    figures->queueAtlas(NAME);
  }
  loadArmature("PiggyBankPomo");
}

void PiggyBankFigure::onCreated() {
  DragonBoneObject::onCreated();
  if (!armature()) return;
  // Only the first sound event stops what else is playing; later ones leave the figure's own
  // earlier sounds alone.
  armature()->on("soundEvent", *this, [this](rt::Event& event) {
    // Held and let go again, their ends would burst in seconds after their moment.
    if (!std::exchange(_isHeard, true)) Sounds::soundManager().stopAll();
    Sounds::playSound(Sounds::keyOfClip(event.data().text()));
  });
}

}  // namespace match
