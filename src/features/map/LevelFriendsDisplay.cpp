/*
 * Shows up to four friends as framed pictures that are either piled up or spread out. The
 * constructor gives each icon a generic mugshot, asks for the real picture unless friends are
 * faked, and lays out the pile; answers are matched to icons by photo URL. Taps go through onTouch
 * and setExpanded to arrange, which holds off further changes until its tweens have run.
 */
#include "features/map/LevelFriendsDisplay.h"

#include "features/Singleton.h"
#include "features/map/MapElement.h"
#include "runtime/stage/Touch.h"

namespace match {
namespace {

constexpr std::string_view FRAME = "friendIconBg", NOBODY = "generic_mugshot";
constexpr double PICTURE_SHARE = 0.75;

// With the pivot in the middle, picture and frame share one centre at the origin of their face,
// whatever size the picture is scaled to.
rt::Ref<rt::Image> centred(rt::Ref<rt::Texture> texture) {
  auto image = rt::make<rt::Image>(std::move(texture));
  image->setPivot(image->width() / 2, image->height() / 2);
  return image;
}

}  // namespace

const rt::Class& LevelFriendsDisplay::type() {
  static const rt::Class& type =
      rt::Class::define<LevelFriendsDisplay>("match.LevelFriendsDisplay", rt::Container::type());
  return type;
}
RT_CLASS(LevelFriendsDisplay)

LevelFriendsDisplay::LevelFriendsDisplay(const rt::Value& friendsData) {
  for (const rt::Value& each : friendsData.items()) {
    if (_icons.size() < MOST) addIcon(each["photoUrl"].text());
  }
  arrange();
  on<&LevelFriendsDisplay::onTouch>("touch", *this);
}

void LevelFriendsDisplay::addIcon(const std::string& photoUrl) {
  const AssetManager& assets = UiKit::instance().assets;
  const Icon icon{photoUrl, rt::make<rt::Container>(), centred(assets.getTexture(NOBODY))};
  const rt::Ref<rt::Image> frame = centred(assets.getTexture(FRAME));
  icon.face->addChild(icon.picture);
  icon.face->addChild(frame);
  icon.picture->setWidth(PICTURE_SHARE * frame->width());
  icon.picture->setHeight(PICTURE_SHARE * frame->height());
  _icons.push_back(icon);
  // The first one lies on top.
  addChildAt(icon.face, 0);
  if (MapElement::FakeFriends) return;
  Singleton::instance().questions().friendPicture(
      photoUrl, [display = rt::Weak<LevelFriendsDisplay>(this), photoUrl](const rt::Value& texture) {
        // The answer may come when the display has gone, hence the weak reference.
        if (display) display->showPicture(photoUrl, texture);
      });
}

// It fills the same frame.
void LevelFriendsDisplay::showPicture(const std::string& photoUrl, const rt::Value& texture) {
  auto* picture = texture.instance<rt::Texture>();
  for (const Icon& icon : _icons) {
    // Icons with the same URL are all updated; an answer without a texture leaves the mugshot.
    if (picture && icon.photoUrl == photoUrl) icon.picture->setTexture(picture);
  }
}

void LevelFriendsDisplay::setExpanded(bool isExpanded) {
  if (_isTweening || _isExpanded == isExpanded) return;
  _isExpanded = isExpanded;
  arrange();
}

void LevelFriendsDisplay::arrange() {
  constexpr double SECONDS = 0.65, GAP = 5;
  rt::Tweens& tweens = UiKit::tweens();
  _isTweening = true;
  for (size_t i = 0; i < _icons.size(); ++i) {
    rt::Container& face = *_icons[i].face;
    // Whole-number division makes two columns: the fourth icon, i = 3, has column 1 and row 1 when
    // spread, and goes to (15, -15) in the pile.
    const double column = i % 2, row = i / 2, place = static_cast<double>(i);
    tweens.tween(face, SECONDS)
        .to("x", _isExpanded ? column * (face.width() + GAP) : GAP * place)
        .to("y", _isExpanded ? -row * (face.height() + GAP) : -GAP * place)
        .ease(_isExpanded ? rt::Ease::backOut : rt::Ease::backIn);
  }
  // As long as the tweens, so that no second arrangement starts halfway through the first.
  tweens.after(SECONDS, *this, [this] { _isTweening = false; });
}

void LevelFriendsDisplay::onTouch(rt::Event& event) {
  if (!rt::Touch::tapped(event)) return;
  // Nobody hides those that are looked at.
  if (parent()) parent()->addChild(rt::Ref<LevelFriendsDisplay>(this));
  // While the icons move this changes nothing, though the tap has already brought the pile to the
  // front.
  setExpanded(!_isExpanded);
}

}  // namespace match
