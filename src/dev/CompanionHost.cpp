/*
 * Connects the game to a companion tool over the UDP service. Its events put up the tag, take it
 * down and switch the figures on or off, while a finished config update renews the map screen once
 * a tool has been connected.
 */
#include "dev/CompanionHost.h"

#include "features/screens/UIManager.h"
#include "gs/GS.h"
#include "gs/companion/UDPCompanionService.h"
#include "ui/workbench/StatsDisplay.h"

namespace match {
namespace {

constexpr uint32_t GREEN = 0x00FF00;

}  // namespace

void CompanionHost::onCreated() {
  rt::Object::onCreated();
  // Without the service, or with one of another kind, nothing is subscribed and no tag ever
  // appears.
  if (!gs::GS::isInitialized()) return;
  using Link = gs::UDPCompanionService;
  const rt::Ref<gs::CompanionService> service = gs::GS::api().service<gs::CompanionService>();
  auto* link = dynamic_cast<Link*>(service.get());
  if (!link) return;
  link->on(Link::CONNECT, *this, [this, link](rt::Event&) { addTag(link->manifest()["device"].text()); });
  link->on<&CompanionHost::removeTag>(Link::DISCONNECT, *this);
  link->on<&CompanionHost::onMessage>(Link::DATA_RECEIVE, *this);
  _game.configUpdateManager().on<&CompanionHost::onConfigs>(ICommand::COMPLETE, *this);
}

void CompanionHost::onDispose() {
  removeTag();
  rt::Object::onDispose();
}

void CompanionHost::addTag(const std::string& device) {
  // Takes down an earlier tag first, so that two connections in a row leave only one.
  removeTag();
  _isFound = true;
  const auto name = rt::make<rt::TextField>(10.0, 10.0, device, std::string(), 20.0);
  name->setAutoSize("bothDirections");
  _tag = rt::make<rt::Container>();
  _tag->setName("companion");
  _tag->setTouchable(false);
  _tag->addChild(rt::make<rt::Quad>(name->width(), name->height(), GREEN));
  _tag->addChild(name);
  // Puts the tag against the right edge: in a window 1000 wide, a name 120 wide starts at 880.
  _tag->setX(_game.engine().window->pixelWidth() - name->width());
  _game.engine().stage->front().addChild(_tag);
}

void CompanionHost::removeTag() {
  // _tag is emptied before the container is removed, and without a tag nothing happens, so
  // disconnecting and disposal can both call this.
  if (const rt::Ref<rt::Container> tag = std::exchange(_tag, nullptr)) tag->removeFromParent(true);
}

void CompanionHost::onMessage(rt::Event& event) {
  const rt::Value& message = event.data();
  if (message["id"] != gs::CompanionCommand::SHOW_STATS) return;
  if (message["value"])
    StatsDisplay::show(_game.engine(), message["horizontalAlign"].text(), message["verticalAlign"].text());
  else
    StatsDisplay::hide(_game.engine());
}

void CompanionHost::onConfigs() {
  // Configs can arrive before there is a UI manager or a root screen; then there is no map to
  // renew.
  RootScreen* root = _game.uiManager() ? _game.uiManager()->rootScreen() : nullptr;
  if (_isFound && root) root->renewMapScreen();
}

}  // namespace match
