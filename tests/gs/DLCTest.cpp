/*
 * Follows a pack's download from the request for it to the events that report on it. A fake native
 * module records the calls it gets, and a scripted backend answers the "nop" request sent by a
 * start. A good answer lets the call through to the device, while a failed one comes back as an
 * error event.
 */
#include <gtest/gtest.h>

#include <memory>

#include "gs/Library.h"
#include "gs/dlc/DefaultDLC.h"
#include "gs/services/Configuration.h"
#include "support/Complaints.h"

namespace gs {
namespace {

// The phone's side, in the test's hands.
struct Downloader : rt::NativeModule {
  rt::Value call(std::string_view function, const rt::Value::List& arguments) override {
    if (function != "addEventListener") heard += std::string(function) + rt::writeJson(arguments);
    return function == "resolvePath" ? rt::Value("/packs/a.png") : rt::Value();
  }
  void tell(const char* event, const char* record) { sendStatus(event, record); }

  static inline std::string heard;
};

TEST(DLC, StartsDownloadsWhereThereIsAServerAndTellsHowTheyFare) {
  rt::Complaints complaints;
  Library library;
  EXPECT_EQ(library.get<DLC>().resolvePath("a.png"), "") << "nobody is there";
  Downloader* device = nullptr;
  library.system.modules.add("com.orvo.dlc", "com.orvo.dlc.DLC", [&] {
    auto made = std::make_unique<Downloader>();
    device = made.get();
    return made;
  });
  // The first library has already made its DLC service without a module, so a new one is started
  // now that the module is registered.
  GS::reset();
  GS::init(Library::descriptor(), [](bool) {});
  library.pass();
  // The "=" replaces the whole "__gs" entry, and size 2 comes back in the arguments of the start
  // call.
  library.get<Configuration>().setOverlay(rt::parseJson(R"({"=__gs": {"dlc": {"farm": {"size": 2}}}})"));
  auto& dlc = library.get<DLC>();
  std::string told;
  for (const auto event : {DLCEvent::INIT_ERROR, DLCEvent::FILE_READY}) {
    dlc.on(event, dlc, [&](rt::Event& event) {
      const auto& about = dynamic_cast<const DLCEvent&>(event);
      told += about.dlcId + ' ' + about.relativePath + about.errorMessage + std::to_string(about.errorCode);
    });
  }
  const auto start = [&](const char* pack, const char* manifest, const char* answer) {
    Downloader::heard.clear();
    dlc.start(pack, rt::parseJson(manifest));
    library.pass();
    EXPECT_EQ(library.backend().sent.back().name, "nop");
    library.backend().answer(answer);
    library.pass();
    return Downloader::heard;
  };
  EXPECT_EQ(start("farm", "[1]", R"({"s": true})"),
            R"(start["farm","{\"size\":2,\"manifest\":[1]}",1,false])");
  // The manifest passed is now [2], yet the device is told [1] again: the first one given for a
  // pack stays.
  EXPECT_EQ(start("farm", "[2]", R"({"s": true})"),
            R"(start["farm","{\"size\":2,\"manifest\":[1]}",1,false])");
  EXPECT_EQ(start("farm", "null", R"({"_error": "gone", "_networkResult": 2})"), "");
  // Message and code run together: "gone" is followed by -112, while the ready file below carries
  // -1.
  EXPECT_EQ(told, "farm Connection error: gone-112");
  told.clear();
  device->tell("event_dlc_file_ready", R"({"id": "farm", "relativePath": "a.png"})");
  library.pass();
  EXPECT_EQ(told, "farm a.png-1");
  EXPECT_EQ(dlc.resolvePath("a.png"), "/packs/a.png");
}

}  // namespace
}  // namespace gs
