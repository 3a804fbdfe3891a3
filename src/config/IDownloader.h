#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "runtime/core/Object.h"
#include "runtime/system/Files.h"
#include "runtime/system/Http.h"

namespace match {

// Fetches texts from the app's folders and from the net. Each call has one outcome: the text, or none.
class IDownloader : public rt::Object {
 public:
  using Done = std::function<void(const std::string* text)>;

  // From the app's own files, or from what it has stored.
  virtual void load(std::string_view file, bool fromApp, rt::Object& owner, Done done) = 0;
  // Stores what it fetches before it answers. What hasn't the digest is neither stored nor handed on; with ""
  // anything will do.
  virtual void download(std::string_view url, std::string_view toFile, std::string_view digest,
                        rt::Object& owner, Done done) = 0;

  static bool hasDigest(std::string_view text, std::string_view digest);
};

class FileDownloader : public IDownloader {
 public:
  FileDownloader(rt::Folder& content, rt::AppFolder& data, rt::Http& http)
      : _content(content), _data(data), _http(http) {}

  void load(std::string_view file, bool fromApp, rt::Object& owner, Done done) override;
  void download(std::string_view url, std::string_view toFile, std::string_view digest, rt::Object& owner,
                Done done) override;

 private:
  rt::Folder& _content;
  rt::AppFolder& _data;
  rt::Http& _http;
};

}  // namespace match
