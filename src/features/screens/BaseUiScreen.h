#pragma once

#include <functional>
#include <string>
#include <vector>

#include "runtime/controls/Control.h"

namespace match {

class LoadingGameScreen;

// A screen that fills the stage: a map, a level. It says which pictures it needs, and while they are on their
// way the title's picture covers it. `draw` comes before the next picture whenever something has changed.
class BaseUiScreen : public rt::Control {
 public:
  using Call = std::function<void()>;
  using Scenes = std::vector<std::string>;

  BaseUiScreen();
  ~BaseUiScreen() override;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // For the developers' tools: the screen is shown among their tabs; their test button was pressed.
  virtual void onTweenDone() {}
  virtual void devTest() {}

 protected:
  // ## Pictures and sounds that the screen needs, and what can wait until it stands.
  virtual Scenes getLoadingScenes() const { return {}; }
  virtual Scenes getSoundLoadingScenes() const { return {}; }
  virtual Scenes getRemainingLoadingScenes() const { return {}; }

  // Fetches its scenes; those of the screen before go. `onComplete` comes at once when all are there.
  void loadAssets(Call onComplete);
  // The same for other scenes. With `keepScenes` nothing goes.
  void loadAsset(const std::string& sceneName, Call onComplete, bool keepScenes = false,
                 const Scenes& sceneNames = {});
  bool isLoading() const { return _loading > 0; }

  // Covers everything until the pictures are there; only while something loads.
  void addLoadingScreen();
  void removeLoadingScreen() { onLoadScreenComplete(); }
  virtual void onLoadScreenProgress(rt::Event& event);
  virtual void onLoadScreenComplete();

  // Lays the screen out.
  virtual void draw() {}
  // Every control in there measures its text again.
  static void refreshText(rt::Container& container);

  void onValidate() override;
  void onDispose() override;
  bool isSolid() const override { return false; }

  rt::Ref<LoadingGameScreen> _loadingScreen;

 private:
  void load(const Scenes& scenes, Call onComplete, bool keepScenes);

  int _loading = 0;
};

}  // namespace match
