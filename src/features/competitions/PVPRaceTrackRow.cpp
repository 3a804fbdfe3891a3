/*
 * Builds one lane of the race track and plays its entrance. The constructor fills in place, wins,
 * chest, badge and face, then run sends the figure along its share of the track with dust behind
 * it. Background and runner are picked at random, so they can differ each time a lane is built.
 * The current player's lane also pulses.
 */
#include "features/competitions/PVPRaceTrackRow.h"

#include "animation/DragonBoneObject.h"
#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/competitions/PVPFigures.h"
#include "ui/layout/LayoutUse.h"
#include "view/ViewServices.h"

namespace match {
namespace {

// How far the leader's figure goes, and the seconds that a run takes whatever its length; the dust
// is timed by RUN as well.
constexpr double TRACK = 240, RUN = 2;

// Shows one of them, whichever.
rt::DisplayObject& showAny(const rt::Container& all) {
  // The container must have at least one child to pick from.
  rt::DisplayObject& shown =
      *all.childAt(Singleton::instance().viewServices()->random.below(all.childCount()));
  // The choice is passed on by name, so the children need different names for just one to show.
  DisplayUtils::showOnly(all, shown.name());
  return shown;
}

}  // namespace

const rt::Class& PVPRaceTrackRow::type() {
  using Me = PVPRaceTrackRow;
  static const rt::Class& type = rt::Class::define<Me>("match.PVPRaceTrackRow", BaseUiElement::type())
                                     .fields<&Me::_badgeImage, &Me::_avatarImage, &Me::_chestImage,
                                             &Me::_rays, &Me::_currentPlayerTrackRow, &Me::_Pigs_container,
                                             &Me::_backGroundContainer, &Me::_winsTxt>();
  return type;
}
RT_CLASS(PVPRaceTrackRow)
USES_LAYOUT(PVPRaceTrackRow, "PVPRaceEventTrackRowLayout", "petContainer", "Crown", "positionTxt", "dust")

PVPRaceTrackRow::PVPRaceTrackRow(const PVPEventInstance::Rank& rank, int band, int leadersWins) {
  buildLayout("PVPRaceEventTrackRowLayout");
  // From a pivot in the middle the lane swells evenly; whoever places it gives its centre.
  setPivot(width() / 2, height() / 2);
  showAny(*_backGroundContainer);
  // Compared by wins and not by place, so those who tie for the lead all wear a crown.
  _layoutSprite->find("Crown")->setVisible(rank.progress == leadersWins);
  dynamic_cast<rt::TextField&>(*_layoutSprite->find("positionTxt")).setText(std::to_string(rank.place + 1));
  _winsTxt->setText(StringUtil::replace(TextManager().getText("pvp_race_wins"), {rank.progress}));
  PVPFigures::showChest(*_chestImage, rank.treasureFrame);
  // showChest settles whether the chest is visible, so the rays must follow it.
  _rays->setVisible(_chestImage->isVisible());
  _badgeImage->setTexture(_assetManager.getTexture(rt::join("rank_badge_", band)));
  PVPFigures::showFace(*_avatarImage, rank.image);
  _currentPlayerTrackRow->setVisible(rank.currentUser);
  if (rank.currentUser) pulse();
  // The check avoids dividing by 0 while nobody has won. With 6 wins against the leader's 8 the
  // share is 0.75, and the figure goes to 180 of 240.
  run(leadersWins > 0 ? double(rank.progress) / leadersWins : 0, rank.place);
}

void PVPRaceTrackRow::run(double share, int place) {
  constexpr double NEXT = 0.2;
  // Picked before the share is checked, so that somebody without wins still has a runner, standing
  // at the start.
  auto& runner = dynamic_cast<rt::Image&>(showAny(*_Pigs_container));
  if (share <= 0) return;
  auto& figure = dynamic_cast<rt::Container&>(*_layoutSprite->find("petContainer"));
  rt::Tweens& tweens = UiKit::tweens();
  // Lower places set off later: place 0 without delay, place 3 after 0.6 seconds.
  tweens.after(NEXT * place, figure, [this, &figure, &runner, &tweens, share] {
    addDust(dynamic_cast<rt::Container&>(*figure.find("dust")));
    // The steps are a tween of their own, so they are kept and stopped when the figure arrives.
    rt::Tween steps = PVPFigures::run(runner, "runner_" + runner.name());
    tweens.tween(figure, RUN).to("x", TRACK * share).ease(rt::Ease::quadInOut).then([steps]() mutable {
      steps.kill();
    });
  });
}

void PVPRaceTrackRow::addDust(rt::Container& place) {
  constexpr double SIZE = 0.5, SECONDS = 1;
  if (auto* figures = DragonBoneAnimationManager::current()) {
    figures->queueEmbedSkeleton("Clouds");
    figures->queueAtlas("Clouds");
  }
  const auto dust = rt::make<DragonBoneObject>("Armature");
  dust->setScale(0);
  dust->play("animtion0");
  place.addChild(dust);
  rt::Tweens& tweens = UiKit::tweens();
  tweens.tween(*dust, SECONDS).to("scale", SIZE).ease(rt::Ease::cubicOut);
  // The dust grows for one second, stays until the run ends after two, shrinks during the third
  // and then leaves the stage.
  tweens.tween(*dust, SECONDS).delay(RUN).to("scale", 0).ease(rt::Ease::cubicOut).then([&dust = *dust] {
    dust.removeFromParent(true);
  });
}

// The player's own.
void PVPRaceTrackRow::pulse() {
  constexpr double LARGE = 1.05, SECONDS = 0.3;
  const rt::Ref<rt::Timeline> pulse = UiKit::tweens().timeline(*this);
  // Ends on the large scale, so the own lane stays a little bigger than the others.
  for (const double scale : {LARGE, 1.0, LARGE})
    pulse->tween(*this, SECONDS).to("scale", scale).ease(rt::Ease::quadInOut);
  pulse->play();
}

}  // namespace match
