/*
 * Shares each notification between two lists, all and unread, both in order of creation. The calls
 * on NotificationData and Notification lead to the one NotificationSystem, and reading takes a
 * notification off the unread list only.
 */
#include "core/services/NotificationSystem.h"

#include <utility>

namespace Pendra::Notifications {

void NotificationData::CreateNotification(std::string message, std::any customData) {
    NotificationSystem::Instance()->CreateNotification(*this, std::move(message), std::move(customData));
}

void Notification::MarkAsRead() {
    NotificationSystem::Instance()->MarkAsRead(*this);
}

std::shared_ptr<Notification> NotificationSystem::CreateNotification(NotificationData& data, std::string message,
                                                                     std::any customData) {
    auto notification = std::make_shared<Notification>(data, std::move(message), std::move(customData));
    notifications.push_back(notification);
    newNotifications.push_back(notification);
    // Raised after both lists hold the notification, so a handler can find it there or mark it as
    // read at once.
    OnNewNotification.Raise(*notification);
    return notification;
}

void NotificationSystem::MarkAsRead(Notification& notification) {
    if (!notification.WasRead()) {
        notification.SetWasRead(true);
        // Comes last, since after ClearNotifications this list may hold the last owner, and the
        // reference would dangle.
        std::erase_if(newNotifications, [&](const auto& unread) { return unread.get() == &notification; });
    }
}

void NotificationSystem::MarkAllAsRead() {
    for (const auto& notification : std::exchange(newNotifications, {})) {
        notification->SetWasRead(true);
    }
}

std::shared_ptr<Notification> NotificationSystem::NextNewNotification() const {
    return newNotifications.empty() ? nullptr : newNotifications.front();
}

}  // namespace Pendra::Notifications
