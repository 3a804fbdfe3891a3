#include "features/harness/GoogleDocumentUtil.h"

#include "config/ModelManager.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

struct Entry {
  std::string_view field;
  int id;
};

constexpr Entry STATISTIC[] = {{"user", 1756873935},
                               {"level", 2139331717},
                               {"revisionNumber", 567773253},
                               {"score", 1956872135},
                               {"moveLeft", 1325158022},
                               {"goal1LeftType", 475554665},
                               {"goal1LeftCount", 580152519},
                               {"goal2LeftType", 1448774675},
                               {"goal2LeftCount", 1100577971},
                               {"goal3LeftType", 654918915},
                               {"goal3LeftCount", 112482878},
                               {"goal4LeftType", 74232337},
                               {"goal4LeftCount", 5574147},
                               {"powerupsUsed", 705549352},
                               {"totalMovesPurchased", 948046513},
                               {"numberOfOOMShuffles", 982822227},
                               {"quit", 1068682374},
                               {"win", 1664516389}};
constexpr Entry IDLE_FRAME_RATE[] = {
    {"device", 1131389157}, {"os", 1729178087}, {"levelNumericId", 527785726}, {"idleFrameRate", 842429325}};

struct Form {
  std::string_view type, document;
  std::span<const Entry> entries;
};
constexpr Form FORMS[] = {
    {GoogleDocumentUtil::LEVEL_STATISTIC, "Zq7Tn2XcVb9Lm4Hp0Rs6Yd1Kf8Gw3Ju5Ea-Ni2Oc7Pyx", STATISTIC},
    {GoogleDocumentUtil::LEVEL_IDLE_FRAME_RATE, "pX4eV8tZ0cM6uR2kB7nW-yH3sT9jQ1dL5gF0aE8oI4vU",
     IDLE_FRAME_RATE}};

std::string encoded(const rt::Value& value) {
  std::string text = rt::percentEncode(rt::toText(value));
  for (size_t at = 0; (at = text.find("%20", at)) != std::string::npos; ++at) text.replace(at, 3, "+");
  return text;
}

}  // namespace

std::string GoogleDocumentUtil::address(std::string_view service, std::string_view formType,
                                        const rt::Value& data) {
  const rt::Value& documents =
      ModelManager::instance().data(ModelManager::GAME_CONFIG)["statisticsForms"]["documents"];
  for (const Form& form : FORMS) {
    if (form.type != formType) continue;
    const std::string& named = documents[form.type].text();
    std::string url = rt::join(service, "/forms/d/", named.empty() ? form.document : named, "/formResponse?");
    for (const Entry& entry : form.entries) {
      const rt::Value& value = data[entry.field];
      if (!value.isNone() && !rt::toText(value).empty())
        url += rt::join("entry.", entry.id, "=", encoded(value), "&");
    }
    return url + "submit=submit";
  }
  return {};
}

void GoogleDocumentUtil::uploadDataThroughGoogleForm(rt::Http& http, std::string_view formType,
                                                     const rt::Value& data) {
  const std::string& service =
      ModelManager::instance().data(ModelManager::GAME_CONFIG)["statisticsForms"]["url"].text();
  if (service.empty() || data.isNone()) return;
  if (std::string url = address(service, formType, data); !url.empty()) {
    static const rt::Ref<rt::Object> owner = rt::make<rt::Object>();
    http.send({.url = std::move(url)}, *owner);
  }
}

}  // namespace match
