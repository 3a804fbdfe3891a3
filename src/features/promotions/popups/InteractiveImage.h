#pragma once

#include "features/promotions/popups/Assets.h"
#include "features/promotions/popups/Movie.h"
#include "runtime/stage/Quad.h"

namespace match::promotions {

// A movie behind a strip. It opens by itself, after a time or by a tap, and may close again; a tap is a click
// then.
class InteractiveImage : public Asset {
 public:
  InteractiveImage(const rt::Value& data, const AssetServices& services);

 protected:
  void onCreated() override;

 private:
  void activate();
  void setOpen(bool is);
  void deactivate();
  void onTouch(rt::Event& event);

  const rt::Value _data;
  rt::Ref<gs::SystemServices> _system;
  rt::Ref<Movie> _movie;
  // Closed, only this takes fingers.
  rt::Ref<rt::Quad> _strip;
  rt::Ref<Button> _deactivate;
  bool _isActive = false, _waitsForClick = false, _wasActive = false;
};

}  // namespace match::promotions
