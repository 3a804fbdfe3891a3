/*
 * Reads the addresses from the embedded descriptor, lets a configured server replace them all, and
 * can write them into another descriptor. The privacy address is cleared last, so that a mobile
 * build off the phone has none from either source.
 */
#include "features/start/ServerAddresses.h"

#include "app/device/PlatformUtil.h"

namespace match {
namespace {

rt::Value objectOf(const rt::Value& descriptor, const char* section) {
  // A section that is absent or no object becomes an empty one, so that addTo() can set entries in
  // it.
  return descriptor[section].isObject() ? descriptor[section] : rt::Value::object();
}

}  // namespace

ServerAddresses::ServerAddresses(const BootstrapConfig& embedded, const BuildConfig& build) {
  const rt::Value descriptor = embedded.getParsedObject("GSDescriptor_live");
  game = descriptor["http"]["url"].text();
  figures = descriptor["analytics"]["figures"].text();
  revenue = descriptor["analytics"]["revenue"].text();
  privacy = descriptor["privacy"]["url"].text();
  promotions = descriptor["crm"]["url"].text();
  if (!build.SERVER.empty()) {
    // Drops trailing slashes: in "host//" the last other character is at 3, so 4 are kept and the
    // game gets "host/gs/".
    figures = revenue = privacy = promotions = build.SERVER.substr(0, build.SERVER.find_last_not_of('/') + 1);
    game = figures + "/gs/";
  }
  // Nobody at a desk is known to advertisers, so there is nobody to ask for.
  if (build.MOBILE_BUILD && !PlatformUtil::isPhone()) privacy.clear();
}

void ServerAddresses::addTo(rt::Value& descriptor) const {
  rt::Value http = objectOf(descriptor, "http"), analytics = objectOf(descriptor, "analytics"),
            law = objectOf(descriptor, "privacy"), offers = objectOf(descriptor, "crm");
  http.set("url", game);
  analytics.set("revenue", revenue);
  law.set("url", privacy);
  offers.set("url", promotions);
  // Put back because objectOf() may have made a section that the descriptor doesn't hold yet.
  descriptor.set("http", http);
  descriptor.set("analytics", analytics);
  descriptor.set("privacy", law);
  descriptor.set("crm", offers);
}

}  // namespace match
