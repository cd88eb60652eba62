// Signs the player in to the platform's game service and hands the account's identity token to whoever asks.
#pragma once

#include <functional>
#include <string>

#include "base/Event.h"
#include "core/singletons/Singleton.h"

namespace Pendra::GameServices {

enum class SignInStatus { Success, UiSignInRequired, Failed };
// How often the platform may show its own sign-in screen.
enum class SignInInteractivity { CanPromptOnce, CanPromptAlways };

// A device's own game service. This one stands for a device that has none: every sign-in fails.
class GameServiceClient {
public:
    struct Configuration {
        std::string scope;  // of the OAuth request
        bool requestIdentityToken = false;
        bool debugLog = false;
    };
    using StatusCallback = std::function<void(SignInStatus)>;

    virtual ~GameServiceClient() = default;
    virtual void Activate(const Configuration& /*configuration*/) {}
    // Calls back on the game's thread.
    virtual void Authenticate(SignInInteractivity /*interactivity*/, StatusCallback callback) {
        callback(SignInStatus::Failed);
    }
    virtual void SignOut() {}

    virtual bool IsAuthenticated() const { return false; }
    // These are empty until somebody is authenticated.
    virtual std::string IdentityToken() const { return {}; }
    virtual std::string UserName() const { return {}; }
    virtual std::string UserID() const { return {}; }
};

class GameServicesPlatform : public Utilities::Singleton<GameServicesPlatform> {
public:
    using TokenCallback = std::function<void(const std::string& token, const std::string& nickname)>;

    // To be called before the game starts, on a device that has a game service. It must outlive the game.
    static void SetClient(GameServiceClient& deviceClient);

    static void Initialize();  // once in a run

    // The callback hears whether it worked. It is not called when the player is signed in already.
    static void SignIn(std::function<void(bool succeeded)> callback, bool forceSignInInteractivity);
    // Also forgets the token and the nickname. Does nothing, and does not call back, when nobody is signed in.
    static void SignOut(std::function<void()> callback);

    static bool SignedIn() { return signedIn; }
    static void SetSignedIn(bool value) { signedIn = value; }
    static std::string GetUserName() { return signedIn ? client->UserName() : ""; }
    static std::string GetUserID() { return signedIn ? client->UserID() : ""; }
    // The name at the game service if the game allows such a name, else empty.
    static const std::string& Nickname() { return nickname; }
    static void SetNickname(std::string value) { nickname = std::move(value); }

    // At once when a token is held, else with the next that arrives. Callers bound their own waiting.
    static void GetToken(TokenCallback onTokenGet);
    // Signs in anew for a fresh token. The platform may show its sign-in screen once; if that fails, too, onError is
    // called.
    static void ForceRefreshToken(TokenCallback onTokenRefreshed, std::function<void()> onError);

private:
    static void Succeed();
    static void TryToGetToken();
    static void Retry(const std::function<void()>& onError);

    static GameServiceClient* client;
    static inline bool initialized = false, signedIn = false;
    static inline std::string gameServiceToken, nickname;
    static inline Event<std::string, std::string> onTokenReceived;
};

// 3 to 20 Latin letters, digits, dots and underscores; never two of these marks in a row, and none at the end.
bool IsValidNickname(std::string_view name);

}  // namespace Pendra::GameServices
