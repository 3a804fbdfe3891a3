#pragma once

#include "view/sprites/MatchSprite.h"

namespace match {

// What belongs to a cell rather than standing in it. Spawners and marks on cells are never seen in play, so
// they have no sprite of their own.

// The basket under a column that takes collectibles off the board.
class CollectorSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;

 protected:
  void setSprite() override;
};

// Where falling pieces leave one cell, and where they come out over another.
class PortalSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;

 protected:
  void setSprite() override;
};

// A tile that recolours the piece on it.
class ColorChangerSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;

 protected:
  void setSprite() override;
};

// A piece of a belt. Its data say from where to where it carries.
class ConveyorBeltSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;

  bool showEffect(std::string_view name) override;

 protected:
  void setSprite() override;

 private:
  void run();

  // Turned as the belt lies; within it everything goes up, or up and to the left.
  rt::Ref<rt::Container> _road;
  bool _isBend = false;
};

// Splashes when it wraps a piece.
class BubbleMakerSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

  bool showEffect(std::string_view name) override;
};

// A turntable under four cells, of which its own is the upper left one.
class ObjectSpinnerSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;

  bool showEffect(std::string_view name) override;

 protected:
  void setSprite() override;

 private:
  // A quarter turn, in the direction that its data say.
  void spin();
  bool isCounterClockwise() const;

  double _angle = 0;
};

}  // namespace match
