#pragma once

#include <string>

#include "runtime/controls/Button.h"
#include "runtime/stage/Image.h"
#include "ui/text/VSTextField.h"

namespace match {

class SocialPanel;
class SocialPanelTab;

// Opens its tab of the side panel, or closes the panel when that is open already. A red badge on it says how
// much waits there. It can be hit from a little further away, so that a thumb needn't aim.
class SocialPanelButton : public rt::Button {
 public:
  static constexpr double NOTIFICATION_WIDTH = 35, NOTIFICATION_HEIGHT = 35;

  // It's called like its picture. While its tab is open it shows the one with "_open" behind that name.
  explicit SocialPanelButton(const std::string& textureName, SocialPanel* panel = nullptr,
                             SocialPanelTab* tab = nullptr);
  ~SocialPanelButton() override;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // 0 takes the badge away.
  void notifyButton(int amount);
  // A turning light behind it asks for the player's attention.
  void setGlowing(bool glows);
  // The picture that fits the tab's state.
  void updateButton();

  SocialPanel* socialPanel() const;
  void setSocialPanel(SocialPanel* panel);
  SocialPanelTab* socialPanelTab() const;
  void setSocialPanelTab(SocialPanelTab* tab);

  rt::DisplayObject* hitTest(rt::Point point, bool forTouch = true) override;

 private:
  void onTriggered();

  const rt::Ref<rt::Texture> _upTexture, _openTexture;
  const rt::Ref<rt::Image> _face;
  rt::Ref<rt::Image> _notificationBg;
  rt::Ref<VSTextField> _notificationNumber;
  rt::Ref<rt::Container> _glow;
  rt::Weak<SocialPanel> _panel;
  rt::Weak<SocialPanelTab> _tab;
};

}  // namespace match
