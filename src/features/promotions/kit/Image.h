#pragma once

#include "features/promotions/kit/DynamicContent.h"
#include "features/promotions/popups/Movie.h"

namespace match::popup {

// A downloaded picture or movie, which promotions and these popups share, or by its plain name one of the
// game's own.
class Image : public DynamicContent {
 public:
  using DynamicContent::DynamicContent;
  void init() override;

 private:
  void load(const std::string& url);
  void show(rt::Ref<rt::DisplayObject> content);

  // Its file has come, or won't.
  bool _hasEnded = false;
};

// Plays a movie for ever, or, where "swf" says how often to ask and how likely it is, once in a while.
class AnimatedClip : public rt::Container {
 public:
  AnimatedClip(rt::Ref<promotions::Movie> movie, const rt::Value& settings, rt::Engine& engine);

 protected:
  void onCreated() override;

 private:
  void check();

  const rt::Ref<promotions::Movie> _movie;
  const rt::Value _settings;
  rt::Engine& _engine;
  rt::Timers::Id _timer = 0;
};

}  // namespace match::popup
