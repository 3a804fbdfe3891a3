#include "features/screens/DevTools.h"

namespace match {

rt::Ref<rt::DisplayObject> DevTools::create(std::string_view className, const rt::Value::List& arguments) {
  const rt::Class* tool = rt::Class::find(className);
  return tool ? dynamic_cast<rt::DisplayObject*>(tool->create(arguments).get()) : nullptr;
}

}  // namespace match
