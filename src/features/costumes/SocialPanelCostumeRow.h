#pragma once

#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// A costume in the side panel: what the player has of it in colour, all else as a shadow.
class SocialPanelCostumeRow final : public BaseUiElement {
 public:
  explicit SocialPanelCostumeRow(std::string costumeId) : _costumeId(std::move(costumeId)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  const std::string& costumeId() const { return _costumeId; }

 protected:
  void onCreated() override;

 private:
  void onCostumeUpdate();
  // It has just been put on.
  void celebrate();

  const std::string _costumeId;
  rt::Ref<rt::Container> _container, _textContainer;
  rt::Ref<rt::DisplayObject> _check;
  rt::Ref<rt::TextField> _text;
  // Its parts, by name.
  rt::Ref<rt::Container> _picture;
};

}  // namespace match
