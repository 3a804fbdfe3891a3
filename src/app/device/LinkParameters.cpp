/*
 * Turns the parameters of a link into one record, in two rounds of decoding. The first goes over
 * the whole link but leaves codes of reserved characters alone, so that the link can be split at
 * its real separators. The second decodes each key and value after the split. The parts after "?"
 * and "#" are read into the same record, in that order, so a later plain value takes the place of
 * an earlier one.
 */
#include "app/device/LinkParameters.h"

#include <charconv>

#include "app/StringUtil.h"
#include "gs/core/DataUtils.h"

namespace match {
namespace {

// These may part an address, so they are decoded only where it has been taken apart.
constexpr std::string_view RESERVED = ";/?:@&=+$,#";

// Codes whose character is in `kept` stay as they are. With "&" kept, "a%26b" comes through
// unchanged; without, it becomes "a&b".
std::string decoded(std::string_view text, std::string_view kept = {}) {
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    unsigned char code = 0;
    // At the last character `i + 1` equals the size, for which `substr` gives an empty view and
    // doesn't throw. A "%" without two hex digits after it is copied like other text.
    const std::string_view digits = text.substr(i + 1, 2);
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), code, 16);
    const bool isCode = text[i] == '%' && digits.size() == 2 && end == digits.data() + 2;
    if (isCode && kept.find(static_cast<char>(code)) == kept.npos) {
      plain += static_cast<char>(code);
      i += 2;
    } else {
      plain += text[i];
    }
  }
  return plain;
}

class Parameters {
 public:
  void read(std::string_view part) {
    for (const std::string_view piece : StringUtil::split(part, '&')) {
      const std::vector<std::string_view> pair = StringUtil::split(piece, '=');
      // A piece that doesn't split into exactly a key and a value is left out, as "a=b=c" is.
      if (pair.size() == 2) add(decoded(pair[0]), decoded(pair[1]));
    }
  }
  rt::Value all = rt::Value::object();

 private:
  void add(const std::string& key, const std::string& value) {
    const size_t bracket = key.find('[');
    if (bracket == key.npos) return all.set(key, value);
    const std::string name = key.substr(0, bracket);
    const size_t start = bracket + 1;
    // Takes what stands between the first bracket and the next one: "a[0][1]" gives the place "0",
    // and the rest is ignored. Without a closing bracket the place runs to the end of the key.
    addTo(name, key.substr(start, key.find_first_of("[]", start) - start), value);
  }

  // A list in which something has a name of its own goes on as an object.
  void addTo(const std::string& name, const std::string& place, const std::string& value) {
    rt::Value entry = all[name];
    // A plain value set earlier under this name gives way to a new list.
    if (!entry.isList() && !entry.isObject()) entry = rt::Value::list();
    size_t index = place.npos;
    const char* last = place.data() + place.size();
    const auto [end, error] = std::from_chars(place.data(), last, index);
    // A place that isn't a whole number, or is empty, counts as a name. After "a[0]=x", "a[k]=y"
    // turns the list into an object with "0" and "k". Digits too many for `size_t` still match to
    // the end, but leave `index` at `npos`.
    if (entry.isList() && (end != last || place.empty())) {
      rt::Value named = rt::Value::object();
      for (size_t i = 0; i < entry.size(); ++i) named.set(std::to_string(i), entry[i]);
      entry = named;
    }
    // In a list of 2, index 5 leaves 3 gaps, which are taken from `_room`. If they don't fit, the
    // value is dropped, though the name is still set below.
    if (entry.isObject()) {
      entry.set(place, value);
    } else if (const size_t added = index < entry.size() ? 0 : index - entry.size(); added <= _room) {
      _room -= added;
      entry.set(index, value);
    }
    all.set(name, entry);
  }

  // For gaps in lists, of the whole link.
  size_t _room = gs::DataUtils::MOST_ADDED;
};

}  // namespace

rt::Value linkParameters(std::string_view link) {
  const std::string text = decoded(link, RESERVED);
  const size_t question = text.find('?');
  // Searched from the "?" on, so a "#" before it doesn't count. In "app?a=1#b=2" the first part
  // read is "a=1" and the second "b=2".
  const size_t hash = text.find('#', question == text.npos ? 0 : question);
  Parameters parameters;
  if (question != text.npos) parameters.read(std::string_view(text).substr(0, hash).substr(question + 1));
  if (hash != text.npos) parameters.read(std::string_view(text).substr(hash + 1));
  return parameters.all;
}

}  // namespace match
