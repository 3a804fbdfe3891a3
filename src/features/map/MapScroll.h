#pragma once

#include "features/map/LandAbove.h"
#include "features/map/MapElement.h"
#include "runtime/text/TextField.h"
#include "ui/scroll/ScrollView.h"

namespace match {

// The map as one tall column, as wide as the stage, that a finger moves: the lands, clouds over those that
// aren't open yet, above them the post at the end of the road, or another land, and friends and the companion
// on top.
//
// Places on the map count in its own units, from the upper edge of the last episode.
class MapScroll : public rt::Container {
 public:
  MapScroll();

  rt::Container& mapContainer() const { return *_mapContainer; }
  rt::Container& fbContainer() const { return *_fbContainer; }
  rt::Container& cloudContainer() const { return *_cloudContainer; }
  ScrollView& view() const { return *_scrollView; }

  // In place of the post, before the first set-up.
  void setLandAbove(rt::Ref<LandAbove> land) { _landAbove = std::move(land); }
  LandAbove* landAbove() const { return _landAbove.get(); }
  // Once the pictures are there, and again when the stage has got another size.
  void setupScrollView();
  double scaleFactor() const { return _scaleFactor; }
  // Where the upper edge of the screen lies, and how much of the map it shows.
  double top() const;
  double seenHeight() const;
  int episodeAt(double place) const;
  // A finger moves it wherever nothing else takes the touch.
  rt::DisplayObject* hitTest(rt::Point point, bool forTouch = true) override;

  // The lower edge of the episode comes to that of the screen.
  void scrollToEpisode(int episode);
  void scrollToTop();
  // All the way up, to what stands above the lands.
  void scrollToEOC();
  // Shows that place a little below the middle, or further down if it's to be so far below the upper edge of
  // the screen; in so many seconds, or at once.
  void centerOn(double place, double seconds = 0, double leastDown = 0);

 private:
  // How much room it takes.
  double placePost();
  double placeLandAbove();
  void scrollTo(double offset, double seconds = 0);

  const rt::Ref<rt::Container> _mapContainer = rt::make<rt::Container>(),
                               _fbContainer = rt::make<rt::Container>(),
                               _cloudContainer = rt::make<rt::Container>();
  rt::Ref<ScrollView> _scrollView;
  rt::Tween _glide;
  rt::Ref<rt::Image> _mapPost, _mapPre;
  rt::Ref<rt::TextField> _comingSoonText;
  rt::Ref<LandAbove> _landAbove;
  double _scaleFactor = 1, _scrollViewBoundYBottom = 0;
};

}  // namespace match
