#include "features/screens/BaseUiScreen.h"

#include "features/title/LoadingGameScreen.h"
#include "ui/UiKit.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

const rt::Class& BaseUiScreen::type() {
  static const rt::Class& type =
      rt::Class::define<BaseUiScreen>("com.vessoria.match.ui.BaseUiScreen", rt::Control::type());
  return type;
}
RT_CLASS(BaseUiScreen)

BaseUiScreen::BaseUiScreen() = default;
BaseUiScreen::~BaseUiScreen() = default;

void BaseUiScreen::loadAssets(Call onComplete) {
  load(getLoadingScenes(), std::move(onComplete), false);
}

void BaseUiScreen::loadAsset(const std::string& sceneName, Call onComplete, bool keepScenes,
                             const Scenes& sceneNames) {
  load(sceneNames.empty() ? Scenes{sceneName} : sceneNames, std::move(onComplete), keepScenes);
}

void BaseUiScreen::load(const Scenes& scenes, Call onComplete, bool keepScenes) {
  FolderAssetLoader& loader = *UiKit::instance().loader;
  ++_loading;
  loader.enqueueTemporaryScenes(scenes, keepScenes);
  loader.loadScenes(*this, [this, onComplete = std::move(onComplete)] {
    if (--_loading == 0) onLoadScreenComplete();
    if (onComplete) onComplete();
  });
}

void BaseUiScreen::addLoadingScreen() {
  if (!isLoading() || _loadingScreen) return;
  UiKit& kit = UiKit::instance();
  if (kit.lockRotation) kit.lockRotation(true);
  _loadingScreen = rt::make<LoadingGameScreen>();
  rt::Stage& stage = *kit.engine.stage;
  stage.addChild(_loadingScreen);
  // No flash of light: what was left of the last popup's dark lifts from the title, too.
  if (rt::DisplayObject* dark = stage.child(BaseGamePopup::LEFT_DARK)) stage.addChild(dark);
  kit.loader->on<&BaseUiScreen::onLoadScreenProgress>(FolderAssetLoader::ON_PROGRESS, *this);
}

void BaseUiScreen::onLoadScreenProgress(rt::Event& event) {
  if (_loadingScreen) _loadingScreen->updateProgress(event.data().number());
}

void BaseUiScreen::onLoadScreenComplete() {
  const rt::Ref<LoadingGameScreen> cover = std::exchange(_loadingScreen, nullptr);
  if (!cover) return;
  UiKit& kit = UiKit::instance();
  kit.loader->off<&BaseUiScreen::onLoadScreenProgress>(FolderAssetLoader::ON_PROGRESS, *this);
  if (kit.lockRotation) kit.lockRotation(false);
  cover->completeLoad();
  cover->leave();
}

void BaseUiScreen::refreshText(rt::Container& container) {
  for (int i = 0; i < container.childCount(); ++i) {
    rt::DisplayObject* child = container.childAt(i);
    if (auto* group = dynamic_cast<rt::Container*>(child)) refreshText(*group);
    if (auto* control = dynamic_cast<rt::Control*>(child)) control->invalidate("size");
  }
}

void BaseUiScreen::onValidate() {
  draw();
}

void BaseUiScreen::onDispose() {
  removeLoadingScreen();
  rt::Control::onDispose();
}

}  // namespace match
