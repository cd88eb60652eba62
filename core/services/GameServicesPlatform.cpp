/*
 * Keeps one sign-in state for the whole program in static fields. A sign-in that succeeds, by
 * whichever method, goes through Succeed, which fetches token and nickname and serves the
 * callbacks waiting in onTokenReceived. GetToken answers from the held token or joins those who
 * wait, while ForceRefreshToken joins them, drops the token and signs in anew.
 */
#include "core/services/GameServicesPlatform.h"

#include <algorithm>

#include "core/debugging/Build.h"

namespace Pendra::GameServices {
namespace {

GameServiceClient none;

}  // namespace

// Set from the start, so that calls made before SetClient reach a client that fails instead of a
// null pointer.
GameServiceClient* GameServicesPlatform::client = &none;

bool IsValidNickname(std::string_view name) {
    const auto isMark = [](char letter) { return letter == '.' || letter == '_'; };
    const auto isAllowed = [&](char letter) {
        return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') ||
               (letter >= '0' && letter <= '9') || isMark(letter);
    };
    // The length comes first, so back() is not reached with an empty name. Different marks count
    // as a pair, too: "a._b" fails, "a.b_c.d" passes.
    return name.size() >= 3 && name.size() <= 20 && std::ranges::all_of(name, isAllowed) && !isMark(name.back()) &&
           std::ranges::adjacent_find(name, [&](char a, char b) { return isMark(a) && isMark(b); }) == name.end();
}

void GameServicesPlatform::SetClient(GameServiceClient& deviceClient) {
    client = &deviceClient;
    initialized = signedIn = false;
    gameServiceToken.clear();
    nickname.clear();
}

void GameServicesPlatform::Initialize() {
    if (!initialized) {
        client->Activate({.scope = "profile", .requestIdentityToken = true, .debugLog = !Utilities::isReleaseBuild});
        initialized = true;
    }
}

void GameServicesPlatform::SignIn(std::function<void(bool)> callback, bool forceSignInInteractivity) {
    // Both are needed: the client may be authenticated before Succeed has run here, and signedIn
    // can be set from outside.
    if (client->IsAuthenticated() && signedIn) {
        return;
    }
    const auto interactivity =
        forceSignInInteractivity ? SignInInteractivity::CanPromptAlways : SignInInteractivity::CanPromptOnce;
    client->Authenticate(interactivity, [callback = std::move(callback)](SignInStatus status) {
        const bool succeeded = status == SignInStatus::Success;
        if (succeeded) {
            Succeed();
        }
        if (callback) {
            callback(succeeded);
        }
    });
}

void GameServicesPlatform::SignOut(std::function<void()> callback) {
    if (!client->IsAuthenticated()) {
        return;
    }
    client->SignOut();
    signedIn = false;
    gameServiceToken.clear();
    nickname.clear();
    if (callback) {
        callback();
    }
}

void GameServicesPlatform::Succeed() {
    // Those who wait for the token are called in here, and so before SignIn's own callback.
    TryToGetToken();
    signedIn = true;
}

void GameServicesPlatform::TryToGetToken() {
    // A held token is not replaced, so whoever wants a fresh one has to clear it first.
    if (gameServiceToken.empty()) {
        gameServiceToken = client->IdentityToken();
        const std::string name = client->IsAuthenticated() ? client->UserName() : "";
        nickname = IsValidNickname(name) ? name : "";
    }
    // Without a token nobody is called, and the callbacks wait on.
    if (!gameServiceToken.empty()) {
        onTokenReceived.RaiseOnce(gameServiceToken, nickname);
    }
}

void GameServicesPlatform::GetToken(TokenCallback onTokenGet) {
    if (gameServiceToken.empty()) {
        onTokenReceived.Add(std::move(onTokenGet));
    } else {
        onTokenGet(gameServiceToken, nickname);
    }
}

void GameServicesPlatform::ForceRefreshToken(TokenCallback onTokenRefreshed, std::function<void()> onError) {
    // Added before the sign-in, because a client may answer while Authenticate still runs.
    onTokenReceived.Add(std::move(onTokenRefreshed));
    gameServiceToken.clear();
    client->SignOut();
    client->Authenticate(SignInInteractivity::CanPromptOnce, [onError = std::move(onError)](SignInStatus status) {
        if (status == SignInStatus::Success) {
            Succeed();
        } else {
            // UiSignInRequired and Failed both lead here, to a single second attempt.
            Retry(onError);
        }
    });
}

void GameServicesPlatform::Retry(const std::function<void()>& onError) {
    client->Authenticate(SignInInteractivity::CanPromptAlways, [onError](SignInStatus status) {
        if (status == SignInStatus::Success) {
            Succeed();
        } else if (onError) {
            onError();
        }
    });
}

}  // namespace Pendra::GameServices
