#pragma once

#include "view/sprites/MatchSprite.h"

namespace match {

// What belongs to a cell rather than standing in it. Much of it only level makers see, on boards that aren't
// in play: where spawners are, the numbers of portals, the ways of belts, and what may not happen in a cell.

// The basket under a column that takes collectibles off the board.
class CollectorSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;

 protected:
  void setSprite() override;
};

// An arrow over the cell below which new pieces come: green, blue where no collectible does, yellow for one
// with a name.
class SpawnerSprite : public GameSprite {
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
  void setText() override;
};

// Up to four marks, each in its corner.
class TileSpecifierSprite : public GameSprite {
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
  void addArrows();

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
