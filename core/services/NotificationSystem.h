// Notices for the player while the game runs: a list of all, and of those not read yet.
#pragma once

#include <any>
#include <memory>
#include <string>
#include <vector>

#include "base/Event.h"
#include "core/singletons/SingletonMonoBehaviour.h"
#include "core/time/TimeData.h"
#include "engine/DataAsset.h"

namespace Pendra::Notifications {

// A kind of notification.
class NotificationData : public Engine::DataAsset {
public:
    void CreateNotification(std::string message, std::any customData = {});

    static constexpr auto Fields() { return FieldsOf<DataAsset>(); }
};

class Notification : public Referable {
public:
    Notification(NotificationData& data, std::string message, std::any customData)
        : data(&data), message(std::move(message)), customData(std::move(customData)) {}

    const Ref<NotificationData>& Data() const { return data; }
    const std::string& Message() const { return message; }
    const Time::TimeData& Time() const { return time; }  // UTC, of its creation
    const std::any& CustomData() const { return customData; }
    bool WasRead() const { return wasRead; }
    void SetWasRead(bool value) { wasRead = value; }

    void MarkAsRead();

private:
    Ref<NotificationData> data;
    std::string message;
    Time::TimeData time = Time::TimeData::UtcNow();
    std::any customData;
    bool wasRead = false;
};

class NotificationSystem : public Utilities::SingletonMonoBehaviour<NotificationSystem> {
public:
    static constexpr int ExecutionOrder = -1000;

    // An unread notification lives on when the list of all is cleared.
    using NotificationList = std::vector<std::shared_ptr<Notification>>;

    std::shared_ptr<Notification> CreateNotification(NotificationData& data, std::string message,
                                                     std::any customData = {});
    void MarkAsRead(Notification& notification);
    void MarkAllAsRead();
    void ClearNotifications() { notifications.clear(); }  // those not read yet stay in their list

    // The oldest that was not read, or null.
    std::shared_ptr<Notification> NextNewNotification() const;
    bool HasNewNotification() const { return !newNotifications.empty(); }
    // In the order in which they were created.
    const NotificationList& Notifications() const { return notifications; }
    const NotificationList& NewNotifications() const { return newNotifications; }

    Event<Notification&> OnNewNotification;

private:
    NotificationList notifications, newNotifications;
};

}  // namespace Pendra::Notifications
