#pragma once

#include "runtime/controls/List.h"
#include "runtime/controls/TextButton.h"

namespace match {

// Shows the one record of a list that is selected; a tap opens the list. Sends "change" when another index is
// selected, or none (-1), by whomever.
class PickerList : public rt::TextButton {
 public:
  static constexpr double WIDTH = 240;

  explicit PickerList(rt::Value data = rt::Value::list());
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // A list. The first record is selected then.
  const rt::Value& data() const { return _data; }
  void setData(rt::Value data);
  // What is shown of a record; by default what it looks like as text.
  void setLabelOf(rt::List::LabelOf labelOf);

  int selectedIndex() const { return _selected; }
  void setSelectedIndex(int index);
  const rt::Value& selectedItem() const;
  // None where the list holds no such record.
  void setSelectedItem(const rt::Value& item);
  // Shown while nothing is selected.
  void setPrompt(std::string prompt);

 protected:
  void trigger() override;

 private:
  std::string labelOf(const rt::Value& record) const;
  void refresh();

  rt::Value _data;
  rt::List::LabelOf _labelOf;
  std::string _prompt;
  int _selected = -1;
};

}  // namespace match
