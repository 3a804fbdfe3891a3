/*
 * Keeps the texts under which events and their parameters are known to the friends' network, as
 * compile-time constants. An EVENT_NAME_ constant goes to Facebook::logEvent as the name, which is
 * passed on unchanged, and the parameter names serve as keys of its record. Both are plain string
 * views, so the compiler won't notice when one is used for the other.
 */
#pragma once

#include <string_view>

namespace match {

// The events that the friends' network knows of every app, for `Facebook::logEvent`, and their parameters.
struct FBAppEvents {
  using Name = std::string_view;
  // The text is what gets sent, so changing it reports a different event. It can't be worked out
  // from the constant: EVENT_NAME_VIEWED_CONTENT is "fb_mobile_content_view", with the words
  // turned round.
  static constexpr Name EVENT_NAME_ACTIVATED_APP = "fb_mobile_activate_app",
                        EVENT_NAME_COMPLETED_REGISTRATION = "fb_mobile_complete_registration",
                        EVENT_NAME_VIEWED_CONTENT = "fb_mobile_content_view",
                        EVENT_NAME_SEARCHED = "fb_mobile_search", EVENT_NAME_RATED = "fb_mobile_rate",
                        EVENT_NAME_COMPLETED_TUTORIAL = "fb_mobile_tutorial_completion",
                        EVENT_NAME_ADDED_TO_CART = "fb_mobile_add_to_cart",
                        EVENT_NAME_ADDED_TO_WISHLIST = "fb_mobile_add_to_wishlist",
                        EVENT_NAME_INITIATED_CHECKOUT = "fb_mobile_initiated_checkout",
                        EVENT_NAME_ADDED_PAYMENT_INFO = "fb_mobile_add_payment_info",
                        EVENT_NAME_PURCHASED = "fb_mobile_purchase",
                        EVENT_NAME_ACHIEVED_LEVEL = "fb_mobile_level_achieved",
                        EVENT_NAME_UNLOCKED_ACHIEVEMENT = "fb_mobile_achievement_unlocked",
                        EVENT_NAME_SPENT_CREDITS = "fb_mobile_spent_credits";
  static constexpr Name EVENT_PARAM_CURRENCY = "fb_currency",
                        EVENT_PARAM_REGISTRATION_METHOD = "fb_registration_method",
                        EVENT_PARAM_CONTENT_TYPE = "fb_content_type",
                        EVENT_PARAM_CONTENT_ID = "fb_content_id",
                        EVENT_PARAM_SEARCH_STRING = "fb_search_string", EVENT_PARAM_SUCCESS = "fb_success",
                        EVENT_PARAM_MAX_RATING_VALUE = "fb_max_rating_value",
                        EVENT_PARAM_PAYMENT_INFO_AVAILABLE = "fb_payment_info_available",
                        EVENT_PARAM_NUM_ITEMS = "fb_num_items", EVENT_PARAM_LEVEL = "fb_level",
                        EVENT_PARAM_DESCRIPTION = "fb_description";
  // Values rather than keys, in spite of the shared prefix, and texts rather than numbers or
  // booleans.
  static constexpr Name EVENT_PARAM_VALUE_YES = "1", EVENT_PARAM_VALUE_NO = "0";
};

}  // namespace match
