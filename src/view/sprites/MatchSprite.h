#pragma once

#include "view/GameSprite.h"

namespace match {

// An object that is one picture: plain sweets, most specials and many blockers.
class MatchSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;

  // Keeps its picture back, while something else is seen in its place.
  bool hideDisplayObject() const { return _hideDisplayObject; }
  void setHideDisplayObject(bool isHidden);
  // A flask's splash reaches it.
  bool showEffect(std::string_view name) override;

 protected:
  void onCreated() override;
  void setSprite() override;
  virtual std::string textureName() const;
  // None when there is no picture of that name.
  virtual rt::Ref<rt::DisplayObject> createDisplayObjectByName(std::string_view name);
  // The pieces of a match come together in the special that they make.
  virtual void doPowerupCreateAnimation();

  rt::Ref<rt::DisplayObject> _displayObject;

 private:
  void greyOut();
  void showOrHide();

  bool _hideDisplayObject = false;
};

}  // namespace match
