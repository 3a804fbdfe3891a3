#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "runtime/controls/Label.h"
#include "runtime/controls/LayoutGroup.h"
#include "runtime/controls/List.h"
#include "runtime/controls/TextButton.h"
#include "runtime/controls/TextInput.h"

namespace match {

// A window with the files of a folder, to open one or to say where one is to be written. It begins in the
// folder where the last one was chosen. A file that exists is replaced only after a second press.
class FileChooser : public rt::LayoutGroup {
 public:
  // Hears of the file when the window has gone; of an empty path when nobody wanted one.
  using Chosen = std::function<void(const std::filesystem::path& file)>;

  // Files with other endings, such as ".json", aren't listed; without one, all are.
  static void open(std::string ending, Chosen chosen);
  static void save(const std::string& proposedName, Chosen chosen);

  // Where the next one begins; the home folder as long as there is none.
  static inline std::filesystem::path folder;
  static std::filesystem::path start();

 private:
  template <class T, class... Args>
  friend auto rt::make(Args&&... args);
  FileChooser(bool isNew, std::string ending, const std::string& name, Chosen chosen);

  void show(const std::filesystem::path& folder);
  void onSelect();
  void onPress();
  void close(const std::filesystem::path& file);
  void fit();

  const bool _isNew;
  const std::string _ending;
  Chosen _chosen;
  rt::Ref<rt::Label> _place = rt::make<rt::Label>();
  rt::Ref<rt::List> _files = rt::make<rt::List>();
  rt::Ref<rt::TextInput> _name;
  rt::Ref<rt::TextButton> _go;
  std::filesystem::path _replaced;
};

}  // namespace match
