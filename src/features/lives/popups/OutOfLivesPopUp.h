#pragma once

#include <string_view>

#include "ui/popup/BaseGamePopup.h"

namespace match {

class LifeManager;
class Singleton;
class VideoGift;

// How many lives there are, and when the next one comes. Who has none left can fill them up for coins, or get
// one for a video, where the game has these.
class OutOfLivesPopUp : public BaseGamePopup {
 public:
  // Who opens it: a level that can't begin, or the player on the map.
  enum class Origin : uint8_t { GAME, MAP };
  explicit OutOfLivesPopUp(Origin origin);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void openSound() override;
  void initListeners() override;
  void onExit() override;
  void onExitCallback() override;
  // Somebody else has begun it.
  void onStartGame() override {
    closePopUp([] {});
  }

 private:
  void showButtons(bool isSold);
  void decideOnVideo();
  int price() const;
  void onLivesChange();
  void onOk();
  void onVideo();
  void onVideoSeen();
  void onPurchase();
  void stopBuying();
  void onPurchaseComplete(rt::Event& event);
  void goOn();

  const Origin _origin;
  Singleton& _singleton;
  LifeManager& _lives;
  int _shownLives = 0;
  // A video is offered, or not, to who has so many lives.
  int _decidedFor = -1;
  bool _isVideoOffered = false;
  bool _isBuying = false;
  rt::Ref<VSTextField> _countdown;
  // A life for a video; none when there is no such offer.
  rt::Ref<VideoGift> _present;
};

}  // namespace match
