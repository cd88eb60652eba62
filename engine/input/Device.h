// What the player's device offers the game besides window, input and sound.
#pragma once

#include <functional>
#include <string>

namespace Pendra::Engine {

enum class Platform { Desktop, Android, IPhone };

class Device {
public:
    static Engine::Platform Platform();

    // In the device's browser. Only addresses that begin with https:// or http:// are opened; false if it didn't work.
    static bool OpenAddress(const std::string& address);
    // Takes the addresses in place of the browser, for tests; an empty function gives them back.
    static void SetAddressOpener(std::function<bool(const std::string& address)> opener);

    // Empty while there is no window.
    static std::string Clipboard();
    static void SetClipboard(const std::string& text);

    // Whether the screen stays on while nobody touches it.
    static void KeepAwake(bool awake);
    // Text arrives as input events meanwhile; a phone shows its keyboard.
    static void SetTextInput(bool on);

    // Hides the mouse and keeps it in the window; its movements are still told.
    static void LockMouse(bool locked);

    // Whether any network is connected: mobile data or a local one.
    static bool HasNetwork();
};

}  // namespace Pendra::Engine
