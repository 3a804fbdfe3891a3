#include "features/level/popups/LevelCompletedElement.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "animation/MotionSteps.h"
#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "assets/ParticleName.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/profile/User.h"
#include "gs/system/PlatformUtils.h"
#include "runtime/stage/Image.h"
#include "runtime/stage/Shape.h"
#include "ui/layout/LayoutUse.h"
#include "view/ViewServices.h"

namespace match {
namespace {

constexpr double FALLS = 0.25, FOLLOWS = 0.3;
constexpr uint32_t GOLD = 0xFFE45C, WOOD = 0x7A2E1F;
constexpr std::string_view LANDING[] = {Sounds::SOUND_POPUP_STAR1, Sounds::SOUND_POPUP_STAR2,
                                        Sounds::SOUND_POPUP_STAR3};

AnimationToolkit& toolkit() {
  return *Singleton::instance().viewServices()->toolkit;
}

}  // namespace

const rt::Class& LevelCompletedElement::type() {
  using Me = LevelCompletedElement;
  static const rt::Class& type = rt::Class::define<Me>("match.LevelCompletedElement", typeWithoutScore())
                                     .fields<&Me::_bodyLabelUpper, &Me::_bodyLabelLower>();
  return type;
}

const rt::Class& LevelCompletedElement::typeWithoutScore() {
  using Me = LevelCompletedElement;
  static const rt::Class& type =
      rt::Class::define<Me>("match.LevelCompletedStars", LevelPopupElement::type())
          .fields<&Me::_titleText, &Me::_nextButton, &Me::_shareButton, &Me::_exitButton, &Me::_starFilled0,
                  &Me::_starFilled1, &Me::_starFilled2, &Me::_mainImage_ingredient,
                  &Me::_mainImage_decorating, &Me::_mainImage_popsicle, &Me::_mainImage_waffle,
                  &Me::_mainImage_event>();
  return type;
}
RT_CLASS(LevelCompletedElement)
USES_LAYOUT(LevelCompletedElement, "LevelCompletedPopupLayout", "guest", "cheer", "cheerText", "cheerLight",
            "confetti")

void LevelCompletedElement::init(bool refresh) {
  build("LevelCompletedLayout", treeLayout());
  showTitle(*_titleText);
  showFriend();
  placeButtons();
  initResult();
  _effects = rt::make<rt::Container>();
  _effects->setTouchable(false);
  addChild(_effects);
  _starScale = _starFilled0->scale();
  _layoutSprite->child("cheer")->setVisible(refresh);
  rt::TextField& cheer = *_layoutSprite->find<rt::TextField>("cheerText");
  cheer.setColor(GOLD);
  // Where letters aren't drawn ones, they need an outline of their own before the bright picture.
  cheer.setGlows({rt::Glow::outline(WOOD, 6)});
  if (rt::DisplayObject* light = _layoutSprite->child("cheerLight"))
    UiKit::tweens().tween(*light, 12).to("rotation", 2 * std::numbers::pi).ease(rt::Ease::linear).repeat(-1);
  // The rest comes when the popup has come.
  const int shown = refresh ? stars() : 0;
  for (int i = 0; i < NUM_STARS; ++i) {
    DisplayUtils::movePivotToCenter(*starImages()[i]);
    starImages()[i]->setVisible(i < shown);
  }
  if (refresh) showResult();
}

void LevelCompletedElement::initResult() {
  const TextManager texts;
  const User& user = *Singleton::instance().user();
  const GameQuestions& questions = Singleton::instance().questions();
  _scoreText = texts.getText("your_score_v0");
  showScore(0);
  const int best =
      user.getLevelScore(user.currentEpisode(), user.currentGame(), questions.epicFiestaMapEvent());
  // Event levels keep none; then the score has the box for itself.
  const bool hasBest = !questions.inEpicFiestaMap() && !LevelDef::inGrulok();
  _bodyLabelLower->setText(hasBest ? StringUtil::replace(texts.getText("your_best_score_v0"), {best}) : "");
  if (!hasBest) _bodyLabelUpper->setY((_bodyLabelUpper->y() + _bodyLabelLower->y()) / 2);
}

void LevelCompletedElement::showResult() {
  UiKit::tweens().killTweensOf(*_bodyLabelUpper);
  showScore(_board.score());
}

void LevelCompletedElement::showFriend() {
  const std::string type =
      Singleton::instance().questions().inEpicFiestaMap() ? "event" : Board::getRealGameType(_board.level());
  for (const auto& image : {_mainImage_ingredient, _mainImage_decorating, _mainImage_popsicle,
                            _mainImage_waffle, _mainImage_event})
    image->setVisible(image->name() == "_mainImage_" + type);
  // Pomo is the guest, and no guest of his own.
  _layoutSprite->child("guest")->setVisible(type != "popsicle");
}

void LevelCompletedElement::showScore(double score) {
  _shownScore = score;
  _bodyLabelUpper->setText(StringUtil::replace(_scoreText, {std::lround(score)}));
}

// A win can be shared with friends; else there is one way on, in the middle.
void LevelCompletedElement::placeButtons() {
  const GameQuestions& questions = Singleton::instance().questions();
  const bool canShare = questions.isSocialConnected() && !questions.inEpicFiestaMap() &&
                        !LevelDef::inGrulok() && !questions.isTutorialRunning() &&
                        Singleton::instance().user()->isAdult() &&
                        (gs::PlatformUtils::getPlatform() != gs::PlatformUtils::PLATFORM_IOS ||
                         GameConfig::FBSHARE_IOS_ENABLED);
  if (canShare) return;
  _shareButton->removeFromParent();
  DisplayUtils::movePivotToCenter(*_nextButton);
  _nextButton->setX(width() / 2);
  _nextButton->setScale(1.2);
}

// Whoever has won has a star.
int LevelCompletedElement::stars() const {
  return _board.level() ? std::max(1, _board.level()->scoreThreshold(_board.score())) : 1;
}

void LevelCompletedElement::playStarAnimation() {
  _landed = 0;
  const int count = stars();
  for (int i = 0; i < NUM_STARS; ++i) {
    starImages()[i]->setVisible(false);
    if (i < count) UiKit::tweens().after(FOLLOWS * i, *_effects, [this, i] { dropStar(i); });
  }
  runResult(std::max(0.6, FOLLOWS * (count - 1) + FALLS));
  stage()->on<&LevelCompletedElement::onTouched>("touch", *this);
}

void LevelCompletedElement::runResult(double seconds) {
  UiKit::tweens()
      .tween(*_bodyLabelUpper, seconds)
      .to(
          "score", [this] { return _shownScore; }, [this](double score) { showScore(score); }, _board.score())
      .ease(rt::Ease::quadOut);
}

void LevelCompletedElement::dropStar(int star) {
  rt::DisplayObject& image = *starImages()[star];
  image.setVisible(true);
  image.setAlpha(0);
  image.setScale(2.6 * _starScale);
  UiKit::tweens()
      .tween(image, FALLS)
      .to("alpha", 1)
      .to("scale", _starScale)
      .ease(rt::Ease::quadIn)
      .then([this, star] { starLandEffect(star); });
}

void LevelCompletedElement::starLandEffect(int star) {
  _landed = star + 1;
  Sounds::playSound(LANDING[star]);
  rt::DisplayObject& image = *starImages()[star];
  const rt::Ref<rt::Timeline> squash = UiKit::tweens().timeline(image);
  MotionSteps steps(*squash, image);
  for (const auto& [wide, high, seconds] :
       {std::array{1.28, 0.74, 0.07}, {0.88, 1.16, 0.1}, {1.05, 0.95, 0.09}, {1.0, 1.0, 0.08}})
    steps.to({{"scaleX", wide * _starScale}, {"scaleY", high * _starScale}}, seconds);
  squash->play();

  const auto place = rt::make<rt::Container>();
  place->setPosition(image.x(), image.y());
  _effects->addChild(place);
  const auto ring = [&](const rt::Ref<rt::DisplayObject>& object, double from, double to, double seconds) {
    object->setScale(from);
    place->addChild(object);
    UiKit::tweens().tween(*object, seconds).to("scale", to).to("alpha", 0);
  };
  const auto light = rt::make<rt::Image>(_assetManager.getTexture(ParticleName::circlePS));
  DisplayUtils::movePivotToCenter(*light);
  light->setAlpha(0.8);
  ring(light, 0.2, 3, 0.4);
  for (const uint32_t color : {0xE0F046u, 0xFFF046u, 0xFFFFFFu, 0xFFFFFFu}) {
    const double chance = AnimationToolkit::chance().unit();
    ring(rt::Shape::circle(90 + 12 * chance, 2 + 8 * chance, color, 0.2 + 0.7 * chance), 0, 1.3, 0.4);
  }
  const std::string dots = AnimationToolkit::animId();
  toolkit().addSpriteParticleBurst(dots, *place,
                                   {.emitter = ParticleName::dotsPopupPS,
                                    .texture = ParticleName::dotPS,
                                    .duration = 0.03,
                                    .centre = false});
  if (rt::ParticleSystem* flying = toolkit().getParticle(dots)) flying->settings().speed.value *= 1.4;
  toolkit().addSpriteParticleBurst(AnimationToolkit::animId(), *place,
                                   {.emitter = ParticleName::starsPopupPS_pex,
                                    .texture = ParticleName::starPopupPS,
                                    .centre = false,
                                    .disposeContainer = true});
  cheer();
  if (_landed == stars()) celebrate();
}

// The friends hop.
void LevelCompletedElement::cheer() const {
  const rt::Ref<rt::Container> friends[] = {
      _mainImage_ingredient, _mainImage_decorating, _mainImage_popsicle,
      _mainImage_waffle,     _mainImage_event,      _layoutSprite->child<rt::Container>("guest")};
  for (const auto& each : friends) {
    if (!each || !each->isVisible() || UiKit::tweens().isTweening(*each)) continue;
    const rt::Ref<rt::Timeline> hop = UiKit::tweens().timeline(*each);
    MotionSteps(*hop, *each)
        .to("y", each->y() - 26, 0.12, rt::Ease::quadOut)
        .to("y", each->y(), 0.12, rt::Ease::quadIn);
    hop->play();
  }
}

void LevelCompletedElement::celebrate() {
  stage()->off<&LevelCompletedElement::onTouched>("touch", *this);
  rt::DisplayObject& word = *_layoutSprite->child("cheer");
  word.setVisible(true);
  word.setScale(0);
  UiKit::tweens().tween(word, 0.4).to("scale", 1).ease(rt::Ease::backOut);
  const rt::ParticleSettings::Color colors[] = {{1, 0.6, 0.7, 1}, {1, 0.8, 0.3, 1}, {0.5, 0.8, 1, 1}};
  const double places[] = {0.15, 0.5, 0.85};
  for (int i = 0; i < 3; ++i)
    toolkit().addParticleEffect(*_layoutSprite->child<rt::Container>("confetti"),
                                {.color = colors[i], .place = {places[i] * width(), 0.3 * height()}});
}

// Whoever touches has seen enough: everything is where it belongs.
void LevelCompletedElement::onTouched(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, *stage());
  if (!touch || touch->phase() != rt::TouchPhase::began) return;
  UiKit::tweens().killOwnedBy(*_effects);
  showResult();
  for (int i = _landed; i < stars(); ++i) {
    rt::DisplayObject& image = *starImages()[i];
    UiKit::tweens().killTweensOf(image);
    image.setVisible(true);
    image.setAlpha(1);
    image.setScale(_starScale);
    starLandEffect(i);
  }
}

void LevelCompletedElement::stopEffect() {
  if (!_effects) return;
  if (stage()) stage()->off<&LevelCompletedElement::onTouched>("touch", *this);
  for (const auto& image : starImages()) UiKit::tweens().killTweensOf(*image);
  std::exchange(_effects, nullptr)->removeFromParent(true);
  _layoutSprite->child<rt::Container>("confetti")->removeChildren(0, -1, true);
}

}  // namespace match
