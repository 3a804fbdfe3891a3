#pragma once

#include "features/Singleton.h"

namespace match {

// What is seen of a developers' tool while it's connected: a green tag with the device's name. It may ask for
// the figures, and the map shows what it has changed.
class CompanionHost : public rt::Object {
 public:
  explicit CompanionHost(Singleton& game) : _game(game) {}

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  void addTag(const std::string& device);
  void removeTag();
  void onMessage(rt::Event& event);
  void onConfigs();

  Singleton& _game;
  rt::Ref<rt::Container> _tag;
  // The changes of a tool that has gone count too.
  bool _isFound = false;
};

}  // namespace match
