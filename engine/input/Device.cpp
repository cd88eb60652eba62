/*
 * Wraps SDL and system calls about the player's device in static functions. The only state kept
 * here is the address opener, which takes the place of SDL_OpenURL while it is set.
 */
#include "engine/input/Device.h"

#include <SDL.h>
#include <ifaddrs.h>
#include <net/if.h>

#include <utility>

namespace Pendra::Engine {

namespace {

std::function<bool(const std::string&)> addressOpener;

}  // namespace

Engine::Platform Device::Platform() {
#if defined(__ANDROID__)
    return Engine::Platform::Android;
#elif defined(__APPLE__)
    return Engine::Platform::IPhone;
#else
    return Engine::Platform::Desktop;
#endif
}

bool Device::OpenAddress(const std::string& address) {
    // Checked before the opener is chosen, so a replacement sees only addresses with these
    // beginnings too.
    if (!address.starts_with("https://") && !address.starts_with("http://")) return false;
    return addressOpener ? addressOpener(address) : SDL_OpenURL(address.c_str()) == 0;
}

void Device::SetAddressOpener(std::function<bool(const std::string& address)> opener) {
    addressOpener = std::move(opener);
}

std::string Device::Clipboard() {
    char* text = SDL_GetClipboardText();
    // SDL leaves the text to the caller, so it is copied before SDL_free.
    std::string result = text ? text : "";
    SDL_free(text);
    return result;
}

void Device::SetClipboard(const std::string& text) {
    SDL_SetClipboardText(text.c_str());
}

void Device::KeepAwake(bool awake) {
    awake ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

void Device::SetTextInput(bool on) {
    on ? SDL_StartTextInput() : SDL_StopTextInput();
}

void Device::LockMouse(bool locked) {
    SDL_SetRelativeMouseMode(locked ? SDL_TRUE : SDL_FALSE);
}

bool Device::HasNetwork() {
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return false;
    bool found = false;
    for (const ifaddrs* each = first; each; each = each->ifa_next) {
        constexpr unsigned running = IFF_UP | IFF_RUNNING;
        // Equal only if up and running are both set and loopback is not. An entry without an
        // address does not count.
        found |= each->ifa_addr && (each->ifa_flags & (running | IFF_LOOPBACK)) == running;
    }
    freeifaddrs(first);
    return found;
}

}  // namespace Pendra::Engine
