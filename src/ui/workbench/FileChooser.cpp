#include "ui/workbench/FileChooser.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "runtime/controls/Plain.h"
#include "runtime/stage/Shape.h"
#include "ui/UiKit.h"

namespace match {
namespace {

namespace fs = std::filesystem;

constexpr const char* UP = "..";

// Folders first, with a "/" behind their names. What can't be read is as good as empty.
rt::Value listOf(const fs::path& folder, const std::string& ending) {
  std::vector<std::string> folders, files;
  std::error_code error;
  for (fs::directory_iterator at(folder, error), end; !error && at != end; at.increment(error)) {
    const std::string name = at->path().filename().string();
    if (name.starts_with('.')) continue;
    std::error_code gone;
    if (at->is_directory(gone)) {
      folders.push_back(name + "/");
    } else if (ending.empty() || at->path().extension() == ending) {
      files.push_back(name);
    }
  }
  std::sort(folders.begin(), folders.end());
  std::sort(files.begin(), files.end());
  rt::Value::List names;
  if (folder.has_relative_path()) names.emplace_back(UP);
  names.insert(names.end(), folders.begin(), folders.end());
  names.insert(names.end(), files.begin(), files.end());
  return names;
}

}  // namespace

fs::path FileChooser::start() {
  std::error_code error;
  if (fs::is_directory(folder, error)) return folder;
  const char* home = std::getenv("HOME");
  return home && fs::is_directory(home, error) ? fs::path(home) : fs::current_path(error);
}

void FileChooser::open(std::string ending, Chosen chosen) {
  UiKit::instance().popups->add(
      rt::make<FileChooser>(false, std::move(ending), std::string(), std::move(chosen)));
}

void FileChooser::save(const std::string& proposedName, Chosen chosen) {
  UiKit::instance().popups->add(rt::make<FileChooser>(true, fs::path(proposedName).extension().string(),
                                                      proposedName, std::move(chosen)));
}

FileChooser::FileChooser(bool isNew, std::string ending, const std::string& name, Chosen chosen)
    : _isNew(isNew),
      _ending(std::move(ending)),
      _chosen(std::move(chosen)),
      _name(rt::make<rt::TextInput>(name)),
      _go(rt::make<rt::TextButton>(isNew ? "Save" : "Open")) {
  setName("fileChooser");
  _files->setName("files");
  _name->setName("fileName");
  _name->setEditable(isNew);
  _go->setName("chooseFile");
  const auto cancel = rt::make<rt::TextButton>("Cancel");
  cancel->setName("cancelFile");
  const auto plate = rt::make<rt::Shape>(1.0, 1.0, rt::plain::corner);
  plate->setFill(rt::plain::bright);
  plate->setLine(4, rt::plain::rim);
  for (const rt::Ref<rt::DisplayObject>& each :
       std::initializer_list<rt::Ref<rt::DisplayObject>>{plate, _place, _files, _name, _go, cancel})
    addChild(each);
  _files->on<&FileChooser::onSelect>("change", *this);
  _go->on<&FileChooser::onPress>("triggered", *this);
  cancel->on("triggered", *this, [this](rt::Event&) { close({}); });
  UiKit::instance().engine.stage->on<&FileChooser::fit>("resize", *this);
  fit();
  show(start());
}

void FileChooser::fit() {
  constexpr double GAP = 20;
  const rt::Stage& stage = *UiKit::instance().engine.stage;
  const double width = std::min(stage.stageWidth() * 0.9, 900.0), height = stage.stageHeight() * 0.9;
  const double inner = width - 2 * GAP, line = rt::plain::height, bottom = height - GAP - line;
  setWidth(width);
  setHeight(height);
  static_cast<rt::Shape*>(childAt(0))->setFrame({0, 0, width, height}, rt::plain::corner);
  _place->setPosition(GAP, GAP);
  _place->setWidth(inner);
  _files->setPosition(GAP, GAP + 1.5 * line);
  _files->setWidth(inner);
  _files->setHeight(bottom - line - 2 * GAP - _files->y());
  _name->setPosition(GAP, bottom - line - GAP);
  _name->setWidth(inner);
  _go->setPosition(GAP, bottom);
  childAt(5)->setPosition(width - GAP - childAt(5)->width(), bottom);
}

void FileChooser::show(const fs::path& folder) {
  std::error_code error;
  FileChooser::folder = fs::weakly_canonical(folder, error);
  _place->setText(FileChooser::folder.string());
  _files->setData(listOf(FileChooser::folder, _ending));
}

void FileChooser::onSelect() {
  const std::string name = _files->selectedItem().text();
  if (name.empty()) return;
  if (name == UP) return show(folder.parent_path());
  if (name.ends_with('/')) return show(folder / name.substr(0, name.size() - 1));
  _name->setText(name);
}

void FileChooser::onPress() {
  const fs::path name = _name->text();
  if (!name.has_filename()) return;
  const fs::path file = folder / name;
  std::error_code error;
  const bool exists = fs::exists(file, error);
  if (_isNew && exists && file != _replaced) {
    _replaced = file;
    _go->setText("Replace it");
    return;
  }
  if (_isNew || exists) close(file);
}

void FileChooser::close(const fs::path& file) {
  const Chosen chosen = std::move(_chosen);
  UiKit::instance().popups->remove(*this, true);
  if (chosen) chosen(file);
}

}  // namespace match
