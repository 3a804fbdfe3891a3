#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/buttons/ContainerButton.h"

namespace match {

// The button of an offer for a video: a present, and what is in it looks out. It sends "triggered" when a
// video may be asked for, and then waits to hear how that has ended. Its origin is the button's middle.
class VideoGift : public ContainerButton {
 public:
  VideoGift(std::string_view picture, std::string text);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void setPicture(std::string_view picture);
  // When the player has read that there is no network.
  std::function<void()> offline;
  // While a video is on its way these can't be pressed either, so that nobody leaves what it is for.
  void holdBack(std::vector<rt::Ref<rt::Button>> others);
  // The video has ended, and there may be another one or not.
  void settle(bool mayAskAgain);
  // It wasn't seen to its end: the player hears why there is nothing, and may try again.
  void fail();

 protected:
  void onCreated() override;
  void trigger() override;

 private:
  void wait();
  void onEnterFrame();

  const std::string _startPicture, _startText;
  std::vector<rt::Ref<rt::Button>> _others;
  rt::Ref<rt::Image> _picture;
  rt::Ref<rt::TextField> _giftText;
};

}  // namespace match
