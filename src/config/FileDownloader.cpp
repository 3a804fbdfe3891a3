#include "config/IDownloader.h"

namespace match {
namespace {

// What the file system answers, as the caller wants it.
rt::Folder::Done answer(IDownloader::Done done) {
  return [done = std::move(done)](const rt::FileOutcome& outcome) {
    done(outcome.isDone() ? &outcome.bytes : nullptr);
  };
}

}  // namespace

void FileDownloader::load(std::string_view file, bool fromApp, rt::Object& owner, Done done) {
  rt::Folder& folder = fromApp ? _content : _data;
  folder.readLater(file, owner, answer(std::move(done)));
}

void FileDownloader::download(std::string_view url, std::string_view toFile, rt::Object& owner, Done done) {
  auto store = [this, file = std::string(toFile), &owner, done = std::move(done)](const rt::HttpAnswer& got) {
    if (got.error != rt::HttpAnswer::none || got.status >= 400) return done(nullptr);
    _data.writeLater(file, got.body, owner, answer(done));
  };
  _http.send({.url = std::string(url)}, owner, store);
}

}  // namespace match
