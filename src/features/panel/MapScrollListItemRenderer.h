#pragma once

#include "runtime/controls/List.h"
#include "ui/BaseUiElement.h"

namespace match {

// What a row of the quick map shows.
class ISocialPanelMapRow : public BaseUiElement {
 public:
  virtual void setData(const rt::Value& data) = 0;
};

// A row of the quick map: an episode, or somebody who has come that far. It's made of both and shows one.
class MapScrollListItemRenderer : public rt::ListRow {
 protected:
  void onData() override;
  void onValidate() override;

 private:
  ISocialPanelMapRow& rowFor(bool isEpisode);

  rt::Ref<ISocialPanelMapRow> _episodeRow, _friendRow;
  rt::Weak<ISocialPanelMapRow> _shown;
};

}  // namespace match
