/*
 * Fills a small layout with the tip that the loading flow manager has for the moment. onCreated()
 * builds the layout first, since that gives the fields their objects, and only then fits words and
 * picture to what the tip names; hasImage keeps the outcome.
 */
#include "features/title/LoadingTipsElement.h"

#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/start/LoadingFlowManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr std::string_view TIPS_LAYOUT = "LoadingScreenTips";

}  // namespace

const rt::Class& LoadingTipsElement::type() {
  static const rt::Class& type =
      rt::Class::define<LoadingTipsElement>("com.vessoria.match.ui.LoadingTipsElement", BaseUiElement::type())
          .fields<&LoadingTipsElement::_tipBackground, &LoadingTipsElement::_tips,
                  &LoadingTipsElement::_tipTextContainer, &LoadingTipsElement::_tipText>();
  return type;
}
RT_CLASS(LoadingTipsElement)
USES_LAYOUT(LoadingTipsElement, TIPS_LAYOUT)

void LoadingTipsElement::onCreated() {
  BaseUiElement::onCreated();
  buildLayout(TIPS_LAYOUT);
  const LoadingFlowManager* manager = Singleton::instance().loadingFlowManager();
  const rt::Value tip = manager ? manager->getFlowTip() : rt::Value();
  const std::string text = tip["text"].text();
  if (text.empty())
    _tipTextContainer->setVisible(false);
  else
    _tipText->setText(TextManager().getText(text));
  const std::string& sprite = tip["sprite"].text();
  rt::DisplayObject* picture = sprite.empty() ? nullptr : _tips->child(sprite);
  // A sprite name that the layout has no child for counts as no picture, too.
  hasImage = picture != nullptr;
  if (picture) {
    picture->setAlpha(1);
  } else {
    _tipBackground->setVisible(false);
    // The words move up by 0.3 of their height: 30 for a container 100 high.
    _tipTextContainer->setY(_tipTextContainer->y() - 0.3 * _tipTextContainer->height());
  }
}

}  // namespace match
