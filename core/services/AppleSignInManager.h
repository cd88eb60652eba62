// Signs the player in with the account of the phone's maker and keeps what that account tells.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <variant>

#include "core/singletons/SingletonMonoBehaviour.h"

namespace Pendra::GameServices {

struct AppleAccountCredential {
    std::string user, email;
    std::optional<std::string> nickname;  // part of the full name, if the player shares that
    std::string authorizationCode, identityToken;
};
struct ApplePasswordCredential {
    std::string user;
};
using AppleCredential = std::variant<AppleAccountCredential, ApplePasswordCredential>;

// The phone's own client.
class AppleSignInClient {
public:
    using SuccessCallback = std::function<void(const AppleCredential&)>;
    using ErrorCallback = std::function<void()>;

    virtual ~AppleSignInClient() = default;
    virtual void Update() = 0;  // in each frame; it calls back from here only
    virtual void QuickLogin(SuccessCallback onSuccess, ErrorCallback onError) = 0;
    virtual void LoginWithEmailAndFullName(SuccessCallback onSuccess, ErrorCallback onError) = 0;
};

class AppleSignInManager : public Utilities::SingletonMonoBehaviour<AppleSignInManager> {
public:
    using Callback = std::function<void(bool succeeded)>;

    // To be called before the game starts, on a phone that has such a client. It must outlive the game.
    static void SetClient(AppleSignInClient* phonesClient) { signInClient = phonesClient; }

    void SignIn(Callback callback) { QuickLogin(std::move(callback)); }
    // Without showing anything if the phone knows the player, else like Login.
    void QuickLogin(Callback callback);
    void Login(Callback callback);

    // Of the last sign-in.
    const std::string& User() const { return user; }
    const std::string& Nickname() const { return nickname; }
    const std::string& Email() const { return email; }
    const std::string& AuthorizationCode() const { return authorizationCode; }
    const std::string& IdentityToken() const { return identityToken; }

private:
    void Update() override;
    void Keep(const AppleCredential& credential);

    static inline AppleSignInClient* signInClient = nullptr;  // none on other devices, where every sign-in fails

    std::string user, nickname, email, authorizationCode, identityToken;
};

}  // namespace Pendra::GameServices
