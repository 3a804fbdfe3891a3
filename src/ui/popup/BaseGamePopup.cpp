#include "ui/popup/BaseGamePopup.h"

#include <algorithm>
#include <stdexcept>

#include "app/NotificationType.h"
#include "app/NotificationsManager.h"
#include "assets/FolderAssetLoader.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/stage/Quad.h"
#include "ui/popup/ClearSheet.h"

namespace match {
namespace {

// What popups are drawn for.
constexpr double WIDTH = 640, HEIGHT = 960;

const PopupTweenSpec* longest(const BaseGamePopup::Steps& steps) {
  const auto found = std::max_element(steps.begin(), steps.end(), [](const auto& one, const auto& other) {
    return one.durationSeconds + one.delay < other.durationSeconds + other.delay;
  });
  return found == steps.end() ? nullptr : &*found;
}

// The dark behind a popup falls while it comes and lifts when it has gone. The next one of a chain opens just
// then, and keeps it.
constexpr double FALLS = 0.2, LIFTS = 0.16;

rt::Ref<rt::DisplayObject> fallingDark(double alpha) {
  const auto dark = rt::make<rt::Quad>(100.0, 100.0, 0u);
  const rt::Ref<rt::DisplayObject> last(UiKit::stage().child(BaseGamePopup::LEFT_DARK));
  dark->setAlpha(last ? last->alpha() : 0);
  if (last) last->removeFromParent(true);
  UiKit::tweens().tween(*dark, FALLS).to("alpha", alpha);
  return dark;
}

}  // namespace

const rt::Class& BaseGamePopup::type() {
  static const rt::Class& type =
      rt::Class::define<BaseGamePopup>("com.vessoria.match.ui.popup.BaseGamePopup", rt::Popup::type())
          .fields<&BaseGamePopup::_exitButton>()
          .handler<&BaseGamePopup::onExit>("onExit")
          .handler<&BaseGamePopup::onCloseButton>("onCloseButton");
  return type;
}
RT_CLASS(BaseGamePopup)

BaseGamePopup::BaseGamePopup(bool androidBackButtonEnabled)
    : _notificationDispatcher(UiKit::instance().bus), _androidBackButtonEnabled(androidBackButtonEnabled) {}

void BaseGamePopup::displayPopUp(Callback actionCallback, TweenMotion tweenMotion, Overlay overlay,
                                 bool pause) {
  if (isOpen() || isDisposed()) return;
  _isInitialized = _resizeAfterTweenFlag = false;
  _notificationDispatcher.dispatchEventWith(NotificationType::DISPLAY_POPUP);
  _isPaused = pause;
  if (pause) _notificationDispatcher.dispatchEventWith(NotificationType::PAUSE_GAME);
  _focus = rt::TextInput::focused();
  if (_focus) _focus->clearFocus();
  listenToScreens();

  if (!overlay) overlay = [alpha = _overlayAlpha] { return fallingDark(alpha); };
  if (!tweenMotion) tweenMotion = TweenInFromTop;
  const Motion motion = [this, tweenMotion](rt::Popup&, Call ended) {
    // Where its parts will be, for they may come one by one.
    const rt::Rect box = bounds(this);
    const rt::Tween coming = runTweens(tweenMotion(*this, scale()), std::move(ended));
    if (isOpen()) ClearSheet::cover(*this, box);
    return coming;
  };
  const Call opened = [this, actionCallback] { onDisplayPopUpTweenComplete(actionCallback); };
  open(*UiKit::instance().popups, {motion, opened, {}, {true, false, overlay}});
}

void BaseGamePopup::leaveDark(const rt::Quad& from, double wait) {
  rt::Stage& stage = UiKit::stage();
  const rt::DisplayObject* place = &from;
  while (place->parent() && place->parent() != &stage) place = place->parent();
  if (!place->parent() || from.alpha() == 0) return;
  const auto dark = rt::make<rt::Quad>(from.width(), from.height(), 0u);
  dark->setName(std::string(LEFT_DARK));
  dark->setTouchable(false);
  dark->setAlpha(from.alpha());
  stage.addChildAt(dark, stage.childIndex(*place));
  const rt::Tween lifting =
      UiKit::tweens().tween(*dark, LIFTS).delay(wait).to("alpha", 0).ease(rt::Ease::quadIn);
  // The next screen ends all motion, and this with it.
  dark->on("enterFrame", *dark, [dark = dark.get(), lifting](rt::Event&) {
    if (!lifting.isActive()) return dark->removeFromParent(true);
    dark->setOwnSize(LayoutUtils::stageWidth(), LayoutUtils::stageHeight());
  });
}

void BaseGamePopup::holdDark(double seconds) {
  const rt::Ref<rt::Quad> last(dynamic_cast<rt::Quad*>(UiKit::stage().child(LEFT_DARK)));
  if (!last) return;
  leaveDark(*last, seconds);
  last->removeFromParent(true);
}

BaseGamePopup& BaseGamePopup::withPriority() {
  _hasPriority = true;
  return *this;
}

void BaseGamePopup::closePopUp(Callback actionCallback, TweenMotion tweenMotion, Callback closedCallback) {
  if (!tweenMotion) tweenMotion = TweenOutToBottom;
  const Motion motion = [this, tweenMotion](rt::Popup&, Call ended) {
    const rt::Ref<rt::Quad> dark(dynamic_cast<rt::Quad*>(layer()->overlayOf(*this)));
    // Where the next popup has come already, two darks would be almost black; and if it's only coming, its
    // own goes on from this one. Banners stay clear: what lies behind them takes no touches.
    const rt::DisplayObject* top = layer()->top();
    rt::DisplayObject* next = top && top != this ? layer()->overlayOf(*top) : nullptr;
    if (dark && next && next->alpha() == 0 && next->isTouchable()) {
      next->setAlpha(dark->alpha());
      dark->setAlpha(0);
    } else if (dark && next) {
      UiKit::tweens().tween(*dark, LIFTS).to("alpha", 0);
    }
    const Call gone = [dark, ended = std::move(ended)] {
      if (dark) leaveDark(*dark);
      ended();
    };
    return runTweens(tweenMotion(*this, scale()), gone, true);
  };
  close({motion, std::move(actionCallback), std::move(closedCallback)});
}

void BaseGamePopup::togglePopUp(Callback actionCallback, TweenMotion openTweenMotion,
                                TweenMotion closeTweenMotion) {
  if (isOpen()) {
    closePopUp(std::move(actionCallback), std::move(closeTweenMotion));
  } else {
    displayPopUp(std::move(actionCallback), std::move(openTweenMotion));
  }
}

void BaseGamePopup::prepare(Call ready) {
  const std::vector<std::string> scenes = getLoadingAssets();
  FolderAssetLoader* loader = UiKit::instance().loader;
  if (scenes.empty() || !loader) return ready();
  // What it opens over can still be seen.
  loader->enqueueTemporaryScenes(scenes, true);
  loader->loadScenes(*this, std::move(ready));
}

void BaseGamePopup::build() {
  openSound();
  if (const auto& track = UiKit::instance().track)
    track("APP_POPUP_SHOWED", rt::Value::object({{"popup_cd", getPopupName()}}));
  init();
  centerPopUp();
  _notificationDispatcher.dispatchEventWith(NotificationType::BEFORE_POPUP_TWEEN);
}

void BaseGamePopup::init(bool) {
  if (_exitButton) _exitButton->on<&BaseGamePopup::onExit>("triggered", *this);
  initListeners();
  _isInitialized = true;
  dispatchEventWith("initialize");
}

void BaseGamePopup::onDisplayPopUpTweenComplete(const Callback& actionCallback) {
  if (std::exchange(_resizeAfterTweenFlag, false)) onResize();
  if (actionCallback) actionCallback();
  listenToOverlay();
}

rt::Tween BaseGamePopup::runTweens(const Steps& steps, Callback ended, bool byLast) {
  rt::Tween counts;
  const PopupTweenSpec* counting = byLast && !steps.empty() ? &steps.back() : longest(steps);
  for (const PopupTweenSpec& step : steps) {
    rt::DisplayObject& object = *step.tweenObject;
    rt::TweenMaker tween = UiKit::tweens().tween(object, step.durationSeconds);
    tween.delay(step.delay);
    if (!step.ease.empty()) tween.ease(step.ease);
    const struct {
      const char* property;
      const std::optional<double>&start, &end;
      void (rt::DisplayObject::*set)(double);
    } ways[] = {{"x", step.startX, step.endX, &rt::DisplayObject::setX},
                {"y", step.startY, step.endY, &rt::DisplayObject::setY},
                {"scaleX", step.startScaleX, step.endScaleX, &rt::DisplayObject::setScaleX},
                {"scaleY", step.startScaleY, step.endScaleY, &rt::DisplayObject::setScaleY}};
    for (const auto& way : ways) {
      if (way.start) (object.*way.set)(*way.start);
      if (way.end) tween.to(way.property, *way.end);
    }
    tween.then([onComplete = step.onComplete, ended = &step == counting ? ended : Callback()] {
      if (onComplete) onComplete();
      if (ended) ended();
    });
    if (&step == counting) counts = tween;
  }
  return counts;
}

double BaseGamePopup::baseScale() const {
  const double width = LayoutUtils::stageWidth(), height = LayoutUtils::stageHeight();
  if (!_growsToStage) return std::min({1.0, width / WIDTH, height / HEIGHT});
  const rt::Rect box = bounds(this);
  // What reaches beyond the upper edge needs room too.
  const double tall = box.height + std::max(0.0, -box.y);
  return std::min(std::max(1.0, height / tall), std::max(1.0, width / box.width));
}

void BaseGamePopup::centerPopUp() {
  const rt::Rect box = bounds(this);
  if (box.isEmpty()) return;
  setPivot(rt::rounded(box.centre().x), rt::rounded(box.centre().y));
  setPosition(LayoutUtils::stageWidth() / 2, LayoutUtils::stageHeight() / 2);
  setScale(_fullScale * baseScale());
}

void BaseGamePopup::onResize() {
  rt::Window& window = *UiKit::instance().engine.window;
  if (window.isActive()) return refresh();
  window.once("activate", *this, [this](rt::Event&) { refresh(); });
}

void BaseGamePopup::refresh() {
  if (isClosing()) return;
  if (isOpening()) {
    _resizeAfterTweenFlag = true;
    return;
  }
  removeListeners();
  removeChildren(0, -1, true);
  try {
    init(true);
    centerPopUp();
  } catch (...) {
    rt::Failure::report("the popup " + getPopupName());
    // Half of it may lack the button that closes it.
    closePopUp({}, NoTween);
  }
}

std::vector<std::string> BaseGamePopup::getLoadingAssets(std::vector<std::string> assets) const {
  const BaseGamePopup* current = VSPopUpManager::getCurrentPopUp();
  return current && current != this ? std::move(assets) : std::vector<std::string>();
}

void BaseGamePopup::openSound() {
  Sounds::playSound(Sounds::SOUND_POPUP_OPEN);
}

void BaseGamePopup::trackClick(std::string_view click_cd) {
  const auto& track = UiKit::instance().track;
  if (click_cd.empty() || !track) return;
  rt::Value data = getTrackData();
  data.set("popup_cd", getPopupName());
  data.set("click_cd", std::string(click_cd));
  track("APP_POPUP_CLICKED", data);
}

rt::Ref<VSTextField> BaseGamePopup::placeText(std::string_view entry, std::string text, std::string_view font,
                                              double size, bool isNumber) {
  rt::Ref<VSTextField> field = place<VSTextField>(entry);
  field->setDynamicNumericOnly(isNumber);
  field->setFontName(std::string(font));
  field->setFontSize(size);
  field->setText(std::move(text));
  return field;
}

void BaseGamePopup::place(std::initializer_list<std::string_view> entries) {
  for (std::string_view entry : entries) LayoutUtils::initAsset(entry, layout(entry), *this);
}

const SubObject& BaseGamePopup::entry(std::string_view name) const {
  const SubObject* entry = _layout ? _layout->getChildByName(name) : nullptr;
  if (!entry) complain(name);
  return *entry;
}

std::nullptr_t BaseGamePopup::complain(std::string_view entry) const {
  throw std::runtime_error(rt::join("the layout \"", _layoutName, "\" has no fitting \"", entry, "\""));
}

void BaseGamePopup::initListeners() {
  NotificationsManager::instance().on<&BaseGamePopup::onResize>("resize", *this);
  _assetManager.on<&BaseGamePopup::onTexturesRestored>(AssetManager::TEXTURES_RESTORED, *this);
}

void BaseGamePopup::removeListeners() {
  disableResizeListener();
  _assetManager.off<&BaseGamePopup::onTexturesRestored>(AssetManager::TEXTURES_RESTORED, *this);
}

void BaseGamePopup::disableResizeListener() {
  NotificationsManager::instance().off<&BaseGamePopup::onResize>("resize", *this);
}

void BaseGamePopup::onCloseButton() {
  trackClick("exit");
  _notificationDispatcher.dispatchEventWith(NotificationType::ENABLE_BUTTONS);
}

// Until it has gone. Another screen may come before this popup has its pictures.
void BaseGamePopup::listenToScreens() {
  _notificationDispatcher.on<&BaseGamePopup::onStartGame>(NotificationType::START_GAME, *this);
  _notificationDispatcher.on<&BaseGamePopup::onStartGame>(NotificationType::SHOW_GRULOK_MAP, *this);
  _notificationDispatcher.on<&BaseGamePopup::onClosePopups>(NotificationType::CLOSE_POPUPS, *this);
}

void BaseGamePopup::listenToOverlay() {
  rt::DisplayObject* overlay = isOpen() && !isClosing() ? layer()->overlayOf(*this) : nullptr;
  if (overlay) overlay->on<&BaseGamePopup::onOverlay>("touch", *this);
}

void BaseGamePopup::onOverlay(rt::Event& event) {
  if (UiKit::instance().isVideoAwaited()) return;
  if (GameConfig::TAP_TO_CLOSE && rt::Touch::tapped(event)) closePopUp();
}

void BaseGamePopup::onLeave() {
  _hasPriority = false;
  if (std::exchange(_isPaused, false))
    _notificationDispatcher.dispatchEventWith(NotificationType::RESUME_GAME);
  if (_focus && _focus->stage()) _focus->setFocus();
  _focus = nullptr;
}

void BaseGamePopup::onClosed() {
  _notificationDispatcher.dispatchEventWith(NotificationType::CLOSE_POPUP);
}

}  // namespace match
