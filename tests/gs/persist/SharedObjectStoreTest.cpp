/*
 * Runs the library as a desktop program twice over one folder. What the first run sets must be
 * there in the second, and when the store can't write any more, setting a value must throw.
 */
#include "gs/persist/SharedObjectStore.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "gs/Library.h"
#include "support/Complaints.h"

using namespace gs;
using rt::Value;

namespace {

TEST(SharedObjectStore, WritesEachChangeAtOnceOrSaysThatItCannot) {
  constexpr const char* DESKTOP = R"({"platform": "desktop"})";
  const rt::TestFolder folder;
  {
    const Machine machine(folder.path());
    GS::init(Library::descriptor(DESKTOP), [](bool) {});
    // No commit or pass follows before the scope ends, so setValue() itself has to write the 5.
    GS::api().service<Store>()->setValue("coins", 5);
  }
  const Machine machine(folder.path());
  GS::init(Library::descriptor(DESKTOP), [](bool) {});
  const rt::Ref<Store> store = GS::api().service<Store>();
  EXPECT_EQ(store->getValue("coins"), 5);
  // Where the folder was there is a file now.
  for (const auto& file : std::filesystem::directory_iterator(folder.path())) {
    const std::filesystem::path path = file.path();
    std::filesystem::remove_all(path);
    std::ofstream(path) << "taken";
  }
  rt::Complaints complaints;
  // Repeated to show that a failed write doesn't silence later ones.
  for (int i = 0; i < 4; ++i) EXPECT_THROW(store->setValue("coins", i), APIError);
  EXPECT_NE(complaints.find("storage"), std::string::npos);
}

}  // namespace
