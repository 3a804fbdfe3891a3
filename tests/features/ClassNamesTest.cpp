// Configs and layouts name classes as text, which no compiler checks. A row of data ships together with its
// class.

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <sstream>

#include "assets/Layouts.h"
#include "features/events/LiveFeatures.h"
#include "runtime/core/Class.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/system/Files.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

namespace fs = std::filesystem;

std::string textOf(const fs::path& file) {
  std::stringstream text;
  text << std::ifstream(file, std::ios::binary).rdbuf();
  return text.str();
}

// Rows of popups that come by themselves may name a feature.
void expectClass(const std::string& name, const fs::path& file) {
  const bool isFeature = Singleton::exists() && Singleton::instance().features().find(name);
  EXPECT_TRUE(name.empty() || isFeature || rt::Class::find(name)) << file << " names the class " << name;
}

void checkTree(const rt::Value& value, const fs::path& file) {
  // Display trees name resources in the same place.
  static const std::set<std::string> resources = {"Texture", "SlicedTexture", "Textures",
                                                  "XML",     "Object",        "Collection"};
  for (const rt::Value& item : value.items()) checkTree(item, file);
  for (const auto& [key, member] : value.members()) {
    const bool isName = key == "class_name" || key == "className" || key == "cls";
    const std::string name = member.text();
    if ((isName && !resources.contains(name)) || (key == "customComponentClass" && name != "null"))
      expectClass(name, file);
    checkTree(member, file);
  }
}

void checkPlaces(const Layout& layout, const fs::path& file) {
  for (const rt::Ref<SubObject>& entry : layout.children) {
    if (entry->type == Layout::CLASS) expectClass(entry->name, file);
    checkPlaces(*entry, file);
  }
}

TEST(ClassNames, ThatShippedDataContainAreKnown) {
  // Some features exist only with a server's address.
  BuildConfig build = RunningGame::UNTAUGHT;
  build.SERVER = "http://127.0.0.1:9";
  const rt::TestFolder folder;
  const RunningGame game(folder.path(), {}, 7, {}, build);
  const fs::path content = rt::Folder::findContent("", "VELLORAN_CONTENT");
  int count = 0;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(content)) {
    const fs::path& file = entry.path();
    if (file.extension() == ".json") {
      checkTree(rt::parseJson(textOf(file)), file);
      ++count;
    } else if (file.extension() == ".xml" && file.string().find("/layouts/") != std::string::npos) {
      checkPlaces(*Layouts::parseLayout(rt::parseXml(textOf(file)).value()), file);
    }
  }
  EXPECT_GT(count, 50) << "./workshop builds the configs";
}

// What only data name is linked all the same. A class that is missing here lacks its RT_CLASS.
TEST(ClassNames, AreKnownThoughNoCodeMentionsThem) {
  const std::regex definition(R"re(Class::define<[^>]+>\(\s*"([^"]+)")re");
  int count = 0;
  for (const char* folder : {"src/features", "src/ui", "src/runtime/controls"}) {
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
      if (entry.path().extension() != ".cpp") continue;
      const std::string text = textOf(entry.path());
      for (std::sregex_iterator found(text.begin(), text.end(), definition), end; found != end;
           ++found, ++count)
        expectClass((*found)[1], entry.path());
    }
  }
  EXPECT_GT(count, 5);
}

}  // namespace
}  // namespace match
