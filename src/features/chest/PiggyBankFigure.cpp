#include "features/chest/PiggyBankFigure.h"

#include "assets/Sounds.h"
#include "runtime/core/Log.h"

namespace match {

std::string PiggyBankFigure::filling(int stars, bool isFull) {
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
  armature()->on("soundEvent", *this, [this](rt::Event& event) {
    if (!std::exchange(_holdsOthers, true)) Sounds::soundManager().pauseAll();
    Sounds::playSound(Sounds::keyOfClip(event.data().text()));
  });
}

void PiggyBankFigure::onDispose() {
  if (std::exchange(_holdsOthers, false)) Sounds::soundManager().resumeAll();
  DragonBoneObject::onDispose();
}

}  // namespace match
