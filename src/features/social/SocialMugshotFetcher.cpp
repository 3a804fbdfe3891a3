/*
 * Turns picture addresses into square face textures and hands them to whoever asked. A request for
 * a known address is answered at once. Otherwise it joins the waiting list of that address, and
 * the first one there starts the load. What comes back is decoded, cropped to its middle and kept,
 * and then the whole list is answered. A load that fails is answered too, with the plain face. The
 * friendPicture question goes the same way as a direct call.
 */
#include "features/social/SocialMugshotFetcher.h"

#include <algorithm>

#include "runtime/core/Failure.h"
#include "runtime/render/PictureHead.h"

namespace match {
namespace {

// Outside the web, an address has to begin with CONTENT to be read at all; other ones get the
// plain face without a load.
constexpr std::string_view NOBODY = "generic_mugshot", CONTENT = "spritesheets/";
// Networks send small ones.
constexpr size_t MOST_BYTES = 1 << 20;
constexpr int64_t LONGEST_SIDE = 1024;
constexpr double BEFORE_NEXT_TRY = 1;
// In points, as high as it's wide.
constexpr double SIZE = 60;

bool isWeb(std::string_view address) {
  return address.starts_with("https://") || address.starts_with("http://");
}

// The middle of a picture; none for what isn't one.
rt::Ref<rt::Texture> faceFrom(const std::string& bytes) {
  // The head gives the size before anything is decoded, so a picture with a side over 1024 pixels
  // costs no memory for its pixels.
  const rt::PictureHead head = rt::PictureHead::read(bytes);
  if (head.fault || std::max(head.width, head.height) > LONGEST_SIDE) return {};
  std::string fault;
  const rt::Bitmap picture = rt::Bitmap::decode(bytes, &fault);
  if (picture.isEmpty()) return {};
  const int side = std::min(picture.width, picture.height);
  // The shorter side becomes 60 points. A picture of 200 by 100 has the scale 100 / 60 and is 120
  // by 60 points, so the region below starts at x = 30, y = 0.
  const rt::Ref<rt::Texture> whole = rt::Texture::fromBitmap(picture, side / SIZE);
  // The encoded bytes stay with the texture, so that it can be filled again when its contents are
  // lost.
  whole->onRestore([bytes](rt::Texture& lost) { lost.upload(rt::Bitmap::decode(bytes)); });
  if (picture.width == picture.height) return whole;
  return rt::Texture::region(*whole, {(whole->width() - SIZE) / 2, (whole->height() - SIZE) / 2, SIZE, SIZE});
}

}  // namespace

SocialMugshotFetcher::SocialMugshotFetcher(const Services& services) : _services(services) {
  _services.questions.friendPicture.answer(
      *this, [this](std::string_view address, const GameQuestions::Picture& done) {
        fetchMugshot(address, [done](const rt::Value& picture, std::string_view) { done(picture); });
      });
}

SocialMugshotFetcher::~SocialMugshotFetcher() {
  for (const auto& [address, picture] : _pictures) {
    if (!picture) continue;
    // A cropped face is only a region of its parent, so the parent is what has to be disposed. A
    // square one has no parent and is the whole itself.
    const rt::Ref<rt::Texture> whole(picture->parent() ? picture->parent() : picture.get());
    whole->dispose();
  }
}

rt::Value SocialMugshotFetcher::pictureOf(const std::string& address) const {
  const auto found = _pictures.find(address);
  // An entry without a texture stands for bytes that were no usable picture. It counts as known in
  // fetchMugshot, so such an address isn't loaded again, while a failed download leaves no entry
  // and is tried at the next request.
  const bool hasFace = found != _pictures.end() && found->second;
  return hasFace ? found->second : _services.assets.getTexture(NOBODY);
}

void SocialMugshotFetcher::fetchMugshot(std::string_view photoUrl, Callback callback) {
  const std::string address(photoUrl);
  if (address.empty() || _pictures.contains(address)) return callback(pictureOf(address), address);
  std::vector<Callback>& waiting = _waiting[address];
  waiting.push_back(std::move(callback));
  // Later requests find the list begun and only wait. The list stays until answer takes it, also
  // while onLoaded puts itself off.
  if (waiting.size() == 1) load(address);
}

void SocialMugshotFetcher::keepOnly(const std::set<std::string>& addresses) {
  std::erase_if(_pictures, [&](const auto& each) { return !addresses.contains(each.first); });
}

void SocialMugshotFetcher::load(const std::string& address) {
  if (isWeb(address)) {
    _services.http.send({.url = address, .largest = MOST_BYTES}, *this,
                        [this, address](const rt::HttpAnswer& reply) {
                          const bool isThere = !reply.error && reply.status == 200;
                          isThere ? onLoaded(address, reply.body) : answer(address);
                        });
  } else if (address.starts_with(CONTENT)) {
    _services.content.readLater(address, *this, [this, address](const rt::FileOutcome& file) {
      file.isDone() ? onLoaded(address, file.bytes) : answer(address);
    });
  } else {
    answer(address);
  }
}

void SocialMugshotFetcher::onLoaded(const std::string& address, const std::string& bytes) {
  // Another app is shown: pictures wait until the player is back.
  if (!rt::Texture::canBeMade()) {
    _services.timers.after(BEFORE_NEXT_TRY, *this, [this, address, bytes] { onLoaded(address, bytes); });
    return;
  }
  _pictures[address] = faceFrom(bytes);
  answer(address);
}

void SocialMugshotFetcher::answer(const std::string& address) {
  // The list is taken out before the callbacks run, so one that asks again doesn't change what is
  // being walked through.
  const auto waiting = _waiting.extract(address);
  if (waiting.empty()) return;
  const rt::Value picture = pictureOf(address);
  for (const Callback& callback : waiting.mapped())
    rt::Failure::guard("a player's face", [&] { callback(picture, address); });
}

}  // namespace match
