/*
 * Runs two sign-in flows against the phone's client: the quick one falls back to the one that asks
 * the player, and on success either of them has Keep store the credential before the caller hears
 * true. The client's answers come out of its own Update, so no callback would arrive if the frames
 * were not passed on to it.
 */
#include "core/services/AppleSignInManager.h"

namespace Pendra::GameServices {

void AppleSignInManager::Update() {
    if (signInClient) {
        signInClient->Update();
    }
}

void AppleSignInManager::QuickLogin(Callback callback) {
    if (!signInClient) {
        callback(false);
        return;
    }
    const Ref self = this;  // the player may leave the scene meanwhile
    signInClient->QuickLogin(
        [self, callback](const AppleCredential& credential) {
            if (self) {
                self->Keep(credential);
                callback(true);
            }
        },
        [self, callback] {
            // The quick way failed, so Login takes over the callback, which thus hears one result.
            if (self) {
                self->Login(callback);
            }
        });
}

void AppleSignInManager::Login(Callback callback) {
    if (!signInClient) {
        callback(false);
        return;
    }
    const Ref self = this;
    signInClient->LoginWithEmailAndFullName(
        [self, callback](const AppleCredential& credential) {
            if (self) {
                self->Keep(credential);
                callback(true);
            }
        },
        [callback] { callback(false); });
}

void AppleSignInManager::Keep(const AppleCredential& credential) {
    // A password credential holds nothing but the user, so the other fields keep their earlier
    // values.
    if (const auto* password = std::get_if<ApplePasswordCredential>(&credential)) {
        user = password->user;
        return;
    }
    const auto& account = std::get<AppleAccountCredential>(credential);
    user = account.user;
    nickname = account.nickname.value_or("");
    email = account.email;
    authorizationCode = account.authorizationCode;
    identityToken = account.identityToken;
}

}  // namespace Pendra::GameServices
