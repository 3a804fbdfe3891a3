/*
 * Adjusts objects after the builder has set their text. One handler only centres fields that size
 * themselves; the other styles fields and button labels for the locale and fits a label into the
 * face of its button.
 */
#include "ui/builder/LocalizationHandlers.h"

#include <algorithm>

#include "app/display/TextStyle.h"
#include "runtime/controls/Button.h"
#include "runtime/text/TextField.h"

namespace match {

void DefaultLocalizationHandler::localize(rt::DisplayObject& object, std::string_view, const LayoutNodes*,
                                          std::string_view) {
  const auto* field = dynamic_cast<rt::TextField*>(&object);
  // A field of 120 by 30 gets its pivot at 60, 15, so a longer text grows to both sides.
  if (field && field->autoSize() != "none") object.setPivot(field->width() / 2, field->height() / 2);
}

void CustomLocalizationHandler::localize(rt::DisplayObject& object, std::string_view, const LayoutNodes*,
                                         std::string_view locale) {
  if (auto* field = dynamic_cast<rt::TextField*>(&object)) return TextStyle::dress(*field, locale);
  auto* button = dynamic_cast<rt::Button*>(&object);
  if (!button) return;
  rt::TextField& label = button->label();
  TextStyle::dress(label, locale);
  // As wide as the rest of the face, or as the label when there is nothing else.
  rt::Rect face;
  for (int i = 0; i < button->childCount(); ++i) {
    // The label is left out, as its own size is what the face decides.
    if (button->childAt(i) != &label) face = face.joined(button->childAt(i)->bounds());
  }
  if (face.isEmpty()) return;
  // On a face 200 wide at x 0 the label starts at 20 and is 160 wide. Faces of 40 or less still
  // give it a size of 1.
  label.setPosition(face.x + FRAME_WIDTH / 2, face.y + FRAME_WIDTH / 2);
  label.setWidth(std::max(face.width - FRAME_WIDTH, 1.0));
  label.setHeight(std::max(face.height - FRAME_WIDTH, 1.0));
  label.setAutoScale(true);
}

}  // namespace match
