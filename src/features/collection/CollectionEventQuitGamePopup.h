#pragma once

#include "features/collection/CollectionEventInstance.h"
#include "runtime/controls/Button.h"
#include "runtime/stage/Image.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// Whoever wants to leave a level that has something to collect hears that only won levels count.
class CollectionEventQuitGamePopup final : public BaseGamePopup {
 public:
  // `textureName` and `itemKey` are what is collected, as a picture and as the key of its name for many.
  CollectionEventQuitGamePopup(std::string textureName, std::string itemKey, Callback quit);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  const std::string _textureName, _itemKey;
  const Callback _quit;
  rt::Ref<rt::Image> _gameObject;
  rt::Ref<rt::Button> _playButton, _quitButton;
  rt::Ref<rt::TextField> _quitGameBody;
};

}  // namespace match
