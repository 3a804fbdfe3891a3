/*
 * Fits the inbox into the room that the side panel leaves and hands its parts to an InboxView.
 * Sizes are settled in one pass when the tab joins the main layout: the buttons go to the foot and
 * the list takes what is left. After that, the shadow is set anew each frame, and the view's count
 * comes back through a callback to the badge.
 */
#include "features/inbox/SocialPanelMailTab.h"

#include <algorithm>

#include "features/panel/SocialPanelButton.h"
#include "features/social/SocialManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr std::string_view TAB_LAYOUT = "SocialPanelMailLayout";
// Below the panel's title, and around the button.
constexpr double Y = 122, GAP = 12;

}  // namespace

const rt::Class& SocialPanelMailTab::type() {
  using Tab = SocialPanelMailTab;
  static const rt::Class& type = rt::Class::define<Tab>("match.SocialPanelMailTab", SocialPanelTab::type())
                                     .constructor<std::string, std::string>()
                                     .fields<&Tab::_mail, &Tab::_empty, &Tab::_list, &Tab::_mailPicture,
                                             &Tab::_shadow, &Tab::_acceptAllButton, &Tab::_connectButton>();
  return type;
}
RT_CLASS(SocialPanelMailTab)
USES_LAYOUT(SocialPanelMailTab, TAB_LAYOUT)

void SocialPanelMailTab::addSelfToLayout(rt::Container& mainLayout) {
  SocialPanelTab::addSelfToLayout(mainLayout);
  const rt::DisplayObject& paper = *mainLayout.find("back_panel");
  setPosition(paper.x() + (paper.width() - _list->width()) / 2, Y);
  const double room = roomHeight(), buttonHeight = _acceptAllButton->height();
  // Both buttons share one place. In a room of 600 with a button 60 high they stand at 558 and the
  // list gets 516; with the pivot in a button's middle, that leaves 12 on either side.
  for (const auto& button : {_acceptAllButton, _connectButton}) button->setY(room - buttonHeight / 2 - GAP);
  _list->setHeight(room - buttonHeight - 2 * GAP);
  // Reads the list's new height, so it has to come after setHeight.
  _shadow->setY(_list->height() - _shadow->height() / 2);
  on("enterFrame", *this, [this](rt::Event&) { showEnd(); });
  _empty->setY((room - _empty->height()) / 4);
  _connectButton->on("triggered", *this, [](rt::Event&) {
    SocialManager::current()->login({.source = std::string(TAB_LAYOUT)});
  });
  _view = rt::make<InboxView>(InboxView::Parts{.mail = _mail,
                                               .empty = _empty,
                                               .list = _list,
                                               .acceptAll = _acceptAllButton,
                                               .connect = _connectButton,
                                               .picture = _mailPicture,
                                               .source = "SocialPanelMailRowLayout"},
                              [this](int count) {
                                // Without a tab button there is no badge to set.
                                if (SocialPanelButton* button = tabButton()) button->notifyButton(count);
                              });
}

// The last message is seen whole.
void SocialPanelMailTab::showEnd() {
  // With a shadow 40 high, 10 left to scroll give 0.25, and 40 or more the full shadow. Past the
  // end the value is negative, and the clamp makes it 0.
  const double below = _list->maxScrollY() - _list->scrollY();
  _shadow->setAlpha(std::clamp(below / _shadow->height(), 0.0, 1.0));
}

}  // namespace match
