#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

class SocialPanelButton;
class SocialPanelTab;

// A drawer at the right edge of the map. Closed, only its buttons are seen. A tap on one slides it in, open
// at that button's tab; another tap on the same slides it out.
//
// It sends "open" when it begins to come in, and "close" whenever it is to go: whoever owns it darkens the
// map meanwhile.
class SocialPanel : public BaseUiElement {
 public:
  static constexpr double STD_BUTTON_WIDTH = 68, STD_BUTTON_HEIGHT = 68;
  static constexpr double BUTTON_START_X = 35, BUTTON_START_Y = 150, BUTTON_SPACER = 15;
  static constexpr double OPEN_SPEED = 0.4;
  static constexpr std::string_view OPEN = "open", CLOSE = "close";

  SocialPanel();
  ~SocialPanel() override;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Each tab, with its button; `init` follows the last of them.
  void addTab(rt::Ref<SocialPanelTab> tab);
  void addButton(rt::Ref<SocialPanelButton> button);
  void init();

  void openToTab(SocialPanelTab& tab);
  // By the name that players read, or by its key. Nothing happens when there is none.
  void openTabByName(std::string_view tabName);
  // The call comes when it has gone, unless it is opened again before.
  void close(std::function<void()> closeCallback = {});

  bool openState() const { return _isOpen; }
  SocialPanelTab* openTab() const;
  // Empty while it's closed.
  std::string openTabName() const;
  // None when there is none.
  SocialPanelTab* GetTab(std::string_view tabName) const;
  // The last one whose name holds the text: "mail" for "mail_button".
  SocialPanelButton* getTabButton(std::string_view text) const;
  // What a tab that begins at that height has for itself.
  double roomHeight(double tabY) const;

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  void fitToStage();
  void dressTitle();
  void updateButtons();
  void slideTo(double x, std::function<void()> then);

  rt::DisplayObject *_backPanel = nullptr, *_strip = nullptr, *_caret = nullptr;
  rt::TextField* _titleField = nullptr;
  double _openX = 0, _closedX = 0;
  bool _isOpen = false;
  rt::Weak<SocialPanelTab> _openTab;
  std::vector<rt::Ref<SocialPanelTab>> _tabs;
  std::vector<rt::Ref<SocialPanelButton>> _buttons;
};

}  // namespace match
