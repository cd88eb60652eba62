// The folder in which the game keeps what must survive it: the player's files, preferences and downloaded content.
#pragma once

#include <string>

namespace Pendra::Engine {

class PersistentFolder {
public:
    // Where the system keeps such files for each application, unless PUTTWAVE_DATA or Move names another place. The
    // folder exists when this returns, as far as the device allows.
    static const std::string& Path();

    // To be called at the start of the game or of a test, before anything was read.
    static void Move(std::string path);
};

}  // namespace Pendra::Engine
