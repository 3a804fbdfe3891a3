/*
 * Keeps a record of each class that is defined and answers by name what it can do. add() puts a
 * record into the registry, where it stays until the program ends, so plain pointers to it can be
 * handed out. Lookups begin at the class itself and climb through _parent, so the nearest
 * definition of a name wins.
 */
#include "runtime/core/Class.h"

#include <algorithm>
#include <memory>

namespace rt {
namespace {

std::vector<std::unique_ptr<Class>>& registry() {
  // Made at first use, because classes register while statics of other source files are still
  // being set up, in no fixed order. The unique_ptr keeps each record at its address when the
  // vector grows.
  static std::vector<std::unique_ptr<Class>> classes;
  return classes;
}

std::string dotted(std::string_view name) {
  std::string text(name);
  for (size_t at; (at = text.find("::")) != std::string::npos;) text.replace(at, 2, ".");
  return text;
}

}  // namespace

const Class& Object::type() {
  static const Class& type = Class::add("Object", nullptr);
  return type;
}

Class::Class(std::string_view name, const Class* parent) : _name(dotted(name)), _parent(parent) {}

Class& Class::add(std::string_view name, const Class* parent) {
  registry().push_back(std::unique_ptr<Class>(new Class(name, parent)));
  return *registry().back();
}

const Class* Class::find(std::string_view name) {
  std::string wanted = dotted(name);
  const Class* bare = nullptr;
  for (const auto& known : registry()) {
    if (known->_name == wanted) return known.get();
    if (known->bareName() != wanted) continue;
    // A bare name that fits two classes finds none: with "a.Clerk" and "b.Clerk", "Clerk" is
    // ambiguous, while "a.Clerk" is found by its full name.
    if (bare) return nullptr;
    bare = known.get();
  }
  return bare;
}

std::vector<const Class*> Class::all() {
  std::vector<const Class*> known;
  for (const auto& each : registry()) known.push_back(each.get());
  return known;
}

std::string_view Class::bareName() const {
  std::string_view name = _name;
  // Without a dot, rfind gives npos, and adding 1 wraps to 0: the whole name.
  return name.substr(name.rfind('.') + 1);
}

bool Class::isA(const Class& other) const {
  for (const Class* at = this; at; at = at->_parent) {
    if (at == &other) return true;
  }
  return false;
}

Ref<Object> Class::create(const Arguments& arguments) const {
  return _create ? _create(arguments) : nullptr;
}

const Class::Property* Class::property(std::string_view name) const {
  for (const Class* at = this; at; at = at->_parent) {
    if (auto found = at->_properties.find(name); found != at->_properties.end()) return &found->second;
  }
  return nullptr;
}

const Class::Handler* Class::handler(std::string_view name) const {
  for (const Class* at = this; at; at = at->_parent) {
    if (auto found = at->_handlers.find(name); found != at->_handlers.end()) return &found->second;
  }
  return nullptr;
}

std::vector<const Class::Property*> Class::properties() const {
  std::vector<const Property*> found;
  for (const Class* at = this; at; at = at->_parent) {
    for (const auto& [name, each] : at->_properties) {
      // Leaves out a parent's property that a class further down defines again.
      if (property(name) == &each) found.push_back(&each);
    }
  }
  return found;
}

bool Class::bind(Object& owner, std::string_view field, Object* child) const {
  for (const Class* at = this; at; at = at->_parent) {
    // The nearest field of that name decides: if the child doesn't fit it, the parents aren't
    // asked. A null child empties the field.
    if (auto found = at->_fields.find(field); found != at->_fields.end()) return found->second(owner, child);
  }
  return false;
}

bool Class::hasField(std::string_view field) const {
  for (const Class* at = this; at; at = at->_parent) {
    if (at->_fields.count(field)) return true;
  }
  return false;
}

std::vector<std::string> Class::fields() const {
  std::vector<std::string> names;
  for (const Class* at = this; at; at = at->_parent) {
    for (const auto& [name, bind] : at->_fields) names.push_back(name);
  }
  return names;
}

Value Class::run(std::string_view operation, const Arguments& arguments) const {
  for (const Class* at = this; at; at = at->_parent) {
    if (auto found = at->_operations.find(operation); found != at->_operations.end())
      return found->second(arguments);
  }
  return {};
}

bool Class::hasOperation(std::string_view operation) const {
  for (const Class* at = this; at; at = at->_parent) {
    if (at->_operations.count(operation)) return true;
  }
  return false;
}

// A mark on a parent counts for its descendants. Names are compared as written, without turning
// "::" into a dot.
bool Class::implements(std::string_view interface) const {
  for (const Class* at = this; at; at = at->_parent) {
    if (std::find(at->_interfaces.begin(), at->_interfaces.end(), interface) != at->_interfaces.end())
      return true;
  }
  return false;
}

}  // namespace rt
