#pragma once

#include "features/tutorial/TutorialView.h"
#include "features/tutorial/UINarrationManger.h"

namespace match {

// All that the player sees of tutorials: the darkness with its holes, and above it who speaks and points.
class TutorialStage : public TutorialView {
 public:
  explicit TutorialStage(const GameController& game) : _places(game) {}

  UIOverlayManger& overlay() const { return *_overlay; }

  void reset() override;
  bool canSwipeObjects(const GameObject& first, const GameObject& second) const override {
    return _overlay->canSwipeObjects(first, second);
  }
  std::vector<std::string> openCells() const override { return _overlay->openCells(); }
  std::string obstacle() const override;
  bool isInterrupted() const override;
  bool holdsTouches() const override;

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  void onEnterFrame();

  const TutorialPlaces _places;
  rt::Ref<UIOverlayManger> _overlay;
  rt::Ref<UINarrationManger> _narration;
};

}  // namespace match
