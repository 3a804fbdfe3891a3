#pragma once

#include <string>
#include <string_view>

#include "config/BootstrapConfig.h"
#include "config/IDownloader.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

// One config that has arrived: the model's name, the text, and the file that it came from.
class BoostrapConfigEvent : public rt::Event {
 public:
  static constexpr std::string_view DATA_LOADED = "dataLoaded";
  static constexpr std::string_view COMPLETE = "complete";

  BoostrapConfigEvent(std::string_view type, std::string_view name, std::string_view text,
                      std::string_view file)
      : rt::Event(type), name(name), text(text), file(file) {}

  std::string_view name;
  std::string_view text;
  std::string_view file;
};

// Reads the master config and hands on every config that it lists, the highest priority first: those of the
// app at once, others when they have been fetched. "complete" comes once all have been dealt with, whatever
// was missing. A loader serves one load.
class BootstrapConfigLoader : public rt::EventDispatcher {
 public:
  BootstrapConfigLoader(rt::Ref<IDownloader> downloader, const BootstrapConfig& embedded)
      : _downloader(std::move(downloader)), _embedded(embedded) {}

  // With a `path`, newer files are fetched from below that address when their digests differ.
  void load(std::string_view master, std::string_view path = {}, std::string_view checksum = {});
  // The texts of one locale.
  void loadTextConfig(std::string_view locale);

 private:
  struct Entry {
    std::string key;
    std::string name;
    std::string source;
    std::string path;
    std::string checksum;
    double priority = 0;
  };

  void readMaster(std::string_view master, std::string_view text);
  void loadEmbedded(std::string_view key, std::string_view name);
  void loadStored(const Entry& entry);
  // Hands the text on when its digest is right or nothing newer can be had; else fetches the newer one first.
  void checkStored(const Entry& entry, const std::string& text, const std::string& file);
  void deliver(std::string_view key, std::string_view text, std::string_view file);
  void handled();

  rt::Ref<IDownloader> _downloader;
  const BootstrapConfig& _embedded;
  std::string _path;
  size_t _expected = 0;
  size_t _handled = 0;
};

}  // namespace match
