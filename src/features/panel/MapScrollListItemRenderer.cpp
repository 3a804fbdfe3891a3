/*
 * Draws a row of the quick map as either an episode or a person. onData() picks the view by the
 * row's "type", has rowFor() make it when it's first needed and hides the other, so a renderer
 * that is used again for other data keeps at most one view of each kind. The view's setData() then
 * fills it, and onValidate() takes over its size.
 */
#include "features/panel/MapScrollListItemRenderer.h"

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/panel/MapScrollList.h"
#include "runtime/controls/Button.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// Puts the value into the place that the text with this key keeps for it.
std::string textWith(std::string_view key, const rt::Value& value) {
  return StringUtil::replace(TextManager().getText(key), {value});
}

// The view for an episode: its number, range of levels and stars, with a lock instead of the
// picture while it's closed.
class MapScrollListEpisodeRow : public ISocialPanelMapRow {
 public:
  static const rt::Class& type() {
    using Row = MapScrollListEpisodeRow;
    static const rt::Class& type =
        rt::Class::define<Row>("match.MapScrollListEpisodeRow", BaseUiElement::type())
            .fields<&Row::_titleText, &Row::_bodyText, &Row::_starsText, &Row::_image, &Row::_lockImage>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

  void setData(const rt::Value& data) override {
    _titleText->setText(textWith("quickmap_world", data["episode"]));
    _bodyText->setText(
        textWith("quickmap_levels", rt::join(data["minLevel"].integer(), " - ", data["maxLevel"].integer())));
    _starsText->setText(rt::join(data["stars"].integer(), " / ", data["totalStars"].integer()));
    const bool isLocked = data["locked"].boolean();
    // Null takes the grey away again when the view showed a locked episode before.
    _layoutSprite->setFilter(isLocked ? _grey : nullptr);
    _lockImage->setVisible(isLocked);
    _image->setVisible(!isLocked);
    // Without the icons, the picture from the layout serves for all episodes.
    if (!GameConfig::QUICK_TRAVEL_MAP_ICONS_ENABLED) return;
    if (const rt::Ref<rt::Texture> icon = _assetManager.getTexture("mapIcon_" + data["background"].text()))
      _image->setTexture(icon);
  }

 protected:
  void onCreated() override {
    BaseUiElement::onCreated();
    buildLayout("MapScrollerEpisodeRowLayout");
    // Takes out all colour. It needs setting just once, as the same filter is put on and taken off
    // for each row.
    _grey->setSaturation(-1);
  }

 private:
  const rt::Ref<rt::ColorFilter> _grey = rt::make<rt::ColorFilter>();
  rt::Ref<rt::TextField> _titleText, _bodyText, _starsText;
  rt::Ref<rt::Image> _image;
  rt::Ref<rt::DisplayObject> _lockImage;
};
RT_CLASS(MapScrollListEpisodeRow)
USES_LAYOUT(MapScrollListEpisodeRow, "MapScrollerEpisodeRowLayout")

class MapScrollListFriendRow : public ISocialPanelMapRow {
 public:
  static const rt::Class& type() {
    using Row = MapScrollListFriendRow;
    static const rt::Class& type =
        rt::Class::define<Row>("match.MapScrollListFriendRow", BaseUiElement::type())
            .fields<&Row::_titleText, &Row::_bodyText, &Row::_image, &Row::_button_facebookconnect>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

  void setData(const rt::Value& data) override {
    const GameQuestions& questions = Singleton::instance().questions();
    const bool isPlayer = data["localPlayer"].boolean();
    // Set before the picture is asked for, because the answer is compared with it.
    _friend = data["fbId"].text();
    _titleText->setText(data["name"].text());
    _bodyText->setText(textWith("level_title_v0", data["level"]));
    // Sends a life, so it's hidden for the player and for friends who can't be sent one now.
    _button_facebookconnect->setVisible(!isPlayer && questions.canSendLife(_friend));
    // Set every time, so that the photo of whoever was here before goes away. It stays if there is
    // no photo, no connection or no usable answer.
    _image->setTexture(_assetManager.getTexture(isPlayer ? "companion_mugshot" : "generic_mugshot"));
    const std::string& photo = data["photoUrl"].text();
    if (photo.empty() || !questions.isSocialConnected()) return;
    // The row may show somebody else by then.
    questions.friendPicture(
        photo, [row = rt::Weak<MapScrollListFriendRow>(this), who = _friend](const rt::Value& picture) {
          // Null if the answer isn't a texture.
          auto* texture = picture.instance<rt::Texture>();
          // If the view went from friend A to friend B, the late photo of A finds B in _friend and
          // is dropped. The weak reference is null once the row has gone.
          if (texture && row && row->_friend == who) row->_image->setTexture(texture);
        });
  }

 protected:
  void onCreated() override {
    BaseUiElement::onCreated();
    buildLayout("MapScrollerFriendRowLayout");
    _button_facebookconnect->on<&MapScrollListFriendRow::onSendLife>("triggered", *this);
  }

 private:
  void onSendLife() {
    // The answer may come after the row has gone, so its callback uses nothing of the row. If
    // nothing was sent, the quick map stays open.
    Singleton::instance().questions().sendLife(_friend, [](bool isSent) {
      if (isSent) UiKit::instance().bus.dispatchEventWith(NotificationType::CLOSE_QUICK_MAP);
    });
  }

  std::string _friend;
  rt::Ref<rt::TextField> _titleText, _bodyText;
  rt::Ref<rt::Image> _image;
  rt::Ref<rt::Button> _button_facebookconnect;
};
RT_CLASS(MapScrollListFriendRow)
USES_LAYOUT(MapScrollListFriendRow, "MapScrollerFriendRowLayout")

}  // namespace

ISocialPanelMapRow& MapScrollListItemRenderer::rowFor(bool isEpisode) {
  // A reference to the member itself, so that what is made below is kept for the next time.
  rt::Ref<ISocialPanelMapRow>& row = isEpisode ? _episodeRow : _friendRow;
  if (!row) {
    if (isEpisode)
      row = rt::make<MapScrollListEpisodeRow>();
    else
      row = rt::make<MapScrollListFriendRow>();
    addChild(row);
  }
  return *row;
}

void MapScrollListItemRenderer::onData() {
  ISocialPanelMapRow& row = rowFor(data()["type"].text() == MapScrollList::MAP);
  // Two rows of the same kind in turn share a view, which then needs no hiding.
  if (_shown && _shown.get() != &row) _shown->setVisible(false);
  _shown = &row;
  row.setVisible(true);
  row.setData(data());
  // The two kinds may differ in height, so the size is measured anew.
  invalidate("size");
}

void MapScrollListItemRenderer::onValidate() {
  // Before the first data there is no view, and the size is left alone.
  if (_shown) setMeasured(_shown->width(), _shown->height());
}

}  // namespace match
