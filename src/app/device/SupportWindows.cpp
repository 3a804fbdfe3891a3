/*
 * Turns what the game wants to say to support into nested records. getConfig starts from a fresh
 * WindowConfig and lets the window's own editConfig fill it in. The windows for a section and for
 * a single question first do what FAQWindow does, then add their own part to customData. A
 * conversation inside an FAQ window writes into that same config, so one record carries both.
 */
#include "app/device/SupportWindows.h"

#include <algorithm>

#include "runtime/core/Numbers.h"

namespace match::support {

rt::Value CustomIssueField::record() const {
  return rt::Value::object({{"type", type}, {"key", key}, {"value", value}});
}

NumberCustomIssueField::NumberCustomIssueField(std::string_view key, double number)
    : CustomIssueField("n", key, rt::numberText(number)) {}

// The value is text, in whole milliseconds since the clock's epoch: a date 1.5 seconds after it
// gives "1500".
DateTimeCustomIssueField::DateTimeCustomIssueField(std::string_view key, Time date)
    : CustomIssueField(
          "dt", key,
          std::to_string(
              std::chrono::duration_cast<std::chrono::milliseconds>(date.time_since_epoch()).count())) {}

rt::Value WindowConfig::record() const {
  return rt::Value::object({{"allowContactUs", allowContactUs}, {"customData", customData}});
}

rt::Value Window::getConfig() const {
  WindowConfig config;
  editConfig(config);
  return config.record();
}

void ConversationWindow::addTag(std::string_view tag) {
  if (std::find(_tags.begin(), _tags.end(), tag) == _tags.end()) _tags.emplace_back(tag);
}

void ConversationWindow::addCustomIssueField(const CustomIssueField& field) {
  // emplace leaves an entry alone whose key is there already, so the old field has to go first for
  // the new one to count.
  removeCustomIssueField(field.key);
  _fields.emplace(field.key, field);
}

void ConversationWindow::editConfig(WindowConfig& config) const {
  rt::Value tags = rt::Value::list(), metadata = rt::Value::object(), fields = rt::Value::object();
  for (const std::string& tag : _tags) tags.push(tag);
  for (const auto& [key, value] : _metadata) metadata.set(key, value);
  for (const auto& [key, field] : _fields) fields.set(key, field.record());
  rt::Value conversation = rt::Value::object({{"contactUsBehaviour", displayBehaviour},
                                              {"tags", tags},
                                              {"metadata", metadata},
                                              {"customIssueFields", fields}});
  if (prefillText) conversation.set("prefillText", *prefillText);
  config.allowContactUs = true;
  config.customData.set("conversationWindow", conversation);
}

void FAQWindow::editConfig(WindowConfig& config) const {
  // Has to come before the conversation's editConfig, which sets this to true.
  config.allowContactUs = false;
  if (conversationWindow) conversationWindow->editConfig(config);
}

void FAQSectionWindow::editConfig(WindowConfig& config) const {
  FAQWindow::editConfig(config);
  config.customData.set("faqSectionWindow", rt::Value::object({{"sectionId", _sectionId}}));
}

void SingleFAQWindow::editConfig(WindowConfig& config) const {
  FAQWindow::editConfig(config);
  config.customData.set("singleFaqWindow", rt::Value::object({{"faqId", _faqId}}));
}

}  // namespace match::support
