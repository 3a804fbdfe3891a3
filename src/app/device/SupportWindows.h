#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"

namespace match::support {

// A fact that goes to support together with a question.
struct CustomIssueField {
  const std::string type, key, value;
  rt::Value record() const;

 protected:
  CustomIssueField(std::string_view type, std::string_view key, std::string value)
      : type(type), key(key), value(std::move(value)) {}
};

struct SingleLineCustomIssueField : CustomIssueField {
  SingleLineCustomIssueField(std::string_view key, std::string text)
      : CustomIssueField("sl", key, std::move(text)) {}
};
struct MultiLineCustomIssueField : CustomIssueField {
  MultiLineCustomIssueField(std::string_view key, std::string text)
      : CustomIssueField("ml", key, std::move(text)) {}
};
struct DropDownCustomIssueField : CustomIssueField {
  DropDownCustomIssueField(std::string_view key, std::string text)
      : CustomIssueField("dd", key, std::move(text)) {}
};
struct NumberCustomIssueField : CustomIssueField {
  NumberCustomIssueField(std::string_view key, double number);
};
struct BooleanCustomIssueField : CustomIssueField {
  explicit BooleanCustomIssueField(std::string_view key, bool value = false)
      : CustomIssueField("b", key, value ? "true" : "false") {}
};
struct DateTimeCustomIssueField : CustomIssueField {
  using Time = std::chrono::system_clock::time_point;
  explicit DateTimeCustomIssueField(std::string_view key, Time date = std::chrono::system_clock::now());
};

// What a window says to the support kit.
struct WindowConfig {
  bool allowContactUs = false;
  rt::Value customData = rt::Value::object();
  rt::Value record() const;
};

// A page of the support kit that the game can ask for. It may be changed and shown again.
class Window {
 public:
  virtual ~Window() = default;
  virtual std::string_view type() const { return {}; }
  virtual void editConfig(WindowConfig& /*config*/) const {}
  rt::Value getConfig() const;
};

// A conversation with those who help players.
class ConversationWindow : public Window {
 public:
  // When it offers to write to them.
  static constexpr int32_t DISPLAY_BEHAVIOUR_ALWAYS = 0, DISPLAY_BEHAVIOUR_AFTER_VIEWING_FAQS = 1,
                           DISPLAY_BEHAVIOUR_AFTER_UNHELPFUL_ANSWER = 2;
  using Fields = std::map<std::string, CustomIssueField, std::less<>>;
  using Metadata = std::map<std::string, std::string, std::less<>>;

  std::string_view type() const override { return "wconversation"; }
  void editConfig(WindowConfig& config) const override;

  // Each tag is there once, each field once under its key.
  void addTag(std::string_view tag);
  void removeTag(std::string_view tag) { std::erase(_tags, tag); }
  const std::vector<std::string>& tags() const { return _tags; }
  void addMetadata(std::string_view key, std::string value) {
    _metadata[std::string(key)] = std::move(value);
  }
  void removeMetadata(std::string_view key) {
    std::erase_if(_metadata, [&](auto& each) { return each.first == key; });
  }
  const Metadata& getMetadata() const { return _metadata; }
  void addCustomIssueField(const CustomIssueField& field);
  void removeCustomIssueField(std::string_view key) {
    std::erase_if(_fields, [&](auto& each) { return each.first == key; });
  }
  const Fields& customIssueFields() const { return _fields; }

  int32_t displayBehaviour = DISPLAY_BEHAVIOUR_ALWAYS;
  // Stands in the new message already.
  std::optional<std::string> prefillText;

 private:
  std::vector<std::string> _tags;
  Metadata _metadata;
  Fields _fields;
};

// Questions that are asked often, and their answers. With a conversation, players can write from there.
class FAQWindow : public Window {
 public:
  std::string_view type() const override { return "wfaq"; }
  void editConfig(WindowConfig& config) const override;

  std::optional<ConversationWindow> conversationWindow;
};

class FAQSectionWindow : public FAQWindow {
 public:
  explicit FAQSectionWindow(int32_t sectionId) : _sectionId(sectionId) {}
  std::string_view type() const override { return "wfaqs"; }
  void editConfig(WindowConfig& config) const override;

 private:
  const int32_t _sectionId;
};

class SingleFAQWindow : public FAQWindow {
 public:
  explicit SingleFAQWindow(int32_t faqId) : _faqId(faqId) {}
  std::string_view type() const override { return "wsfaq"; }
  void editConfig(WindowConfig& config) const override;

 private:
  const int32_t _faqId;
};

}  // namespace match::support
