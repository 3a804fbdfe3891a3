#pragma once

#include <string>
#include <vector>

#include "editor/popups/BasePopupDev.h"
#include "runtime/controls/Label.h"
#include "runtime/controls/LayoutGroup.h"
#include "runtime/controls/ScrollContainer.h"

namespace match {

// A message, with buttons below it. "complete" tells the number of the one that was pressed, from 0; the
// popup has gone then. Without buttons it stays until somebody removes it.
class InfoPopup : public BasePopupDev {
 public:
  using Buttons = std::vector<std::string>;
  using Answered = std::function<void(int button)>;

  explicit InfoPopup(const std::string& title, const Buttons& buttons = {"OK"}, double width = 600);
  // Puts one on the layer.
  static rt::Ref<InfoPopup> show(const std::string& title, const Buttons& buttons = {"OK"},
                                 Answered answered = {}, double width = 600);

 protected:
  void fit() override;

 private:
  const double _widest;
  rt::Ref<rt::Label> _title;
  rt::Ref<rt::ScrollContainer> _text = rt::make<rt::ScrollContainer>();
  rt::Ref<rt::LayoutGroup> _buttons;
};

}  // namespace match
