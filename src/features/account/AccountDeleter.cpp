/*
 * Carries a player's wish to be deleted to support, and wipes the game's files once it is
 * confirmed. The request logs out of the social network where one is connected, then opens a
 * Helpshift conversation, or a form in the browser where that can't be done. The events of the
 * conversation drive the rest: its start turns on the waiting for an answer, a "1" writes the
 * marker and a "2" takes it away. The marker links two runs, as forget looks for it at the next
 * start and then sweeps both folders.
 */
#include "features/account/AccountDeleter.h"

#include <algorithm>

#include "app/Logging.h"
#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "app/device/OrvoMobile.h"
#include "assets/Layouts.h"
#include "config/BootstrapConfig.h"
#include "config/TextManager.h"
#include "features/profile/GSUser.h"
#include "features/start/InitGameServices.h"
#include "features/start/OlderSave.h"
#include "features/support/SupportConversation.h"
#include "features/tracking/AnalyticsLog.h"
#include "features/tracking/CrashUploader.h"
#include "gs/GS.h"
#include "gs/backend/local/LocalBackend.h"
#include "runtime/core/Text.h"

namespace match {
namespace {

constexpr std::string_view MARKER = InitGameServices::RESET_MARKER;
// The draw is cut to a whole number: 0.25 becomes "25000", and one under 0.0001 a single digit, as
// no zeros are put in front.
constexpr int KEYS = 100000;
// What support reads.
constexpr const char *CATEGORY = "Account Deletion Request", *MESSAGE = "account_delete_helpshift_message";

// Whatever the game writes has its name here; behind it may stand which save or make it is.
constexpr std::string_view OURS[] = {"store",
                                     "values",
                                     "assets",
                                     "invoke",
                                     "gs-persist.dat",
                                     "gs-persist.bak",
                                     OlderSave::COMPARED,
                                     "vault.key",
                                     "com.orvo.orvomobile.notif.perm",
                                     "notifications.json",
                                     "ratings.json",
                                     "purchases.json",
                                     "objects.json",
                                     MARKER,
                                     AnalyticsLog::FILE_NAME,
                                     AnalyticsLog::OLDER_FILE_NAME,
                                     CrashUploader::FILE_NAME,
                                     SupportConversation::LOG,
                                     gs::LocalBackend::FOLDER,
                                     "phone.json",
                                     "page.json"};
// A name is ours when one of these follows it directly: "store-2" and "store.tmp" count,
// "storefront" doesn't.
constexpr std::string_view ENDINGS[] = {"-", ".tmp", ".bad", ".old"};

}  // namespace

AccountDeleter::AccountDeleter(Services services)
    : _services(std::move(services)),
      _deleteKey(std::to_string(static_cast<int>(MathUtil::random(false) * KEYS))) {}

// The marker stays until the services have begun anew, so that a start that is cut short is made good.
void AccountDeleter::forget(rt::System& system) {
  // Without the marker nothing is touched, so a "2" that removed it in time keeps the files.
  if (!system.data.exists(MARKER)) return;
  for (rt::AppFolder* folder : {&system.data, &system.settings}) {
    for (const std::string& name : folder->list())
      if (name != MARKER && isOurs(system, name)) folder->remove(name);
  }
}

bool AccountDeleter::isOurs(const rt::System& system, std::string_view name) {
  // A folder may be listed with a slash at its end, which would match none of the endings.
  if (name.ends_with('/')) name.remove_suffix(1);
  const auto isMadeOf = [name](std::string_view own) {
    if (!name.starts_with(own)) return false;
    const std::string_view rest = name.substr(own.size());
    return rest.empty() || std::any_of(std::begin(ENDINGS), std::end(ENDINGS),
                                       [rest](std::string_view ending) { return rest.starts_with(ending); });
  };
  // Newer configs of the server lie there under the names of those that ship.
  return std::any_of(std::begin(OURS), std::end(OURS), isMadeOf) ||
         system.content.exists(BootstrapConfig::fileOf(name.substr(0, name.find('.'))));
}

// Whoever can't be answered in the game stays logged in, and asks in the browser.
void AccountDeleter::requestDeleteAccount() {
  if (!Helpshift::initialized()) return writeForm();
  _isRequested = true;
  const GameQuestions& questions = _services.questions;
  // Without a connection, or somebody to carry out the logout, there is no callback to wait for.
  if (!questions.isSocialConnected() || !questions.socialLogout.isAnswered()) return converse();
  _services.show(Layouts::DELETE_ACCOUNT_DELETING);
  // Read before the logout, as window() passes it on to support afterwards and it may be gone by
  // then.
  if (gs::GS::isInitialized()) _socialId = gs::GS::api().socialId().value_or("");
  // The answer may come after this object is gone, hence the weak reference.
  questions.socialLogout([self = rt::Weak<AccountDeleter>(this)](bool isOut) {
    if (!self) return;
    isOut ? self->converse() : self->fail();
  });
}

void AccountDeleter::converse() {
  // The request may have been called off while the logout was under way.
  if (!_isRequested) return;
  _services.bus.dispatchEventWith(NotificationType::DELETE_ACCOUNT_CLOSE_POPUP);
  // The listeners are in place before show(), so that an event sent while it opens isn't missed.
  Helpshift::addEventListener<&AccountDeleter::onStarted>(HelpshiftEvent::CONVERSATION_STARTED, *this);
  Helpshift::addEventListener<&AccountDeleter::onReplied>(UserRepliedConversationWithMessageEvent::TYPE,
                                                          *this);
  Helpshift::addEventListener<&AccountDeleter::onFinished>(HelpshiftEvent::CONVERSATION_FINISHED, *this);
  Helpshift::addEventListener<&AccountDeleter::onLeft>(HelpshiftEvent::SESSION_FINISHED, *this);
  // The last run may have ended in the middle of one.
  onFinished();
  // Set before show(), as onStarted begins to wait only when it finds this on.
  _isOpening = true;
  try {
    Helpshift::show(window());
  } catch (const std::exception& error) {
    Logging::logToKibana({"Nobody can be asked to delete the account.", error.what()});
    // Otherwise a later conversation about something else would be taken for this one.
    _isOpening = false;
    fail();
    writeForm();
  }
}

void AccountDeleter::writeForm() const {
  _services.openForm(
      rt::Value::object({{"category", CATEGORY}, {"message", TextManager().getText(MESSAGE)}}));
}

support::ConversationWindow AccountDeleter::window() const {
  support::ConversationWindow window;
  window.prefillText = TextManager().getText(MESSAGE);
  window.addTag(SupportConversation::DELETION_TAG);
  const auto tell = [&window](std::string_view key, std::string text) {
    window.addCustomIssueField(support::SingleLineCustomIssueField(key, std::move(text)));
  };
  tell("category", CATEGORY);
  tell("client_id", GSUser::clientId());
  if (!_socialId.empty()) tell("facebook_id", _socialId);
  tell("device_id", OrvoMobile::deviceInfo()["identifierForVendor"].text());
  return window;
}

void AccountDeleter::onStarted() {
  // The exchange uses the flag up: a conversation that starts without converse() doesn't wait for
  // an answer.
  if (std::exchange(_isOpening, false)) setAwaiting(true);
}

void AccountDeleter::onFinished() {
  if (_awaitingResponse) setAwaiting(false);
}

// Without a word. What they ask support for the next time is something else, and a "1" there no answer.
void AccountDeleter::onLeft() {
  // An answer already awaited stays awaited; only an opening that led to no conversation is
  // dropped.
  _isOpening = false;
}

void AccountDeleter::setAwaiting(bool awaits) {
  _awaitingResponse = awaits;
  storeNow();
}

// Only these very answers count: "in 10 days" is none.
void AccountDeleter::onReplied(rt::Event& event) {
  if (!_awaitingResponse) return;
  const std::string_view answer =
      rt::trimmed(static_cast<const UserRepliedConversationWithMessageEvent&>(event).message);
  // A "1" returns at the next line and leaves the waiting on, so that a later "2" can still take
  // it back.
  if (answer == "1") confirm();
  if (answer != "2") return;
  // They may have changed their mind after a "1".
  _services.data.remove(MARKER);
  _services.questions.forgetReminders(false);
  fail();
}

void AccountDeleter::confirm() {
  // After a "2" the request is off, and a "1" sent later writes no marker.
  if (!_isRequested) return;
  // The marker has to be written before the restart is asked for, as without it the next start
  // would delete nothing. When that fails, the request is called off and the player is told.
  if (!_services.data.write(MARKER, "\x01")) {
    fail();
    _services.showFailure();
    return;
  }
  _services.questions.forgetReminders(true);
  _services.show(Layouts::DELETE_ACCOUNT_RESTART);
}

void AccountDeleter::fail() {
  _isRequested = false;
  _services.bus.dispatchEventWith(NotificationType::DELETE_ACCOUNT_CLOSE_POPUP);
}

}  // namespace match
