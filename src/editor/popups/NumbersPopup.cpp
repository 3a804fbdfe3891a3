#include "editor/popups/NumbersPopup.h"

#include "runtime/core/Numbers.h"

namespace match {

NumbersPopup::NumbersPopup(const std::vector<Number>& numbers, Check check) : _check(std::move(check)) {
  constexpr double WIDTH = 600, LABELS = 240;
  setRoom(WIDTH);
  FieldTable::Rows rows;
  for (const Number& number : numbers) {
    _numbers.set(number.key, number.value);
    rows.push_back({TableField::number(
        number.label, TableField::from(_numbers, number.key),
        [this, key = number.key](const rt::Value& value) { _numbers.set(key, rt::toInt(value.number())); })});
  }
  setRows(rows, LABELS);
}

void NumbersPopup::accept() {
  const std::string why = _check ? _check(_numbers) : "";
  if (!why.empty()) return setMessage(why);
  const rt::Ref<NumbersPopup> keep(this);
  remove();
  complete(_numbers);
}

}  // namespace match
