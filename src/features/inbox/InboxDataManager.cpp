#include "features/inbox/InboxDataManager.h"

#include <algorithm>

#include "config/GameConfig.h"
#include "features/inbox/SocialMessageStorage.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"

namespace match {

void InboxDataManager::refresh() {
  gather();
  _storage.populate([this] { gather(); });
}

void InboxDataManager::gather() {
  _data.clear();
  // Copies: what was given already is taken out on the way.
  for (const auto& [id, message] : std::map(_user.getMessages()))
    add(rt::make<LocalMessage>(_user, _rewards, message));
  for (const auto& [id, message] : _storage.requests().members())
    add(rt::make<SocialMessage>(_storage, _rewards, message));
  std::stable_partition(_data.begin(), _data.end(),
                        [](const auto& message) { return message->sender == AbstractMessage::ADMIN; });
  const auto most = static_cast<size_t>(GameConfig::MAX_INBOX);
  // Only a few lives can be taken at a time, so they make room for all else.
  for (size_t i = _data.size(); i-- > 0 && _data.size() > most;)
    if (_data[i]->isFromFriend() && _data[i]->giftType == AbstractMessage::LIFE)
      _data.erase(_data.begin() + static_cast<std::ptrdiff_t>(i));
  if (_data.size() > most) _data.resize(most);
  dispatchEventWith(COMPLETE);
}

void InboxDataManager::add(rt::Ref<AbstractMessage> message) {
  // The game ended between the gift and its message's end.
  if (_ledger.isPaid(message->grantId())) return message->discard();
  const bool isWish = message->giftType == AbstractMessage::REQUEST_LIFE ||
                      message->giftType == AbstractMessage::UNLOCK_NEXT_EPISODE;
  const bool isStreak = message->giftType == AbstractMessage::SOMBRERO_STREAK &&
                        _user.services().questions.isStreakEventActive();
  if (isWish || isStreak || !message->gift.empty()) _data.push_back(std::move(message));
}

}  // namespace match
