/*
 * Plays the opening scene of a season in a popup and leads the player through three steps of
 * dialog. init builds the layout, shows the step in _step and then either starts the timed scene
 * with animate or, when the stage was rebuilt, shows its outcome at once with showBroken. While
 * _isAnimating is set, onDialog swallows the taps; a timer clears it when the scene is over. From
 * then on taps move _step on, and the third one closes the popup and asks the manager for the main
 * one.
 */
#include "features/season/SeasonPassIntroLayout.h"

#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double INTRO_WIDTH = 640, INTRO_HEIGHT = 960;
constexpr const char* STEPS[] = {"first", "second", "third"};
constexpr int STEP_COUNT = 3;

// What is seen of the carousel, from the picture on top to the one below. In seconds.
constexpr struct {
  // picture is the name of a child of _object, look the key in the season's config under which the
  // name of its texture stands.
  const char *picture, *look;
  double begins, lasts;
} FADES[] = {{"golden", "objectCompletedName", 1.5, 1.5}, {"mended", "objectFreeName", 2.5, 2}};
constexpr double BREAKS_AT = 1.7, BREAKS_IN = 4, GOES_AT = 5, GOES_IN = 3;

}  // namespace

const rt::Class& SeasonPassIntroLayout::type() {
  using Me = SeasonPassIntroLayout;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.SeasonPassIntroLayout", SeasonFullPopup::type())
          .fields<&Me::_object, &Me::_dialog, &Me::_goesOn, &Me::_seasonName, &Me::_dialogButton>();
  return type;
}
RT_CLASS(SeasonPassIntroLayout)
USES_LAYOUT(SeasonPassIntroLayout, "SeasonPassIntroLayout", "murkoth", "dialogText", "first", "second",
            "third", "golden", "mended", "broken")

void SeasonPassIntroLayout::init(bool refresh) {
  buildSeason("SeasonPassIntroLayout");
  // Half of the height that the scaled scene leaves free. On a stage of 640 x 1136 the scale is 1
  // and extra is 88: the scene moves down by 88, and spread gets the whole 176 to fill above it.
  const double extra = (LayoutUtils::stageHeight() / baseScale() - INTRO_HEIGHT) / 2;
  // The scene stands at the lower edge, below a higher sky.
  _layoutSprite->setY(_layoutSprite->y() + extra);
  spread(LayoutUtils::stageWidth() / baseScale(), 2 * extra, 0);
  _dialogButton->setScaleWhenDown(1);
  _dialogButton->on<&SeasonPassIntroLayout::onDialog>("triggered", *this);
  showStep();
  refresh ? showBroken() : animate();
  EventPopup::init(refresh);
}

// The whole stage is the stage.
double SeasonPassIntroLayout::baseScale() const {
  return std::min(LayoutUtils::stageWidth() / INTRO_WIDTH, LayoutUtils::stageHeight() / INTRO_HEIGHT);
}

void SeasonPassIntroLayout::showStep() {
  for (const char* group : {"murkoth", "dialogText"})
    DisplayUtils::showOnly(dynamic_cast<rt::Container&>(*_layoutSprite->find(group)), STEPS[_step]);
  _goesOn->setVisible(!_isAnimating);
  _object->setVisible(_isAnimating);
}

rt::Image& SeasonPassIntroLayout::picture(const char* name, const char* look) const {
  auto& image = *_object->child<rt::Image>(name);
  image.setTexture(_assetManager.getTexture(_season.config()[look].text()));
  return image;
}

// Nobody sees it break twice.
void SeasonPassIntroLayout::showBroken() const {
  for (const auto& fade : FADES) picture(fade.picture, fade.look).setVisible(false);
  picture("broken", "objectFailName");
}

void SeasonPassIntroLayout::animate() {
  SeasonPassSounds& sounds = _manager.sounds();
  for (const Sounds::Key key :
       {Sounds::SOUND_POPUP_LEVEL_FAILED, Sounds::MUSIC_GRULOK_MAP, Sounds::SFX_EVERLASTMEDAL_USED})
    sounds.play(key);
  _isAnimating = true;
  _object->setVisible(true);
  _goesOn->setVisible(false);
  rt::Tweens& tweens = UiKit::tweens();
  for (const auto& fade : FADES)
    tweens.tween(picture(fade.picture, fade.look), fade.lasts).to("alpha", 0).delay(fade.begins);
  rt::Image& broken = picture("broken", "objectFailName");
  broken.setAlpha(0);
  tweens.tween(broken, BREAKS_IN).to("alpha", 1).delay(BREAKS_AT);
  tweens.tween(broken, GOES_IN).to("alpha", 0).to("scale", 0).delay(GOES_AT);
  // It counts also when the stage has got another size meanwhile.
  tweens.after(GOES_AT + GOES_IN, *this, [this] {
    _isAnimating = false;
    _object->setVisible(false);
    _goesOn->setVisible(true);
  });
}

// Takes _step from 0 to 1 and 2, with a voice for either. The third tap makes it 3, which lies
// past STEPS, so showStep isn't called again, and the button is switched off before a fourth tap
// can count.
void SeasonPassIntroLayout::onDialog(rt::Event& event) {
  // Nor does it click: there is nothing more to say yet.
  if (_isAnimating) return event.stopPropagation();
  if (++_step < STEP_COUNT) {
    _manager.sounds().play(_step == 1 ? Sounds::VOICE_MURKOTH_2 : Sounds::VOICE_MURKOTH_3);
    return showStep();
  }
  _dialogButton->setEnabled(false);
  _manager.sounds().play(Sounds::SOUND_POPUP_OPEN);
  closePopUp([&manager = _manager] { manager.showSeasonPassMainPopup(); });
}

}  // namespace match
