#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "runtime/core/Geometry.h"
#include "runtime/core/Value.h"

namespace match {

// The settings that nearly every part of the game reads. Each run begins with the values here; then the app's
// descriptor, the device and the config "gameConfig" have their say (see InitGameConfig), and developers'
// screens.
struct GameConfig {
  // ## The board and the map
  static constexpr int BOARD_BASE_SIZE = 9;  // cells on a side of a board that is shown unscaled
  static constexpr int BLOCK_SIZE = 68;      // of a cell, in design pixels
  static constexpr std::string_view DEFAULT_GAME_BACKGROUND = "background_0";
  static constexpr std::string_view DEFAULT_EVENT_BACKGROUND = "background_event01";
  static constexpr uint32_t MAP_BACKGROUND_COLOR = 0x666666;
  static constexpr int MAX_BOOSTERS = 999;  // of one kind, in the inventory

  // ## Limits, amounts and times
  static inline int MAX_INBOX = 150;
  static inline int MAX_INBOX_DISPLAYED = 99;    // more read as "99+"
  static inline int MAX_EPISODES = 1;            // open on the map; the config raises it to what we ship
  static inline int MAX_EPISODES_PACKAGED = 1;   // whose levels come with the app
  static inline int LAST_EPISODE_BUILDED = 267;  // later ones are made up from placeholders
  static inline int URL_TIMEOUT = 10;            // seconds
  static inline int LOLLIPOPS = 5;               // coins at the first launch
  static inline int MAX_LIFE = 5;
  static inline int LIFE_REPLENISH_TIME = 300;  // seconds for one life
  static inline double SHRINK_PCT = 0.82;       // scale of a shrunk piece
  static inline double CORE_SPEED = 1;          // of automated games
  static inline int HINT_TIME_MILLISECONDS = 5000;
  static inline int AVOID_FIRST_MATCH_TIME = 100;         // most ms to give a new board its colours
  static inline int GATEWAY_AVOID_FIRST_MATCH_TIME = 10;  // the same for a piece out of a display case
  static inline int DESPERATION_TIERS_UNLOCK_LEVEL = 15;
  static inline int VIDEO_AD_REWARD_AMOUNT = 1;
  static std::string REWARD_CURRENCY;
  static inline int FB_CONNECT_OOM_MOVES_GIVEN = 5;  // moves for connecting when they have run out
  static inline int FB_CONNECT_UNIFIED_COIN_REWARD = 50;
  // Every how many levels the completed popup asks to share, more often in the first ones, and up to which
  // level it shows whom the player has beaten.
  static inline int FB_CONNECT_PROGRESS_SHARE_STYLE_PERIOD = 100;
  static inline int FB_CONNECT_PROGRESS_SHARE_STYLE_EARLY_LIMIT = 200;
  static inline int FB_CONNECT_PROGRESS_SHARE_STYLE_EARLY_PERIOD = 50;
  static inline int FB_CONNECT_PROGRESS_BEAT_STYLE_LIMIT = 100;
  static inline int FB_CONNECT_PROGRESS_BEAT_STYLE_PERIOD = 5;
  static inline int SODA_GOAL = 3;  // hits that fill a soda
  // Clouds over what isn't open yet.
  static inline double OCCLUDE_HEIGHT = 280;
  static inline double OCCLUDE_WIDTH = 460;
  static inline double OCCLUDE_X_VARIATION = 200;
  static inline int BGS_PER_SHEET = 1;
  static inline int PSEUDO_RANDOM_SEED = 0;
  static rt::Value COSTUME_POPUP_KEYS;  // "enabled", "title", "description"

  // ## Who we are. A deployment fills in what is empty.
  static std::string VENDOR;  // a name of VendorFlag
  static std::string APP_ID;
  static std::string BUNDLE_ID;
  static std::string ITUNES_APP_ID;
  static std::string VERSION;
  static std::string FB_LIVE_APP_ID;
  static std::string FB_LIVE_APP_NS;
  static std::string FB_LIVE_OG_URL;
  static std::string FB_APP_ID;
  static std::string FB_APP_NS;
  static std::string FB_OG_URL;
  static std::string FB_APP_URL;
  static std::string FB_APP_PAGE;
  static std::string PRIVACY_URL;
  static std::string TERMS_URL;
  static std::string POLICY_SUMMARY_URL;
  static std::string STORE_PAGE_IOS, STORE_PAGE_ANDROID;  // with the app's id there in place of %v0
  static std::string language;                            // of the texts, such as "en_us"
  static std::string languageOverride;                    // whatever the device says
  static rt::Value PAGE_PARAMETERS;                       // of the web page around the game

  // ## What is in the game
  static inline bool ENABLE_GS = true;  // services: saved progress, sync, events
  static inline bool CRASH_ANALYTICS = true;
  static inline bool CAN_ROTATE = false;
  static inline bool TAP_TO_CLOSE = false;     // a tap beside a popup closes it
  static inline bool ENABLE_BUTTERFLY = true;  // four in a square make a match
  static inline bool SCALE_BOARDS = true;
  static inline bool FLASH_SALES_ENABLED = false;
  static inline bool SCORE_REMOVAL_ENABLED = false;  // stars instead of scores
  static inline bool HARD_STYLE_ENABLED = true;
  static inline bool HARD_LEVEL_EFFECTS = true;
  static inline bool HARD_WAGER_ENABLED = false;
  static inline bool HARD_WAGER_FORCED = false;  // also for levels played before
  static inline bool NEW_ARE_YOU_SURE_POPUP = false;
  static inline bool DESPERATION_TIERS_ENABLED = true;
  static inline bool HAPPY_HOUR_AVAILABLE = true;
  static inline bool SHOW_VIDEO_AD_SUCCESS = true;
  static inline bool UNDERAGE_VIDEO_ADS_ALLOWED = false;
  static inline bool VIDEO_AD_MYSTERY_BOX_ENABLED = false;
  static inline bool NEW_STORE_POPUP_ENABLED = false;
  static inline bool STORE_SKU_CN = false;
  static inline bool PAYER_STORE = false;
  static inline bool PIGGY_BANK_ENABLED = false;
  static inline bool DESPERATE_BUY_ENABLED = false;
  static inline bool DAILY_REWARDS_ENABLED = false;
  static inline bool MEDAL_OF_EVERLASTING_LIFE = false;
  static inline bool COSTUMES_ENABLED = false;
  static inline bool STREAKS_ENABLED = false;
  static inline bool SCRATCH_A_LOSS_STREAK_ENABLED = false;
  static inline bool COLLECTION_EVENT_ENABLED = false;
  static inline bool PINATA_PARTY_EVENT_ENABLED = false;
  static inline bool MARIACHI_EVENT_ENABLED = false;
  static inline bool GRULOK_V2_EVENT_ENABLED = false;
  static inline bool FIRST_TRY_WIN_ENABLED = true;
  static inline bool COLLABORATIVE_ENABLED = true;
  static inline bool NEW_EOC = false;
  static inline bool CYCLING_BADGES_ENABLED = false;
  static inline bool SOCIAL_PANEL_ENABLED = false;
  static inline bool QUICK_TRAVEL_MAP_ENABLED = false;
  static inline bool QUICK_TRAVEL_MAP_ICONS_ENABLED = false;
  static inline bool WEBP_MAPS = false;
  static inline bool OCCLUDE_FORCE = false;
  static inline bool PERMANENT_SCENE_LOADED = false;
  static inline bool HIDE_FAILED_MUGSHOTS = false;
  static inline bool SYSTEM_FONTS_ENABLED = false;
  static inline bool PUSH_NOTE_OPTIN_ENABLED = false;
  static inline bool REQUIRED_IOS_RATINGS = true;
  static inline bool INGAME_RATING_SYSTEM = false;
  static inline bool FIRST_LAUNCH = false;
  static inline bool CONNECT_FACEBOOK_REWARD_ENABLED = true;
  static inline bool FB_CONNECT_MENU_BUTTON_ENABLED = true;
  static inline bool FB_CONNECT_PROGRESS_STYLE_ENABLED = false;
  static inline bool FB_CONNECT_OOM_REWARDS_ENABLED = false;
  static inline bool SIMPLE_INCENTIVIZED_FACEBOOK = false;
  static inline bool LIKE_FB = false;
  static inline bool FBSHARE_IOS_ENABLED = true;
  static inline bool SIWA_ENABLED = false;
  static inline bool DESKTOP_FRIENDS_PERMISSION = true;
  static inline bool PRESTIGE_DATA_ACCESS_ENABLED = true;
  static inline bool DTS_CACHE_SYSTEM_ENABLED = false;
  static inline bool EXCEPTION_CONSOLE_ENABLED = false;

  // ## The time of the year; of several the last one here counts.
  static inline bool HALLOWEEN_MODE = false;
  static inline bool WINTER_MODE = false;
  static inline bool VALENTINE_MODE = false;
  static inline bool CINCODEMAYO_MODE = false;
  static inline bool NEWYEAR_MODE = false;
  static inline bool STPATRICK_MODE = false;
  static inline bool FALL_MODE = false;
  static inline bool THANKSGIVING_MODE = false;
  static inline bool EASTER_MODE = false;
  static inline bool SUMMER_MODE = false;
  static inline bool MYSTERY_MODE = false;

  // ## For developers
  static inline bool CHEAT_MODE = false;
  static inline bool MASK_PAYER = false;  // payers count as non-payers
  static inline bool LIVE_CHEATING_ENABLED = false;
  static inline bool GOD_MODE_ENABLED = false;  // every swap holds
  static inline bool CLEAN_MODE = false;        // no figures over the picture
  static inline bool FORCE_SALE_TIMER = false;
  static inline bool IGNORE_DELTA_LEVEL_RELOAD = false;  // the editor's levels stay when configs come anew
  static inline bool PSEUDO_RANDOM_ENABLED = false;
  static inline bool PSEUDO_RANDOM_RANDOM_SEED = false;  // a new seed for each level

  // ## How much there is to see. Presets set these together.
  static constexpr int GRAPHIC_SETTING_BELOW_LOW = 0, GRAPHIC_SETTING_LOW = 1, GRAPHIC_SETTING_MED = 2,
                       GRAPHIC_SETTING_HIGH = 3, GRAPHIC_SETTING_WEB = 10;
  static constexpr std::string_view GRAPHIC_SETTING_GAME = "graphic_setting_game";
  static constexpr std::string_view GRAPHIC_SETTING_MAP = "graphic_setting_map";
  static inline int CURRENT_GRAPHICAL_SETTING = GRAPHIC_SETTING_LOW;
  static inline int CURRENT_GRAPHICAL_SETTING_MAP = GRAPHIC_SETTING_LOW;
  static inline int MAX_FRIENDS_PULLED = 500;
  static inline bool GENERAL_ANIMATION_ENABLED = true;
  static inline bool GENERAL_EFFECT_ENABLED = true;
  static inline bool SHOW_CHARACTER = true;
  static inline bool CHARACTER_BLINK_ENABLED = true;
  static inline bool CHARACTER_ANIMATION_ENABLED = true;
  static inline bool MUSIC_ALLOWED = true;
  static inline bool SPECIAL_PIECES_EFFECTS_ENABLED = true;
  static inline bool INDIVIDUAL_PIECES_EFFECTS_ENABLED = true;
  static inline bool GLASS_AUTO_SHEEN_ENABLED = false;
  static inline bool GLASS_SWAP_EFFECTS_ENABLED = false;
  static inline bool BUTTON_SHAKE = true;
  static inline double PARTICLE_NUMBER_SCALE = 1;
  static inline bool FORCE_GC = false;
  static inline bool DISABLE_PERMISSION_PROMPT = false;
  static inline bool MAP_ANIMATION_ENABLED = true;
  static inline bool MAP_PARALLAX_ENABLED = true;
  static inline bool CREATE_POWERUP_ANIMATION_ENABLED = true;
  // Frames a second at which quality may rise, and under which it falls.
  static inline int UPGRADE_FPS_MINIMUM = 50;
  static inline int DOWNGRADE_FPS_MINIMUM = 30;
  static inline int UPGRADE_FPS_MINIMUM_MAP = 25;
  static inline int DOWNGRADE_FPS_MINIMUM_MAP = 10;

  // Reads who we are from the app's descriptor. `maker` is the device's platform.
  static void loadConfigWithDescriptor(std::string_view descriptor, std::string_view maker);
  // Language and social network; `deviceLanguage` as in "en-US".
  static void init(std::string_view deviceLanguage);
  static void initPageParameters(const rt::Value& parameters) { PAGE_PARAMETERS = parameters.clone(); }
  static bool desperationTiersEnabled(int unlockedLevel) {
    return DESPERATION_TIERS_ENABLED && unlockedLevel > DESPERATION_TIERS_UNLOCK_LEVEL;
  }
  // "AND 32,0,0,100" is 32.
  static int runtimeMajorVersion(std::string_view runtime);

  // A preset for the game and its popups, and one for the map.
  static void initForKey(int key);
  static void initGraphicSettingForMap(int key);
  // Picks both for the device that the texts describe.
  static void initPerformanceVariables(std::string_view maker, std::string_view system);
  // Told of a new share of particles; the effects set it.
  static std::function<void(double scale)> particleNumberScaled;

  // The stage counts 640 across on tall screens, else 960 down.
  static rt::Point getLogicalStageSize(double width, double height);
  // The shorter side as a share of the longer.
  static rt::Point getBackgroundRatio(double width, double height);
};

}  // namespace match
