#pragma once

#include <string>
#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace gs {

// How a download fares. What doesn't belong to the event is empty.
class DLCEvent : public rt::Event {
 public:
  static constexpr std::string_view INIT_ERROR = "gsDLCInitError", MANIFEST_READY = "gsDLCManifestReady",
                                    MANIFEST_ERROR = "gsDLCManifestError", FILE_READY = "gsDLCFileReady",
                                    FILE_ERROR = "gsDLCFileError", DLC_FINISHED = "gsDLCFinished";
  enum Error {
    GENERAL_ERROR = -1,
    ALREADY_STARTED_ERROR = -2,
    CONFIG_ERROR = -3,
    METADATA_ERROR = -4,
    MANIFEST_MISSING_ERROR = -5,
    MANIFEST_IO_ERROR = -6,
    MANIFEST_JSON_ERROR = -7,
    NO_SPACE_ERROR = -8,
    NO_CONTEXT_ERROR = -9,
    NO_WIFI_ERROR = -10,
    NOT_STARTED_ERROR = -11,
    CHECKSUM_ERROR = -12,
    FILE_NOT_FOUND_ERROR = -13,
    // These are the library's own.
    CONNECTION_ERROR = -112,
    TIMEOUT_ERROR = -113
  };

  explicit DLCEvent(std::string_view type) : rt::Event(type) {}

  std::string relativePath, absolutePath, errorMessage;
  int errorCode = GENERAL_ERROR;
  std::string dlcId;
};

// Brings packs of files to the device while the player plays, and says where they lie. A module of the
// platform does the work; without one nothing comes, and every path is "".
class DLC : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.dlc.DLC";
  static constexpr std::string_view DEFAULT_DLC_ID = "default";

  // With the settings that the server has for the pack ("__gs.dlc"); the manifest says which files it has,
  // where those settings don't.
  virtual void start(std::string_view dlcId = DEFAULT_DLC_ID, const rt::Value& manifest = {},
                     int priority = 1, bool forceUpdate = false) = 0;
  virtual std::string resolvePath(std::string_view filename, bool dlcPriority = false) = 0;
  virtual rt::Value getDirectoryListing(std::string_view dirName) = 0;
  virtual void setFileDownloadPriority(std::string_view filename, int priority,
                                       std::string_view dlcId = DEFAULT_DLC_ID) = 0;
  virtual void fetchManifest(std::string_view dlcId = DEFAULT_DLC_ID) = 0;
};

}  // namespace gs
