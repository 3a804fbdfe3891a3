#include "features/support/SupportRequest.h"

#include "app/Logging.h"
#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/profile/GSUser.h"
#include "features/profile/User.h"
#include "features/support/SupportDesk.h"
#include "features/support/SupportPopUp.h"
#include "gs/GS.h"
#include "runtime/core/Json.h"
#include "ui/buttons/PageLink.h"
#include "ui/popup/NetworkUnavailablePopup.h"

namespace match {
namespace {

using namespace support;

constexpr std::string_view GAME = "Velloran", GUEST = "Guest";

// Desktops and the web go the way of Android.
rt::Value channel() {
  const std::string_view platform = PlatformUtil::platform();
  const std::string_view name = platform.empty() ? PlatformUtil::ANDROID : platform;
  return ModelManager::instance().data(ModelManager::SUPPORT_URL_CONFIG)[name];
}

std::string socialId() {
  const bool isConnected = gs::GS::isInitialized() && gs::GS::api().isSocialConnected();
  return isConnected ? gs::GS::api().socialNetworkId().value_or("") : std::string(GUEST);
}

// Browsers name each other too; the last one that fits is the right one.
std::string browserName() {
  const std::string agent = UiKit::instance().engine.system.device.fact("userAgent").text();
  if (agent.empty()) return "[No Browser]";
  std::string name = "[Unknown Browser]";
  constexpr std::pair<std::string_view, std::string_view> BROWSERS[] = {{"Safari", "Safari"},
                                                                        {"Firefox", "Firefox"},
                                                                        {"Chrome", "Chrome"},
                                                                        {"MSIE", "Internet Explorer"},
                                                                        {"Opera", "Opera"}};
  for (const auto& [token, browser] : BROWSERS)
    if (agent.find(token) != std::string::npos) name = browser;
  return name;
}

std::string deviceName() {
  if (!PlatformUtil::isPhone()) return browserName();
  const rt::Value phone = OrvoMobile::deviceInfo();
  return phone["deviceModel"].text() + "_" + phone["osVersion"].text();
}

}  // namespace

void SupportRequest::join(Singleton& singleton) {
  SupportDesk::open(singleton.engine().system, singleton.engine().timers, [](SupportConversation& begun) {
    rt::make<SupportPopUp>(rt::Ref<SupportConversation>(&begun))->displayPopUp();
  });
  const bool canAnswer =
      !PlatformUtil::isPhone() || (singleton.user()->isAdult() && OrvoMobile::deviceInfo()["deviceToken"]);
  if (canAnswer && Helpshift::isAvailable()) {
    rt::Failure::guard("the start of the support kit", [] { Helpshift::initSDK(); });
  }
  const rt::Value way = channel();
  if (way["useHelpshift"] || way["url"])
    singleton.questions().requestSupport.answer(singleton, &SupportRequest::request);
}

void SupportRequest::request() {
  if (!Singleton::instance().networkAvailable()) {
    rt::make<NetworkUnavailablePopup>()->displayPopUp();
    return;
  }
  if (!channel()["useHelpshift"]) return fallBack();
  try {
    Helpshift::show(window());
  } catch (const std::exception& error) {
    Logging::logToKibana({"The support window can't be opened.", error.what()});
    fallBack();
  }
}

FAQWindow SupportRequest::window() {
  const Singleton& singleton = Singleton::instance();
  User& user = *singleton.user();
  const rt::Value phone = OrvoMobile::deviceInfo();
  const std::string_view platform = PlatformUtil::platform();
  const std::pair<std::string_view, std::string> facts[] = {
      {"game", std::string(GAME)},
      {"client_id", GSUser::clientId()},
      {"facebook_id", socialId()},
      {"game_version", GameConfig::VERSION},
      {"language", GameConfig::language},
      {"device_model", phone["deviceModel"].text()},
      {"os", phone[PlatformUtil::isAndroid() ? "osVersion" : "systemVersion"].text()},
      {"platform", std::string(platform)},
      {"device_id", phone["ziru"].text()},
      {"game_level", user.currentLevel()}};
  ConversationWindow conversation;
  for (const auto& [key, text] : facts)
    conversation.addCustomIssueField(SingleLineCustomIssueField(key, text));
  conversation.addCustomIssueField(DateTimeCustomIssueField(
      "game_install_date", DateTimeCustomIssueField::Time(std::chrono::seconds(
                               static_cast<int64_t>(user.services().record.getInstalledAt())))));
  conversation.addCustomIssueField(BooleanCustomIssueField("vip_player", user.isPayer()));
  conversation.addCustomIssueField(BooleanCustomIssueField("facebook_connected", socialId() != GUEST));
  FAQWindow window;
  window.conversationWindow = std::move(conversation);
  return window;
}

void SupportRequest::fallBack(const rt::Value& about) {
  if (openPage(about)) return;
  const TextManager texts;
  rt::make<DynamicPopUp>(DynamicPopUp::Message{.title = texts.getText("dynamic_title_uhoh"),
                                               .body = texts.getText("support_unavailable")})
      ->displayPopUp();
}

// With all that its form can fill in by itself.
bool SupportRequest::openPage(const rt::Value& about) {
  const std::string address = channel()["url"].text();
  if (address.empty()) return false;
  const User& user = *Singleton::instance().user();
  rt::Value extra = rt::Value::object({{"clientId", GSUser::clientId()},
                                       {"coins", user.lollipops()},
                                       {"pregame", user.pregame_boosters()},
                                       {"ingame", user.boosters()}});
  for (const auto& [name, value] : about.members()) extra.set(name, value);
  const rt::Value form = rt::Value::object({{"fbid", socialId()},
                                            {"device", deviceName()},
                                            {"version", GameConfig::VERSION},
                                            {"extra", rt::writeJson(extra)}});
  PageLink::open(address + "?" + rt::formBody(form));
  return true;
}

}  // namespace match
