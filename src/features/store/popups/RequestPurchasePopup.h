#pragma once

#include "ui/popup/DynamicPopUp.h"

namespace match {

// Stands there while the platform's store deals with a purchase. Only whoever hears how that has ended closes
// it.
class RequestPurchasePopup : public DynamicPopUp {
 public:
  RequestPurchasePopup();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void nativeBackButtonClosePopup() override {}

 protected:
  void init(bool refresh = false) override;
};

}  // namespace match
