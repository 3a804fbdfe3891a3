/*
 * Gives the season's popups their managers and a coloured ribbon; constructing one needs a current
 * SeasonPassVisualManager, which is dereferenced at once.
 */
#include "features/season/SeasonPopup.h"

namespace match {

const rt::Class& SeasonPopup::type() {
  static const rt::Class& type =
      rt::Class::define<SeasonPopup>("match.SeasonPopup", EventPopup::type()).fields<&SeasonPopup::_ribbon>();
  return type;
}
RT_CLASS(SeasonPopup)

SeasonPopup::SeasonPopup()
    : EventPopup("season", {}), _manager(*SeasonPassVisualManager::current()), _season(_manager.season()) {}

void SeasonPopup::buildSeason(std::string_view layoutName) {
  buildEvent(layoutName, "");
  const rt::Value& colour = _season.config()["ribbonColorMainScreen"];
  // Without a ribbon or a configured colour the layout's own look stays.
  if (_ribbon && colour) _ribbon->setColor(static_cast<uint32_t>(rt::toNumber(colour)));
}

}  // namespace match
