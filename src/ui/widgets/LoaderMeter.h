#pragma once

#include "runtime/stage/Container.h"
#include "runtime/stage/Image.h"

namespace match {

// A bar that fills from the left: a mask slides over its fill. It is as large as its frame.
class LoaderMeter : public rt::Container {
 public:
  // With `custom` it shows these textures, the frame being optional; else its own ones.
  explicit LoaderMeter(bool custom = false, std::string_view frameName = {}, std::string_view fillName = {},
                       std::string_view maskName = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // From 0 to 1.
  void update(double value);
  double progress() const;
  double width() const override;
  double height() const override;
  void setWidth(double width) override;
  void setHeight(double height) override;

 private:
  void build(std::string_view frameName, std::string_view fillName, std::string_view maskName);
  rt::Point ownSize() const;

  // Without a mask there is nothing to fill.
  rt::Ref<rt::Image> _frame, _mask;
};

}  // namespace match
