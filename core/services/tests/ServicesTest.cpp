/*
 * Tests the notifications, the memory limit, the advertisements and both sign-ins, with scripted
 * clients in place of the device's own. These clients can answer inside the call itself, so most
 * results can be checked on the next line without waiting. Several of the services keep static
 * state, which outlasts a test; the tests therefore put limits, clients and scripted answers back
 * when they are done.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/services/AdvertisementController.h"
#include "core/services/AppleSignInManager.h"
#include "core/services/GameServicesPlatform.h"
#include "core/services/MemoryUtilities.h"
#include "core/services/NotificationSystem.h"
#include "core/singletons/TestSystems.h"

namespace Pendra {
namespace {

using testing::ElementsAre;

// --- Notifications

TEST(Notifications, AreUnreadUntilSomebodyMarksThem) {
    using namespace Notifications;
    Engine::TestScene scene;
    auto& system = Utilities::AddSystem<NotificationSystem>(scene);
    NotificationData reward;
    std::vector<std::string> heard;
    system.OnNewNotification.Add([&](Notification& notification) {
        // Inside the handler the notification must be in the unread list already.
        EXPECT_EQ(system.NewNotifications().back().get(), &notification);
        heard.push_back(notification.Message());
    });
    reward.CreateNotification("Ball", 3);
    reward.CreateNotification("Glove");
    reward.CreateNotification("Tee");
    EXPECT_THAT(heard, ElementsAre("Ball", "Glove", "Tee"));

    // This copy shares ownership, so the notification outlives its removal from the lists.
    const auto ball = system.NextNewNotification();
    EXPECT_EQ(std::any_cast<int>(ball->CustomData()), 3);
    EXPECT_EQ(ball->Time(), Time::TimeData::UtcNow());
    ball->MarkAsRead();
    // The second call must change nothing: Glove, the next unread one, stays in front.
    ball->MarkAsRead();
    EXPECT_EQ(system.NextNewNotification()->Message(), "Glove");

    system.ClearNotifications();
    EXPECT_TRUE(system.Notifications().empty());
    // Glove and Tee are left, since clearing empties the list of all but not the unread one.
    EXPECT_EQ(system.NewNotifications().size(), 2u);
    system.MarkAllAsRead();
    EXPECT_FALSE(system.HasNewNotification());
    EXPECT_EQ(system.NextNewNotification(), nullptr);
}

// --- Memory

TEST(MemoryUtilities, PassesTheDevicesWarningOn) {
    using Puttwave::Utilities::MemoryUtilities;
    int warnings = 0;
    const EventHandle handler = MemoryUtilities::OnLowMemory().Add([&] { ++warnings; });
    MemoryUtilities::SimulateLowMemoryWarning();
    EXPECT_EQ(warnings, 1);
    // The handler refers to a local variable, so it has to go before the test returns.
    MemoryUtilities::OnLowMemory().Remove(handler);

    EXPECT_EQ(MemoryUtilities::MinNeededMemory(), 1500);
    // 2^30 megabytes are 2^50 bytes, far more than a device has.
    MemoryUtilities::SetMinNeededMemory(1 << 30);
    EXPECT_FALSE(MemoryUtilities::DeviceHasEnoughMemory());
    // The comparison includes equality, so a limit of 0 is met whatever the device reports.
    MemoryUtilities::SetMinNeededMemory(0);
    EXPECT_TRUE(MemoryUtilities::DeviceHasEnoughMemory());
    // The limit is static, so the default is restored for whatever runs next.
    MemoryUtilities::SetMinNeededMemory(1500);
}

// --- Advertisements

using namespace GameAdvertisements;

struct ScriptedAdvertisements : AdvertisementService {
    void AddListener(Ref<IAdvertisementListener> added) override {
        listener = added;
        ++listeners;
    }
    bool IsReady(const std::string& placement) const override { return placement == ready; }
    void Show(const std::string& placement) override {
        shown.push_back(placement);
        // With endsAtOnce the end is reported before Show returns. Otherwise the test plays the
        // service's part and calls the listener itself.
        if (endsAtOnce) {
            listener->OnAdvertisementEnded(placement, AdvertisementResult::Finished);
        }
    }

    Ref<IAdvertisementListener> listener;
    int listeners = 0;
    std::string ready = "rewardedVideo";
    std::vector<std::string> shown;
    bool endsAtOnce = false;
};

struct Advertisements : testing::Test {
    Advertisements() {
        // The members are built before this body runs, so the controller is in the scene already,
        // and it has its service before the first frame is played.
        AdvertisementController::SetService(service);
        scene.PlayFrame();
    }
    void Show(AdvertisementType type) {
        controller.ShowAdvertisement(type, [this](AdvertisementResult result) { results.push_back(result); });
    }

    // One service for all tests of this fixture: what a test changes here, the next one would
    // find.
    static inline ScriptedAdvertisements service;
    Engine::TestScene scene;
    AdvertisementController& controller = Utilities::AddSystem<AdvertisementController>(scene);
    std::vector<AdvertisementResult> results;
};

TEST_F(Advertisements, TellOnceHowTheyEnded) {
    controller.Initialize();
    // Calling Initialize after a played frame must not leave a second listener behind.
    EXPECT_EQ(service.listeners, 1);

    Show(AdvertisementType::Rewarded);
    EXPECT_THAT(results, ElementsAre());
    // The end is reported twice, but the callback belongs to one show, so a single result is
    // expected.
    for (int i = 0; i < 2; ++i) {
        service.listener->OnAdvertisementEnded("rewardedVideo", AdvertisementResult::Skipped);
    }
    EXPECT_THAT(results, ElementsAre(AdvertisementResult::Skipped));

    // The result now arrives while ShowAdvertisement is still running, so the controller must hold
    // the callback before it asks the service to show anything.
    service.endsAtOnce = true;
    Show(AdvertisementType::Rewarded);
    EXPECT_THAT(results, ElementsAre(AdvertisementResult::Skipped, AdvertisementResult::Finished));
    service.endsAtOnce = false;
}

TEST_F(Advertisements, FailWhenThereIsNothingToShow) {
    // Only "rewardedVideo" is ready, and both requests have to hear Failed rather than nothing.
    Show(AdvertisementType::Video);
    Show(AdvertisementType{7});
    EXPECT_THAT(results, ElementsAre(AdvertisementResult::Failed, AdvertisementResult::Failed));
    service.ready = "";
    service.shown.clear();
    Show(AdvertisementType::Static);
    EXPECT_THAT(service.shown, ElementsAre(""));
    service.ready = "rewardedVideo";
}

// --- Sign-in

using namespace GameServices;

struct ScriptedGameService : GameServiceClient {
    void Authenticate(SignInInteractivity interactivity, StatusCallback callback) override {
        // Adds 1 for an attempt that may always prompt and 0 for the others.
        prompts += interactivity == SignInInteractivity::CanPromptAlways;
        // Answers are used up from the front, and with none left a sign-in succeeds.
        const SignInStatus answer = answers.empty() ? SignInStatus::Success : answers.front();
        if (!answers.empty()) {
            answers.erase(answers.begin());
        }
        isAuthenticated = answer == SignInStatus::Success;
        callback(answer);
    }
    void SignOut() override { isAuthenticated = false; }
    bool IsAuthenticated() const override { return isAuthenticated; }
    // The token is made from the name, so a test can see whose it is and whether it was fetched
    // anew.
    std::string IdentityToken() const override { return isAuthenticated ? "token of " + name : ""; }
    std::string UserName() const override { return name; }

    std::vector<SignInStatus> answers;  // then all succeed
    int prompts = 0;
    bool isAuthenticated = false;
    std::string name = "Ann";
};

struct SignIn : testing::Test {
    // SetClient also clears the token, the nickname and both flags, so each test starts signed
    // out.
    SignIn() { GameServicesPlatform::SetClient(service); }
    ~SignIn() override {
        // Has to outlive the fixture, whose own service is destroyed while the platform would
        // still point to it.
        static GameServiceClient none;
        GameServicesPlatform::SetClient(none);
    }

    GameServicesPlatform::TokenCallback Hear() {
        return
            [this](const std::string& token, const std::string& nickname) { heard.push_back(token + " " + nickname); };
    }

    ScriptedGameService service;
    std::vector<std::string> heard;
};

TEST_F(SignIn, HandsTheTokenToAllWhoWait) {
    // No token is held yet, so this callback waits for the sign-in below.
    GameServicesPlatform::GetToken(Hear());
    EXPECT_THAT(heard, ElementsAre());
    GameServicesPlatform::SignIn([&](bool succeeded) { heard.push_back(succeeded ? "in" : "out"); }, false);
    // The player is signed in by now, so this call returns early and "never" must not appear.
    GameServicesPlatform::SignIn([&](bool) { heard.push_back("never"); }, false);
    GameServicesPlatform::GetToken(Hear());
    EXPECT_THAT(heard, ElementsAre("token of Ann Ann", "in", "token of Ann Ann"));
}

TEST_F(SignIn, ForgetsThePlayerWhoSignsOut) {
    int signOuts = 0;
    // Nobody is signed in, so this callback is not called, and the count ends at 1.
    GameServicesPlatform::SignOut([&] { ++signOuts; });
    GameServicesPlatform::SignIn({}, false);
    GameServicesPlatform::SignOut([&] { ++signOuts; });
    EXPECT_EQ(signOuts, 1);
    EXPECT_FALSE(GameServicesPlatform::SignedIn());

    service.name = "Bob";
    // Had SignOut kept the token, this would be answered at once with Ann's. Instead it waits for
    // Bob's.
    GameServicesPlatform::GetToken(Hear());
    GameServicesPlatform::SignIn({}, false);
    EXPECT_THAT(heard, ElementsAre("token of Bob Bob"));
}

TEST_F(SignIn, RefreshPromptsOnceAndThenGivesUp) {
    using enum SignInStatus;
    // The answers are for successive attempts. In the cases with three, the last Success would
    // turn "error" into a token if the refresh tried a third time.
    struct {
        std::vector<SignInStatus> answers;
        const char* heard;
    } const cases[] = {
        {{Success}, "token of Ann Ann"},         {{UiSignInRequired, Success}, "token of Ann Ann"},
        {{Failed, Success}, "token of Ann Ann"}, {{UiSignInRequired, UiSignInRequired, Success}, "error"},
        {{Failed, Failed, Success}, "error"},
    };
    for (const auto& [answers, expected] : cases) {
        GameServicesPlatform::SetClient(service);
        service.answers = answers;
        service.prompts = 0;
        heard.clear();
        GameServicesPlatform::ForceRefreshToken(Hear(), [&] { heard.push_back("error"); });
        EXPECT_THAT(heard, ElementsAre(expected));
        // The first attempt is not counted as a prompt, so one answer gives 0, and two or three
        // give 1.
        EXPECT_EQ(service.prompts, answers.size() > 1);
        GameServicesPlatform::SignIn({}, false);  // whoever still waits gets this token
    }
}

TEST(Nickname, IsOneThatTheGameAllows) {
    // "Ann" has the least length, 3, and the digits the greatest, 20. A mark may stand at the
    // start.
    for (const char* name : {"Ann", "_ann", "a.b_c.d", "12345678901234567890"}) {
        EXPECT_TRUE(IsValidNickname(name)) << name;
    }
    // Lengths 0, 2 and 21 miss the bounds, and the bytes of "ë" lie outside the permitted ranges.
    for (const char* name : {"", "Al", "123456789012345678901", "a..b", "a._b", "ann_", "an n", "Zoë"}) {
        EXPECT_FALSE(IsValidNickname(name)) << name;
    }
}

struct ScriptedAppleClient : AppleSignInClient {
    void Update() override { ++updates; }
    void QuickLogin(SuccessCallback onSuccess, ErrorCallback onError) override {
        // An empty optional stands for a phone that does not know the player.
        quick ? onSuccess(*quick) : onError();
    }
    void LoginWithEmailAndFullName(SuccessCallback onSuccess, ErrorCallback onError) override {
        full ? onSuccess(*full) : onError();
    }

    std::optional<AppleCredential> quick, full;
    int updates = 0;
};

TEST(AppleSignIn, AsksThePlayerWhenThePhoneDoesNotKnow) {
    Engine::TestScene scene;
    ScriptedAppleClient client;
    auto& manager = Utilities::AddSystem<AppleSignInManager>(scene);
    std::vector<bool> results;
    const auto hear = [&](bool succeeded) { results.push_back(succeeded); };
    // No client is set, so the answer is false at once.
    manager.SignIn(hear);
    AppleSignInManager::SetClient(&client);
    // Both ways fail in turn, yet the callback hears a single false.
    manager.SignIn(hear);
    client.full = AppleAccountCredential{
        .user = "7", .email = "ann@golf", .nickname = "Ann", .authorizationCode = "c", .identityToken = "t"};
    // The quick way still fails, and the full one now succeeds through the fallback.
    manager.SignIn(hear);
    EXPECT_EQ(manager.Nickname() + manager.Email() + manager.IdentityToken(), "Annann@golft");
    client.quick = ApplePasswordCredential{"8"};
    manager.SignIn(hear);
    // The password credential replaces the user but leaves the nickname of the sign-in before.
    EXPECT_EQ(manager.User() + manager.Nickname(), "8Ann");
    EXPECT_THAT(results, ElementsAre(false, false, true, true));
    scene.PlayFrame();
    EXPECT_EQ(client.updates, 1);
    // The client is a local variable, and the static pointer must not outlive it.
    AppleSignInManager::SetClient(nullptr);
}

}  // namespace
}  // namespace Pendra
