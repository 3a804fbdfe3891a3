/*
 * Lays the map, its clouds and what stands above them into one scroll view and converts between
 * map units and scroll offsets. setupScrollView fixes the scale, the map's offset and the lower
 * bound; top, episodeAt and the scroll methods all work from these, so it must run first and again
 * after a resize. All scrolling ends in scrollTo, which clamps the target.
 */
#include "features/map/MapScroll.h"

#include <algorithm>

#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

// Null while the texture isn't loaded; callers then try again at the next layout.
rt::Ref<rt::Image> picture(std::string_view name) {
  const rt::Ref<rt::Texture> texture = UiKit::instance().assets.getTexture(name);
  return texture ? rt::make<rt::Image>(texture) : nullptr;
}

}  // namespace

MapScroll::MapScroll()
    : _scrollView(
          rt::make<ScrollView>(rt::Rect{0, 0, LayoutUtils::stageWidth(), LayoutUtils::stageHeight()})) {
  _fbContainer->setName("fbContainer");
  for (const rt::Ref<rt::Container>& layer : {_mapContainer, _cloudContainer, _fbContainer})
    _scrollView->containerView().addChild(layer);
  addChild(_scrollView);
}

void MapScroll::setupScrollView() {
  const double width = LayoutUtils::stageWidth(), height = LayoutUtils::stageHeight();
  _scaleFactor = width / MapElement::mapWidth();
  // Comes first, because the layer offsets and the bound below are measured from it.
  _mapContainer->setY(_landAbove ? placeLandAbove() : placePost());

  const double mapHeight = MapElement::negativeMapHeight();
  if (!_mapPre && (_mapPre = picture("map_pre"))) {
    _mapPre->setWidth(MapElement::mapWidth());
    _mapPre->setY(mapHeight);
    _mapContainer->addChildAt(_mapPre, 0);
  }
  for (rt::Container* layer : {_mapContainer.get(), _cloudContainer.get(), _fbContainer.get()})
    layer->setScale(_scaleFactor);
  _cloudContainer->setY(0);
  _fbContainer->setY(_mapContainer->y());

  const double end = _mapContainer->y() + mapHeight * _scaleFactor;
  // The bound stops at the end of the lands, though the content size also counts the picture below
  // them. A map shorter than the screen gets 0.
  _scrollViewBoundYBottom = std::max(end - height, 0.0);
  _scrollView->setArtificialBoundsY(true, 0, _scrollViewBoundYBottom);
  _scrollView->setFrame({0, 0, width, height});
  _scrollView->setContentSize({width, end + (_mapPre ? _mapPre->height() * _scaleFactor : 0)});
}

double MapScroll::placeLandAbove() {
  // Its clouds hide where the lands begin.
  constexpr double OVERLAP = 15;
  // Done once, on the first layout; the land goes in just beneath the clouds.
  if (!_landAbove->parent()) {
    rt::Container& content = _scrollView->containerView();
    content.addChildAt(_landAbove, content.childIndex(*_cloudContainer));
    _scrollView->bounces = false;
  }
  _landAbove->setScale(_scaleFactor);
  return (_landAbove->landHeight() - OVERLAP) * _scaleFactor;
}

// It stands in the clouds above the last episode.
double MapScroll::placePost() {
  constexpr double FONT_SIZE = 124, LINE = 54;
  const double margin = 0.1 * MapElement::mapHeight(1);
  double room = 0;
  // The room stays 0 without the picture, and the map then starts at the very top.
  if (!_mapPost && (_mapPost = picture("Post_Pomo"))) {
    _mapPost->setTouchable(false);
    rt::Container& content = _scrollView->containerView();
    content.addChildAt(_mapPost, content.childIndex(*_fbContainer));
  }
  if (_mapPost) {
    _mapPost->setScale(_scaleFactor);
    _mapPost->setPosition((LayoutUtils::stageWidth() - _mapPost->width()) / 2, margin);
    room = margin / 2 + _mapPost->height() +
           0.3 * MapElement::mapHeight(GameConfig::MAX_EPISODES) * _scaleFactor;

    // The field's size is fixed when it is made, so each layout makes a new one for the new scale.
    if (_comingSoonText) _comingSoonText->removeFromParent(true);
    _comingSoonText = rt::make<rt::TextField>(0.72 * _mapPost->width(), LINE * _scaleFactor,
                                              TextManager().getText("coming_soon"),
                                              "Headline_Size46_StrokeB75750F", FONT_SIZE, 0xFFFFFFu);
    _comingSoonText->setAutoScale(true);
    _comingSoonText->setTouchable(false);
    _comingSoonText->setPosition((LayoutUtils::stageWidth() - _comingSoonText->width()) / 2,
                                 _mapPost->y() + 0.737 * _mapPost->height());
    rt::Container& content = _scrollView->containerView();
    content.addChildAt(_comingSoonText, content.childIndex(*_fbContainer));
  }
  return room;
}

// ---- Where it is

double MapScroll::top() const {
  // With an offset of 700, the map at 100 and a scale of 2, this is 300. It is negative above the
  // lands.
  return (_scrollView->getContentOffset().y - _mapContainer->y()) / _scaleFactor;
}

double MapScroll::seenHeight() const {
  return _scrollView->getFrame().height / _scaleFactor;
}

int MapScroll::episodeAt(double place) const {
  // Walks down from the last episode. With three lands 1000 high each, 1500 gives episode 2;
  // places beyond either end give the last or the first.
  int episode = GameConfig::MAX_EPISODES;
  while (episode > 1 && place >= MapElement::negativeMapHeight(episode - 1)) --episode;
  return episode;
}

rt::DisplayObject* MapScroll::hitTest(rt::Point point, bool forTouch) {
  rt::DisplayObject* hit = rt::Container::hitTest(point, forTouch);
  // Touches on empty spots go to the scroll view, so the map can be dragged there too.
  return hit || !mayHit(point, forTouch) ? hit : _scrollView.get();
}

// ---- Going somewhere

void MapScroll::scrollToEpisode(int episode) {
  // Sets the lower edge of the land at the bottom of the screen.
  const double lowerEdge = MapElement::negativeMapHeight(episode) + MapElement::mapHeight(episode);
  scrollTo(_mapContainer->y() + lowerEdge * _scaleFactor - LayoutUtils::stageHeight());
}

void MapScroll::scrollToTop() {
  scrollTo(_mapContainer->y());
}

void MapScroll::scrollToEOC() {
  // Goes past the last episode to the start of the content, where scrollToTop stops at the lands.
  scrollTo(0);
}

void MapScroll::centerOn(double place, double seconds, double leastDown) {
  constexpr double SHARE = 0.6;
  // On a stage 1000 high the place comes 600 down, or 700 if leastDown is 700.
  const double down = std::max(SHARE * LayoutUtils::stageHeight(), leastDown);
  scrollTo(_mapContainer->y() + place * _scaleFactor - down, seconds);
}

void MapScroll::scrollTo(double offset, double seconds) {
  offset = std::clamp(offset, 0.0, _scrollViewBoundYBottom);
  // A glide still running would keep overwriting the new offset.
  _glide.kill();
  const auto get = [this] { return _scrollView->getContentOffset().y; };
  const auto set = [this](double y) { _scrollView->setContentOffset({0, y}); };
  if (seconds == 0) return _scrollView->setContentOffsetAnimated({0, offset}, false);
  _glide =
      UiKit::tweens().tween(*_scrollView, seconds).to("offset", get, set, offset).ease(rt::Ease::sineInOut);
}

}  // namespace match
