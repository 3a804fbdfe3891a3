#pragma once

#include <string_view>
#include <vector>

#include "assets/Sounds.h"
#include "view/GameSprite.h"
#include "view/effect/EffectPicture.h"

namespace match {

// What a breaking piece shows and sounds like: the stripes of a line breaker, the blast of a bomb, the swirl
// of a rainbow. All of it is pictures on the effects layer, which go by themselves, or with the board.
class BreakEffects {
 public:
  explicit BreakEffects(ViewServices& services) : _services(services) {}

  void createMatchEffectOnSprite(GameSprite& sprite);
  void rainbowEffect(GameSprite& sprite);
  void pinwheelEffect(GameSprite& sprite);
  void DoSuckInEffect(GameSprite& sprite);
  void changeColorEffect(GameSprite& sprite);
  // A ring runs over the whole board; golden for a medal.
  void doubleRainbowEffect(rt::Point place, std::string_view ring = {});
  // One of two that are about to do that.
  void swell(GameSprite& sprite);
  void placeBubbleEffect(rt::Point place);
  void shine(GameSprite& sprite);

 private:
  void gather(rt::Point place);
  void playBreakType(GameSprite& sprite);
  // A line of light through the piece, so many cells wide.
  void columnEffect(GameSprite& sprite, double rotation, double radius);
  void columnEffectFromObject(GameSprite& sprite);
  void sodaEffectFromObject(GameSprite& sprite);
  void bombEffect(rt::Point place, double scale, double timeScale);
  void poofEffect(GameSprite& sprite);
  void plusNumEffect(GameSprite& sprite, int count);
  void spin(GameSprite& sprite, double seconds, double turns);
  void swirl(GameSprite& sprite, EffectPicture::Manner manner, std::string_view texture = {});

  ViewServices& _services;
  std::vector<rt::Weak<rt::DisplayObject>> _swirls;
};

}  // namespace match
