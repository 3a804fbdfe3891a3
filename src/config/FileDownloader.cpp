/*
 * Reads files from the app's folder or the data folder, and downloads into the data folder.
 * Callers get a pointer to the text, or null for any failure.
 */
#include <algorithm>
#include <cctype>

#include "config/IDownloader.h"
#include "runtime/core/Log.h"
#include "runtime/system/Compression.h"

namespace match {
namespace {

// What the file system answers, as the caller wants it.
rt::Folder::Done answer(IDownloader::Done done) {
  return [done = std::move(done)](const rt::FileOutcome& outcome) {
    // The pointer leads into the outcome, so the receiver must copy the text to keep it.
    done(outcome.isDone() ? &outcome.bytes : nullptr);
  };
}

}  // namespace

bool IDownloader::hasDigest(std::string_view text, std::string_view digest) {
  const std::string own = rt::md5(text);
  // Only the expected digest is lowered, so "AB" matches "ab". Different lengths never match, nor
  // does an empty digest.
  return std::equal(own.begin(), own.end(), digest.begin(), digest.end(),
                    [](char a, char b) { return a == std::tolower(static_cast<unsigned char>(b)); });
}

void FileDownloader::load(std::string_view file, bool fromApp, rt::Object& owner, Done done) {
  rt::Folder& folder = fromApp ? _content : _data;
  folder.readLater(file, owner, answer(std::move(done)));
}

void FileDownloader::download(std::string_view url, std::string_view toFile, std::string_view digest,
                              rt::Object& owner, Done done) {
  auto store = [this, file = std::string(toFile), digest = std::string(digest), &owner,
                done = std::move(done)](const rt::HttpAnswer& got) {
    if (got.error != rt::HttpAnswer::none || got.status >= 400) return done(nullptr);
    // An empty digest turns the comparison off.
    if (!digest.empty() && !hasDigest(got.body, digest)) {
      rt::logError(file, " came with another digest than expected");
      return done(nullptr);
    }
    // Written only after the checks, so a refused answer leaves the stored file alone.
    _data.writeLater(file, got.body, owner, answer(done));
  };
  _http.send({.url = std::string(url)}, owner, store);
}

}  // namespace match
