/*
 * Loads a set of values from one file on construction and writes the whole set back on each flush.
 * Reading opens the vault's seal first and unpacks afterwards; writing packs first and seals last.
 * The broken mark set while loading decides whether the file on the disk must be kept aside before
 * it is overwritten.
 */
#include "runtime/system/KeyValueFile.h"

#include "runtime/core/Log.h"
#include "runtime/system/PackedValue.h"
#include "runtime/system/Vault.h"

namespace rt {

KeyValueFile::KeyValueFile(AppFolder& folder, std::string_view name, Vault* vault)
    : _folder(folder), _file(join("values/", fileNameOf(name), vault ? ".vault" : ".dat")), _vault(vault) {
  if (!_folder.exists(_file)) return;
  std::optional<std::string> bytes = _folder.read(_file);
  if (bytes && _vault) bytes = _vault->open(*bytes, _file);
  std::optional<Value> values = bytes ? unpackValue(*bytes) : std::nullopt;
  _isBroken = !values || !values->isObject();
  if (_isBroken) {
    logError(_file, ": its values can't be read, so it starts empty");
  } else {
    _values = std::move(*values);
  }
}

std::optional<std::string> KeyValueFile::packed() const {
  const std::string bytes = packValue(_values);
  return _vault ? _vault->seal(bytes, _file) : bytes;
}

bool KeyValueFile::flush(FileError* error) {
  // If keeping it aside fails, nothing is written, as that would destroy the only copy of the
  // unreadable bytes.
  if (_isBroken && _folder.exists(_file) && !_folder.keepAside(_file, error)) return false;
  _isBroken = false;
  if (const std::optional<std::string> bytes = packed()) return _folder.write(_file, *bytes, error);
  FileError noKey{FileError::Kind::refused, _file + ": there is no key to seal it with"};
  if (error) {
    *error = std::move(noKey);
  } else {
    logError(noKey.text);
  }
  return false;
}

void KeyValueFile::flushLater(Object& owner) {
  // A broken file goes through flush, which keeps it aside first.
  const std::optional<std::string> bytes = _isBroken ? std::nullopt : packed();
  if (bytes)
    _folder.writeLater(_file, *bytes, owner);
  else
    flush();
}

}  // namespace rt
