#pragma once

#include "features/promotions/popups/Asset.h"
#include "features/promotions/popups/Content.h"
#include "gs/system/SystemServices.h"
#include "runtime/controls/Button.h"
#include "runtime/controls/TextInput.h"

namespace match::promotions {

// What the parts of a popup are made with.
struct AssetServices {
  const Contents& contents;
  rt::Ref<gs::SystemServices> system;
};

// A picture or a movie. The constructor throws when its file isn't there.
class Image : public Asset {
 public:
  Image(rt::Value entry, const AssetServices& services);
  bool hasOutro() const override { return _movie && _movie->hasOutro(); }
  void triggerOutro() override;

 protected:
  void onCreated() override;

 private:
  rt::Ref<rt::DisplayObject> _content;
  rt::Ref<Asset> _movie;
};

// Has a face for each of its states, at least the first. It sends a click with the id that it reports.
class Button : public Asset {
 public:
  Button(const rt::Value& entry, const AssetServices& services);
  bool hasOutro() const override { return _faces[0]->hasOutro(); }
  void triggerOutro() override;

 protected:
  void onCreated() override;

 private:
  enum Face { NORMAL, OVER, HIT };
  class Press;
  void show(const std::string& state);

  const rt::Value _entry;
  rt::Ref<Image> _faces[3];
  rt::Ref<rt::Button> _press;
};

// A text, perhaps one that the player writes.
class Text : public Asset {
 public:
  explicit Text(const rt::Value& entry) : _entry(entry) {}
  std::string text() const { return _input ? _input->text() : _field->text(); }
  void setText(const std::string& text) { _input ? _input->setText(text) : _field->setText(text); }

 protected:
  void onCreated() override;

 private:
  void addBox();
  void addField();
  void setFormat();

  const rt::Value _entry;
  rt::Ref<rt::TextField> _field;
  rt::Ref<rt::TextInput> _input;
};

}  // namespace match::promotions
